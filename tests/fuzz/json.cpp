#include "base/Json.h"

#include <cstdint>
#include <cstdlib>

#include "base/TracerExtended.h"

using namespace ravelo;

// Whatever is read can be written and read again.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  Json::Error error;
  const Value value = Json::parse(text, &error);
  if (value.isMissing() == error.message.empty() || error.position > size) std::abort();
  if (value.isMissing()) return 0;
  if (Json::parse(Json::write(value)) != value) std::abort();
  if (Json::parse(Json::writePretty(value)) != value) std::abort();
  if (value.clone() != value) std::abort();
  value.toNumber();
  TracerExtended::obj(value);
  return 0;
}
