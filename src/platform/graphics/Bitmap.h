#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/geometry/Color.h"

namespace ravelo {

// A picture in memory: rows from the top, four bytes a pixel (red, green, blue, opacity), colours already
// multiplied by the opacity, as the renderer wants them.
class Bitmap {
 public:
  static constexpr int MAX_SIDE = 8192;
  static constexpr int MAX_DECODED_PIXELS = 4096 * 4096;

  Bitmap() = default;
  Bitmap(int width, int height);  // clear; throws std::length_error beyond MAX_SIDE

  // Reads a PNG or JPEG file held in memory. None if it is neither, damaged, or too large.
  // Safe to call on any thread.
  static std::optional<Bitmap> decode(std::string_view file);
  // False if the file cannot be written.
  bool savePng(const std::string& path) const;

  int width() const { return _width; }
  int height() const { return _height; }
  bool isEmpty() const { return _pixels.empty(); }

  const std::uint8_t* pixels() const { return _pixels.data(); }
  std::uint8_t* pixels() { return _pixels.data(); }
  const std::uint8_t* at(int x, int y) const { return &_pixels[(std::size_t(y) * _width + x) * 4]; }
  std::uint8_t* at(int x, int y) { return &_pixels[(std::size_t(y) * _width + x) * 4]; }
  // The colour as it looks on black.
  Color colorAt(int x, int y) const;

  // Half as wide and high, at least one pixel.
  Bitmap halved() const;
  void fill(Color color, double alpha = 1);

 private:
  int _width = 0;
  int _height = 0;
  std::vector<std::uint8_t> _pixels;
};

}  // namespace ravelo
