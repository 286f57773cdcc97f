#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace ravelo {

class TextureSource;

// One letter of a shaped text. Lengths are ems: multiply by the size of the text.
struct Letter {
  std::uint32_t glyph;
  std::uint32_t start;  // where its characters begin in the text, in bytes
  float x, y;           // from the pen, which runs along the baseline
  float advance;
};

// How a letter is drawn, in pixels of the window.
struct GlyphStyle {
  float size;       // of an em
  float rim = 0;    // width of an outline round the letter; the picture holds letter and outline as one
  float blur = 0;   // radius
  float shift = 0;  // to the right, less than a pixel
};

// A drawn letter: a region of a picture that it shares with others.
struct GlyphPicture {
  std::shared_ptr<TextureSource> source;  // none for letters without ink
  float u0, v0, u1, v1;
  float x, y, width, height;  // in pixels, from the pen, y down
  float size;                 // of an em, at which these numbers hold
};

// A typeface, drawn from curves or cut out of a picture.
class Font {
 public:
  virtual ~Font() = default;

  // Heights in ems. Lines are set so that capitals stand in the middle of their line.
  virtual double lineHeight() const = 0;
  virtual double capitalHeight() const = 0;

  // Appends the letters of one line of text.
  virtual void shape(std::string_view text, std::vector<Letter>& letters) = 0;
  // Valid until the next call.
  virtual const GlyphPicture& picture(std::uint32_t glyph, const GlyphStyle& style) = 0;
};

}  // namespace ravelo
