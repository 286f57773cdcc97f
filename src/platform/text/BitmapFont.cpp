#include "platform/text/BitmapFont.h"

#include <pugixml.hpp>

#include "platform/graphics/Texture.h"

namespace ravelo {
namespace {

std::uint64_t pairOf(std::uint32_t first, std::uint32_t second) {
  return std::uint64_t{first} << 32 | second;
}

// The next character of a UTF-8 text; a damaged one counts as a single byte.
std::uint32_t nextCharacter(std::string_view text, std::size_t& at) {
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned first = byte(at++);
  const std::size_t more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
  if (more == 0 || at + more > text.size()) return first;
  std::uint32_t character = first & (0x3FU >> more);
  for (std::size_t i = 0; i < more; ++i)
    character = character << 6 | (byte(at + i) & 0x3FU);
  at += more;
  return character;
}

}  // namespace

std::shared_ptr<BitmapFont> BitmapFont::make(const Texture& picture, const pugi::xml_document& description,
                                             std::string& problem) {
  const pugi::xml_node root = description.child("font");
  const float size = std::abs(root.child("info").attribute("size").as_float());
  const float lineHeight = root.child("common").attribute("lineHeight").as_float();
  const float base = root.child("common").attribute("base").as_float();
  const float rimBelow = root.child("common").attribute("rim").as_float();
  if (!(size > 0) || !(lineHeight > 0)) {
    problem = "a font's description needs its size and lineHeight";
    return nullptr;
  }

  auto font = std::make_shared<BitmapFont>();
  font->_lineHeight = lineHeight / size;
  font->_capitalHeight = (2 * base - lineHeight) / size;  // keeps the base line where the description has it

  const TextureSource& source = picture.source();
  const auto width = static_cast<float>(source.width());
  const auto height = static_cast<float>(source.height());
  // Empty margins were cut off the picture: beyond its ink lie other pictures.
  const Rectangle& ink = picture.ink();
  const double scale = picture.scaleFactor();
  const Rectangle inked{ink.x * scale, ink.y * scale, ink.width * scale, ink.height * scale};
  const auto cutOut = [&](GlyphPicture glyph, double x, double y) {
    const Rectangle seen = Rectangle{x, y, glyph.width, glyph.height}.intersection(inked);
    glyph.x += static_cast<float>(seen.x - x);
    glyph.y += static_cast<float>(seen.y - y);
    glyph.width = static_cast<float>(seen.width);
    glyph.height = static_cast<float>(seen.height);
    if (!seen.isEmpty()) glyph.source = picture.sharedSource();
    glyph.u0 = picture.left() + static_cast<float>(seen.x - inked.x) / width;
    glyph.v0 = picture.top() + static_cast<float>(seen.y - inked.y) / height;
    glyph.u1 = glyph.u0 + glyph.width / width;
    glyph.v1 = glyph.v0 + glyph.height / height;
    return glyph;
  };
  for (const pugi::xml_node node : root.child("chars").children("char")) {
    const auto number = [&](const char* name) { return node.attribute(name).as_float(); };
    GlyphPicture glyph{};
    glyph.size = size;
    glyph.x = number("xoffset");
    glyph.y = number("yoffset") - base;
    glyph.width = number("width");
    glyph.height = number("height");
    const float x = number("x"), y = number("y");
    font->_characters[node.attribute("id").as_uint()] = {cutOut(glyph, x, y), cutOut(glyph, x, y + rimBelow),
                                                         number("xadvance") / size};
  }
  for (const pugi::xml_node node : root.child("kernings").children("kerning"))
    font->_kernings[pairOf(node.attribute("first").as_uint(), node.attribute("second").as_uint())] =
        node.attribute("amount").as_float() / size;
  if (font->_characters.empty()) problem = "a font's description lists no letters";
  return font->_characters.empty() ? nullptr : font;
}

void BitmapFont::shape(std::string_view text, std::vector<Letter>& letters) {
  std::uint32_t before = 0;
  for (std::size_t at = 0; at < text.size();) {
    const auto start = static_cast<std::uint32_t>(at);
    const std::uint32_t character = nextCharacter(text, at);
    const auto found = _characters.find(character);
    if (found == _characters.end()) continue;
    const auto kerning = _kernings.find(pairOf(before, character));
    if (before != 0 && kerning != _kernings.end()) letters.back().advance += kerning->second;
    letters.push_back({character, start, 0, 0, found->second.advance});
    before = character;
  }
}

const GlyphPicture& BitmapFont::picture(std::uint32_t glyph, const GlyphStyle& style) {
  const Character& character = _characters.at(glyph);
  return style.rim > 0 ? character.rim : character.picture;
}

}  // namespace ravelo
