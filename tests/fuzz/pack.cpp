#include "platform/assets/Pack.h"

#include <cstdint>
#include <string>
#include <vector>

#include "base/Zlib.h"
#include "platform/assets/PixelCodec.h"
#include "platform/particles/ParticleSystem.h"

using namespace ravelo;

// Packs, packed pixels and particle settings, whichever the bytes may be.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  std::string problem;
  if (const auto pack = Pack::read(bytes, problem)) {
    for (const auto& atlas : pack->atlases) {
      if (atlas.width * atlas.height > 1 << 16) continue;
      std::vector<std::uint32_t> pixels(static_cast<std::size_t>(atlas.width * atlas.height));
      PixelCodec::unpack(atlas.pixels, pixels);
    }
    for (const auto& picture : pack->pictures) {
      const auto& atlas = pack->atlases.at(static_cast<std::size_t>(picture.atlas));
      if (picture.x + picture.width > atlas.width || picture.y + picture.height > atlas.height)
        __builtin_trap();
    }
    if (pack->write().size() != size) __builtin_trap();
  } else if (problem.empty()) {
    __builtin_trap();
  }

  // The fuzzer can't pass zlib by itself.
  const auto packed = Zlib::compress(bytes);
  for (const std::size_t count : {size, std::size_t{100}}) {
    std::vector<std::uint32_t> pixels(count), again(count);
    if (!PixelCodec::unpack(packed, pixels)) continue;
    if (!PixelCodec::unpack(PixelCodec::pack(pixels), again) || again != pixels) __builtin_trap();
  }
  ParticleConfig::parse(bytes, problem);
  return 0;
}
