#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// Packs the pixels of an atlas without loss, small enough for a download and fast to unpack: a start of the
// game unpacks a hundred megabytes. Made for premultiplied pictures on transparent ground, where colours
// fade together with their alpha.
//
// A pixel is 0xAABBGGRR: the bytes red, green, blue, alpha in memory.
class PixelCodec {
 public:
  static std::string pack(std::span<const std::uint32_t> pixels);
  // None unless the bytes hold exactly this number of pixels.
  static std::optional<std::vector<std::uint32_t>> unpack(std::string_view bytes, std::size_t pixelCount);
};

}  // namespace ravelo
