#include <cstdint>
#include <cstdlib>

#include "base/Base64.h"
#include "base/Lzma.h"
#include "match3/log/MovesLog.h"

using namespace ravelo;

// A pasted text either holds a level's data, which then packs and unpacks to itself, or none. The first byte
// tells how deep in its wrapping the rest lies, so that each layer is reached.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size == 0) return 0;
  std::string text(reinterpret_cast<const char*>(data) + 1, size - 1);
  if (*data % 3 == 2) text = Lzma::compress(text);
  if (*data % 3 != 0) text = Base64::encode(text);
  const Value level = MovesLog::unpackLevelData(text);
  if (level.isNull()) return 0;
  if (!level.isMap()) std::abort();
  const std::string packed = MovesLog::packLevelData(level);
  if (!packed.empty() && MovesLog::unpackLevelData(packed) != level) std::abort();
  return 0;
}
