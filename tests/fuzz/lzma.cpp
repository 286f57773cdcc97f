#include "base/Lzma.h"

#include <cstdint>
#include <cstdlib>

using namespace ravelo;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  constexpr std::size_t LIMIT = 1 << 20;
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  const std::optional<std::string> content = Lzma::uncompress(bytes, LIMIT);
  if (content && content->size() > LIMIT) std::abort();
  if (Lzma::uncompress(Lzma::compress(bytes)) != bytes) std::abort();
  return 0;
}
