#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace ravelo {

// Packs the pixels of an atlas without loss, small enough for a download and fast to unpack, since the player
// waits for it. Made for premultiplied pictures on transparent ground, where colours fade together with their
// alpha.
//
// A pixel is 0xAABBGGRR: the bytes red, green, blue, alpha in memory.
class PixelCodec {
 public:
  static std::string pack(std::span<const std::uint32_t> pixels);
  // False unless the bytes hold exactly this number of pixels.
  static bool unpack(std::string_view packed, std::span<std::uint32_t> pixels);
};

}  // namespace ravelo
