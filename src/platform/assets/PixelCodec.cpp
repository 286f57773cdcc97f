#include "platform/assets/PixelCodec.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/Zlib.h"

namespace ravelo {
namespace {

// The pixels become a list of steps, which zlib then halves. Each step writes one pixel, or repeats the last
// one. Differences are to the last pixel, those of red and blue less that of green.
//
//   00iiiiii                     a pixel seen lately, by its place in the table
//   01rrggbb                     each colour by itself differs by -2 .. 1
//   10gggggg rrrrbbbb            green by -32 .. 31, red and blue by -8 .. 7
//   110nnnnn                     1 .. 32 times the last pixel
//   1110aaaa agggggrr rrrbbbbb   alpha and colours, each by -16 .. 15
//   11111101 + 2 bytes           33 .. 65568 times the last pixel
//   11111110 + 3 bytes           new colours
//   11111111 + 4 bytes           new colours and alpha
constexpr unsigned LONG_RUN = 0xFD, COLORS = 0xFE, PIXEL = 0xFF;
constexpr std::size_t SHORT_RUN = 32, LONGEST_RUN = SHORT_RUN + 65536;
// Zeros behind the last step, so that a step may be read whole before it is known to be there.
constexpr std::size_t PADDING = 4;

std::size_t placeOf(std::uint32_t pixel) {
  return pixel * 0x9E3779B1u >> 26;
}

std::uint32_t pixelOf(unsigned red, unsigned green, unsigned blue, unsigned alpha) {
  return (red & 255) | (green & 255) << 8 | (blue & 255) << 16 | alpha << 24;
}

bool fits(int difference, int limit) {
  return difference >= -limit && difference < limit;
}

void packRun(std::string& out, std::size_t length) {
  while (length > 0) {
    const auto part = std::min(length, LONGEST_RUN);
    if (part <= SHORT_RUN) {
      out += static_cast<char>(0xC0 | (part - 1));
    } else {
      out += static_cast<char>(LONG_RUN);
      out += static_cast<char>(part - SHORT_RUN - 1);
      out += static_cast<char>((part - SHORT_RUN - 1) >> 8);
    }
    length -= part;
  }
}

void packPixel(std::string& out, std::uint32_t pixel, std::uint32_t last) {
  const auto difference = [=](int shift) {
    return static_cast<int>(static_cast<std::int8_t>((pixel >> shift) - (last >> shift)));
  };
  const int green = difference(8), alpha = difference(24);
  const int red = difference(0), blue = difference(16);
  const int redLess = red - green, blueLess = blue - green;
  const auto add = [&out](int byte) { out += static_cast<char>(byte); };

  if (alpha == 0 && fits(red, 2) && fits(green, 2) && fits(blue, 2)) {
    add(0x40 | (red + 2) << 4 | (green + 2) << 2 | (blue + 2));
  } else if (alpha == 0 && fits(green, 32) && fits(redLess, 8) && fits(blueLess, 8)) {
    add(0x80 | (green + 32));
    add((redLess + 8) << 4 | (blueLess + 8));
  } else if (fits(alpha, 16) && fits(green, 16) && fits(redLess, 16) && fits(blueLess, 16)) {
    const int bits = (alpha + 16) << 15 | (green + 16) << 10 | (redLess + 16) << 5 | (blueLess + 16);
    add(0xE0 | bits >> 16);
    add(bits >> 8);
    add(bits);
  } else {
    add(alpha == 0 ? COLORS : PIXEL);
    add(static_cast<int>(pixel & 255));
    add(static_cast<int>(pixel >> 8 & 255));
    add(static_cast<int>(pixel >> 16 & 255));
    if (alpha != 0) add(static_cast<int>(pixel >> 24));
  }
}

}  // namespace

std::string PixelCodec::pack(std::span<const std::uint32_t> pixels) {
  std::string out;
  std::array<std::uint32_t, 64> seen{};
  std::uint32_t last = 0;
  for (std::size_t i = 0; i < pixels.size();) {
    const auto pixel = pixels[i];
    if (pixel == last) {
      const auto end = std::find_if(pixels.begin() + static_cast<std::ptrdiff_t>(i), pixels.end(),
                                    [=](std::uint32_t other) { return other != last; });
      const auto length = static_cast<std::size_t>(end - pixels.begin()) - i;
      packRun(out, length);
      i += length;
      continue;
    }
    const auto place = placeOf(pixel);
    if (seen[place] == pixel)
      out += static_cast<char>(place);
    else
      packPixel(out, pixel, last);
    seen[place] = last = pixel;
    ++i;
  }
  out.append(PADDING, '\0');
  return Zlib::compress(out);
}

bool PixelCodec::unpack(std::string_view packed, std::span<std::uint32_t> pixels) {
  std::array<std::uint32_t, 64> seen{};
  std::uint32_t last = 0;
  auto* out = pixels.data();
  auto* const full = out + pixels.size();

  // The steps pass through here. Those before `end` lie in it as a whole.
  std::array<char, 1 << 16> buffer;
  Zlib::Reader reader(packed);
  std::size_t filled = 0;
  const auto* const begin = reinterpret_cast<const unsigned char*>(buffer.data());
  const auto *in = begin, *end = begin;
  const auto readOn = [&] {
    const auto rest = static_cast<std::size_t>(begin + filled - in);
    std::memmove(buffer.data(), in, rest);
    const auto count = reader.read(std::span(buffer).subspan(rest));
    filled = rest + count;
    in = begin;
    end = begin + filled - std::min(filled, PADDING);
    return filled >= PADDING && (count > 0 || reader.isOver());
  };

  while (true) {
    if (in >= end) {
      if (reader.isOver()) break;
      if (!readOn()) return false;
      continue;
    }
    if (out == full) return false;
    const unsigned step = *in++;
    if (step < 0x40) {
      last = seen[step];
      *out++ = last;
      continue;
    }
    if ((step & 0xE0) == 0xC0 || step == LONG_RUN) {
      std::size_t length = (step & 31) + 1;
      if (step == LONG_RUN) {
        length = SHORT_RUN + 1 + (in[0] | static_cast<std::size_t>(in[1]) << 8);
        in += 2;
      }
      if (length > static_cast<std::size_t>(full - out)) return false;
      out = std::fill_n(out, length, last);
      continue;
    }

    const unsigned red = last & 255, green = last >> 8 & 255, blue = last >> 16 & 255, alpha = last >> 24;
    if (step < 0x80) {
      last = pixelOf(red + (step >> 4 & 3) - 2, green + (step >> 2 & 3) - 2, blue + (step & 3) - 2, alpha);
    } else if (step < 0xC0) {
      const unsigned more = (step & 63) - 32, rest = *in++;
      last = pixelOf(red + more + (rest >> 4) - 8, green + more, blue + more + (rest & 15) - 8, alpha);
    } else if (step < 0xF0) {
      const unsigned bits = (step & 15) << 16 | in[0] << 8 | in[1];
      in += 2;
      const unsigned more = (bits >> 10 & 31) - 16;
      last = pixelOf(red + more + (bits >> 5 & 31) - 16, green + more, blue + more + (bits & 31) - 16,
                     alpha + (bits >> 15) - 16);
    } else if (step == COLORS || step == PIXEL) {
      last = pixelOf(in[0], in[1], in[2], step == PIXEL ? in[3] : alpha);
      in += step == PIXEL ? 4 : 3;
    } else {
      return false;
    }
    seen[placeOf(last)] = last;
    *out++ = last;
  }
  return in == end && out == full;
}

}  // namespace ravelo
