#include "base/Zlib.h"

#include <zlib.h>

#include <algorithm>
#include <new>

namespace ravelo::Zlib {

std::string compress(std::string_view content) {
  std::string packed(compressBound(content.size()), '\0');
  uLongf size = packed.size();
  const int result =
      compress2(reinterpret_cast<Bytef*>(packed.data()), &size,
                reinterpret_cast<const Bytef*>(content.data()), content.size(), Z_DEFAULT_COMPRESSION);
  if (result != Z_OK) throw std::bad_alloc();  // nothing else can go wrong in a buffer of this size
  packed.resize(size);
  return packed;
}

namespace {

std::optional<std::string> unpack(std::string_view packed, std::size_t limit, int frame) {
  z_stream stream{};
  if (inflateInit2(&stream, frame) != Z_OK) throw std::bad_alloc();
  const auto isSmall = [](std::size_t size) { return std::min<std::size_t>(size, 1u << 30); };
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  std::size_t left = packed.size();

  std::string content;
  int result = Z_OK;
  while (result == Z_OK) {
    if (stream.avail_in == 0) {
      stream.avail_in = static_cast<uInt>(isSmall(left));
      left -= stream.avail_in;
    }
    const std::size_t done = stream.total_out;
    if (done == content.size()) {
      if (done > limit) break;
      // One byte beyond the limit shows that there is more.
      content.resize(std::min(limit + 1, std::max({done * 2, packed.size() * 4, std::size_t{256}})));
    }
    stream.next_out = reinterpret_cast<Bytef*>(content.data() + done);
    stream.avail_out = static_cast<uInt>(isSmall(content.size() - done));
    result = inflate(&stream, Z_NO_FLUSH);
  }
  const std::size_t size = stream.total_out;
  inflateEnd(&stream);
  if (result != Z_STREAM_END || size > limit) return std::nullopt;
  content.resize(size);
  return content;
}

}  // namespace

std::optional<std::string> uncompress(std::string_view packed, std::size_t limit) {
  return unpack(packed, limit, MAX_WBITS);
}

std::optional<std::string> inflateRaw(std::string_view packed, std::size_t limit) {
  return unpack(packed, limit, -MAX_WBITS);
}

}  // namespace ravelo::Zlib
