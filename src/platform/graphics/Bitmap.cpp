#include "platform/graphics/Bitmap.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <new>
#include <stdexcept>
#include <vector>

namespace ravelo {
namespace {

struct Size {
  int width = 0;
  int height = 0;
};

int readShort(std::string_view file, std::size_t at) {
  return static_cast<std::uint8_t>(file[at]) << 8 | static_cast<std::uint8_t>(file[at + 1]);
}

bool isPng(std::string_view file) {
  return file.size() >= 24 && file.starts_with("\x89PNG\r\n\x1A\n");
}

bool isJpeg(std::string_view file) {
  return file.starts_with("\xFF\xD8\xFF");
}

// Whether every part of a PNG lies inside the file, up to the closing one. The decoder would wait for what a
// longer one promises, for as long as gigabytes take.
bool isWholePng(std::string_view file) {
  constexpr std::size_t SIGNATURE = 8, FRAME = 12;  // around each part: length, name and checksum
  for (std::size_t at = SIGNATURE; at + FRAME <= file.size();) {
    if (file.substr(at + 4, 4) == "IEND") return true;
    const auto length = static_cast<std::size_t>(readShort(file, at)) << 16 | readShort(file, at + 2);
    if (length > file.size() - at - FRAME) return false;
    at += FRAME + length;
  }
  return false;
}

// The decoders ask for all the memory that a header promises, so its figures are looked at first.
Size sizeInPngHeader(std::string_view file) {
  if (readShort(file, 16) != 0 || readShort(file, 20) != 0) return {};
  return {readShort(file, 18), readShort(file, 22)};
}

Size sizeInJpegHeader(std::string_view file) {
  std::size_t at = 2;
  while (at + 9 <= file.size() && file[at] == '\xFF') {
    const int marker = static_cast<std::uint8_t>(file[at + 1]);
    if (marker == 0xFF) {  // filling
      ++at;
      continue;
    }
    const bool isFrame =
        marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
    if (isFrame) return {readShort(file, at + 7), readShort(file, at + 5)};
    at += 2 + std::size_t(readShort(file, at + 2));
  }
  return {};
}

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

}  // namespace

Bitmap::Bitmap(int width, int height) : _width(width), _height(height) {
  if (width < 0 || height < 0 || width > MAX_SIDE || height > MAX_SIDE)
    throw std::length_error("No picture can be " + std::to_string(width) + " x " + std::to_string(height));
  if (width == 0 || height == 0) return;
  _pixels.reset(static_cast<std::uint8_t*>(std::calloc(std::size_t(width) * height, 4)));
  if (!_pixels) throw std::bad_alloc();
}

Bitmap Bitmap::unseen(int width, int height) {
  Bitmap bitmap;
  bitmap._width = width;
  bitmap._height = height;
  return bitmap;
}

Bitmap::Bitmap(const Bitmap& other) : Bitmap(other._width, other._height) {
  if (!other.isEmpty()) std::memcpy(pixels(), other.pixels(), bytes());
}

Bitmap& Bitmap::operator=(const Bitmap& other) {
  return *this = Bitmap(other);
}

std::optional<Bitmap> Bitmap::decode(std::string_view file) {
  const bool png = isPng(file);
  if (png ? !isWholePng(file) : !isJpeg(file)) return {};
  const Size size = png ? sizeInPngHeader(file) : sizeInJpegHeader(file);
  if (size.width <= 0 || size.height <= 0 || size.width > MAX_SIDE || size.height > MAX_SIDE ||
      size.width * size.height > MAX_DECODED_PIXELS)
    return {};

  SDL_RWops* stream = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
  if (!stream) return {};
  const Surface decoded(png ? IMG_LoadPNG_RW(stream) : IMG_LoadJPG_RW(stream), SDL_FreeSurface);
  SDL_RWclose(stream);
  if (!decoded) return {};
  const Surface surface(SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
  if (!surface) return {};

  Bitmap bitmap(surface->w, surface->h);
  for (int y = 0; y < surface->h; ++y) {
    const auto* from = static_cast<const std::uint8_t*>(surface->pixels) + std::ptrdiff_t(y) * surface->pitch;
    std::uint8_t* to = bitmap.at(0, y);
    for (const std::uint8_t* end = from + surface->w * 4; from != end; from += 4, to += 4) {
      const int alpha = from[3];
      for (int channel = 0; channel < 3; ++channel)
        to[channel] = static_cast<std::uint8_t>((from[channel] * alpha + 127) / 255);
      to[3] = from[3];
    }
  }
  return bitmap;
}

bool Bitmap::savePng(const std::string& path) const {
  if (isEmpty()) return false;
  std::vector<std::uint8_t> plain(pixels(), pixels() + bytes());
  for (std::size_t pixel = 0; pixel < plain.size(); pixel += 4) {
    const int alpha = plain[pixel + 3];
    if (alpha == 0) continue;
    for (std::size_t channel = pixel; channel < pixel + 3; ++channel)
      plain[channel] = static_cast<std::uint8_t>(std::min(255, (plain[channel] * 255 + alpha / 2) / alpha));
  }
  const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(plain.data(), _width, _height, 32, _width * 4,
                                                           SDL_PIXELFORMAT_RGBA32),
                        SDL_FreeSurface);
  return surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
}

Color Bitmap::colorAt(int x, int y) const {
  const std::uint8_t* pixel = at(x, y);
  return Color(pixel[0]) << 16 | Color(pixel[1]) << 8 | pixel[2];
}

namespace {

// Of all four channels at once. One rounds down and the other up: after both the error is gone.
constexpr std::uint32_t HIGHER_BITS = 0xFEFEFEFE;
std::uint32_t averageDown(std::uint32_t one, std::uint32_t other) {
  return (one & other) + (((one ^ other) & HIGHER_BITS) >> 1);
}
std::uint32_t averageUp(std::uint32_t one, std::uint32_t other) {
  return (one | other) - (((one ^ other) & HIGHER_BITS) >> 1);
}

}  // namespace

Bitmap Bitmap::halved() const {
  if (isEmpty()) return {};
  Bitmap half(std::max(1, _width / 2), std::max(1, _height / 2));
  std::vector<std::uint32_t> upper(static_cast<std::size_t>(_width));
  std::vector<std::uint32_t> lower(static_cast<std::size_t>(_width));
  const std::size_t rowBytes = upper.size() * 4;
  for (int y = 0; y < half._height; ++y) {
    std::memcpy(upper.data(), at(0, 2 * y), rowBytes);
    std::memcpy(lower.data(), at(0, std::min(2 * y + 1, _height - 1)), rowBytes);
    for (std::size_t x = 0; x < upper.size(); ++x)
      upper[x] = averageDown(upper[x], lower[x]);
    if (_width > 1)
      for (std::size_t x = 0; x < upper.size() / 2; ++x)
        upper[x] = averageUp(upper[2 * x], upper[2 * x + 1]);
    std::memcpy(half.at(0, y), upper.data(), static_cast<std::size_t>(half._width) * 4);
  }
  return half;
}

void Bitmap::fill(Color color, double alpha) {
  const auto scaled = [&](std::uint32_t channel) { return static_cast<std::uint8_t>(channel * alpha + 0.5); };
  const std::uint8_t pixel[4] = {scaled(redOf(color)), scaled(greenOf(color)), scaled(blueOf(color)),
                                 scaled(255)};
  for (std::size_t at = 0; at < bytes(); at += 4)
    std::copy_n(pixel, 4, &_pixels[at]);
}

}  // namespace ravelo
