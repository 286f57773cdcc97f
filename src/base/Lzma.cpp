#include "base/Lzma.h"

#include <lzma.h>

#include <algorithm>
#include <new>

namespace ravelo::Lzma {

namespace {

constexpr std::uint32_t FAST = 0;
// The header asks for the memory that unpacking takes. No level needs more.
constexpr std::uint64_t MOST_MEMORY = 80u << 20;

// Runs a coder over the whole input. None if it fails or writes more than the limit.
std::optional<std::string> run(lzma_stream& stream, std::string_view input, std::size_t limit) {
  stream.next_in = reinterpret_cast<const std::uint8_t*>(input.data());
  stream.avail_in = input.size();
  std::string output;
  lzma_ret result = LZMA_OK;
  while (result == LZMA_OK) {
    const std::size_t done = stream.total_out;
    if (done == output.size()) {
      if (done > limit) break;
      output.resize(std::min(limit + 1, std::max({done * 2, input.size(), std::size_t{256}})));
    }
    stream.next_out = reinterpret_cast<std::uint8_t*>(output.data() + done);
    stream.avail_out = output.size() - done;
    result = lzma_code(&stream, LZMA_FINISH);
  }
  const std::size_t size = stream.total_out;
  lzma_end(&stream);
  if (result != LZMA_STREAM_END || size > limit) return std::nullopt;
  output.resize(size);
  return output;
}

}  // namespace

std::string compress(std::string_view content) {
  lzma_options_lzma options;
  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_lzma_preset(&options, FAST) || lzma_alone_encoder(&stream, &options) != LZMA_OK)
    throw std::bad_alloc();
  std::optional<std::string> packed = run(stream, content, content.size() * 2 + 1024);
  if (!packed) throw std::bad_alloc();  // nothing else can go wrong here
  return *std::move(packed);
}

std::optional<std::string> uncompress(std::string_view packed, std::size_t limit) {
  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_alone_decoder(&stream, MOST_MEMORY) != LZMA_OK) throw std::bad_alloc();
  return run(stream, packed, limit);
}

}  // namespace ravelo::Lzma
