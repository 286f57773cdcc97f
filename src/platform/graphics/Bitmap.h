#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/geometry/Color.h"

namespace ravelo {

// A picture in memory: rows from the top, four bytes a pixel (red, green, blue, opacity), colours already
// multiplied by the opacity, as the renderer wants them.
class Bitmap {
 public:
  static constexpr int MAX_SIDE = 8192;
  static constexpr int MAX_DECODED_PIXELS = 4096 * 4096;

  Bitmap() = default;
  Bitmap(int width, int height);                // clear; throws std::length_error beyond MAX_SIDE
  static Bitmap unseen(int width, int height);  // a size without pixels, for whoever never shows them
  Bitmap(const Bitmap& other);
  Bitmap(Bitmap&& other) noexcept = default;
  Bitmap& operator=(const Bitmap& other);
  Bitmap& operator=(Bitmap&& other) noexcept = default;
  ~Bitmap() = default;

  // Reads a PNG or JPEG file held in memory. None if it is neither, damaged, or too large.
  // Safe to call on any thread.
  static std::optional<Bitmap> decode(std::string_view file);
  // False if the file cannot be written.
  bool savePng(const std::string& path) const;

  int width() const { return _width; }
  int height() const { return _height; }
  bool isEmpty() const { return !_pixels; }
  std::size_t bytes() const { return isEmpty() ? 0 : std::size_t(_width) * _height * 4; }

  const std::uint8_t* pixels() const { return _pixels.get(); }
  std::uint8_t* pixels() { return _pixels.get(); }
  const std::uint8_t* at(int x, int y) const { return &_pixels[(std::size_t(y) * _width + x) * 4]; }
  std::uint8_t* at(int x, int y) { return &_pixels[(std::size_t(y) * _width + x) * 4]; }
  // The colour as it looks on black.
  Color colorAt(int x, int y) const;

  // Half as wide and high, at least one pixel.
  Bitmap halved() const;
  void fill(Color color, double alpha = 1);

 private:
  struct Free {
    void operator()(std::uint8_t* pixels) const { std::free(pixels); }
  };

  int _width = 0;
  int _height = 0;
  // The system hands out clear memory, and only once somebody writes there: a large picture costs nothing
  // until it is drawn.
  std::unique_ptr<std::uint8_t[], Free> _pixels;
};

}  // namespace ravelo
