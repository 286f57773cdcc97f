#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

#include "platform/text/Font.h"

namespace pugi {
class xml_document;
}

namespace ravelo {

class Texture;

// A font cut out of one picture, such as the numbers that fly over the board.
class BitmapFont : public Font {
 public:
  // The description lists the letters and where they stand in the picture:
  //   <font><info size="72"/><common lineHeight="80" base="64"/>
  //   <chars><char id="48" x="0" y="0" width="40" height="56" xoffset="2" yoffset="8" xadvance="42"/></chars>
  //   <kernings><kerning first="49" second="49" amount="-4"/></kernings></font>
  // With <common rim="80"/> the picture holds them twice: 80 pixels below each letter stands what an outline
  // draws beneath it.
  // None if that is wrong; the problem says why.
  static std::shared_ptr<BitmapFont> make(const Texture& picture, const pugi::xml_document& description,
                                          std::string& problem);

  double lineHeight() const override { return _lineHeight; }
  double capitalHeight() const override { return _capitalHeight; }
  void shape(std::string_view text, std::vector<Letter>& letters) override;
  const GlyphPicture& picture(std::uint32_t glyph, const GlyphStyle& style) override;

 private:
  struct Character {
    GlyphPicture picture, rim;
    float advance;  // ems
  };
  double _lineHeight = 1;
  double _capitalHeight = 1;
  std::unordered_map<std::uint32_t, Character> _characters;
  std::unordered_map<std::uint64_t, float> _kernings;  // by both characters, in ems
};

}  // namespace ravelo
