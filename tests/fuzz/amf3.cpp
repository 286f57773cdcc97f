#include "base/Amf3.h"

#include <cstdint>
#include <cstdlib>

#include "base/Json.h"
#include "base/ObjectUtils.h"

using namespace ravelo;

// Whatever is read can be written and read again, also where lists hold themselves.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const Amf3::Result result = Amf3::read({reinterpret_cast<const char*>(data), size});
  if (result.consumed > size) std::abort();
  if (!result) return 0;
  const Value& value = result.value;
  if (value.clone() != value) std::abort();
  const std::string text = Json::write(value, {.depth = 500, .size = 100000});
  if (!text.empty() && Json::parse(text).isMissing()) std::abort();
  ObjectUtils::toString(value);
  ObjectUtils::toArray(value);
  const std::optional<std::string> written = Amf3::write(value);
  if (!written) return 0;
  const Amf3::Result again = Amf3::read(*written);
  if (!again || again.value != value || again.consumed != written->size()) std::abort();
  return 0;
}
