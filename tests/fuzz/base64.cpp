#include "base/Base64.h"

#include <cstdint>
#include <cstdlib>

#include "base/StringUtils.h"

using namespace ravelo;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  if (Base64::decode(Base64::encode(bytes)) != bytes) std::abort();
  if (const std::optional<std::string> decoded = Base64::decode(bytes))
    if (Base64::decode(Base64::encode(*decoded)) != decoded) std::abort();
  StringUtils::B64Decode(bytes);
  return 0;
}
