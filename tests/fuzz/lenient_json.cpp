#include <cstdint>
#include <cstdlib>

#include "base/JsonUtil.h"

using namespace ravelo;

// The forgiving parser reads all that the strict one reads, exponents aside, and only what can be written.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  Json::Error error;
  const Value value = JsonUtil::iParse(text, &error);
  if (value.isMissing() == error.message.empty() || error.position > size) std::abort();
  if (!value.isMissing() && Json::parse(Json::write(value)) != value) std::abort();
  const Value strict = Json::parse(text);
  if (!strict.isMissing() && text.find_first_of("eE") == std::string_view::npos && strict != value)
    std::abort();
  return 0;
}
