#include <cstddef>
#include <cstdint>
#include <string_view>

#include "platform/graphics/Bitmap.h"

using namespace ravelo;

// PNG and JPEG, as players' portraits come from anywhere.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const auto bitmap = Bitmap::decode({reinterpret_cast<const char*>(data), size});
  if (bitmap && bitmap->width() * bitmap->height() > Bitmap::MAX_DECODED_PIXELS) __builtin_trap();
  return 0;
}
