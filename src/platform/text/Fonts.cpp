#include "platform/text/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <map>

#include "platform/graphics/Texture.h"
#include "platform/text/BitmapFont.h"
#include "platform/text/GlyphSheets.h"
#include "platform/text/Typeface.h"

namespace ravelo {
namespace {

struct Family {
  std::string_view name, regular, bold;
};

constexpr Family FAMILIES[] = {
    {"Proba Pro", "Cantarell-Regular.otf", "Cantarell-Bold.otf"},  // the running text comes first
    {"Enter Sansman", "Cantarell-ExtraBold.otf", "Cantarell-ExtraBold.otf"},
    {"Republica Minor", "Cantarell-ExtraBold.otf", "Cantarell-ExtraBold.otf"},
    {"Verdana", "Cantarell-Regular.otf", "Cantarell-Bold.otf"},
};

const Family* familyOf(std::string_view name) {
  const auto* found = std::ranges::find(FAMILIES, name, &Family::name);
  return found == std::end(FAMILIES) ? nullptr : found;
}

// Takes the place of a face that could not be opened.
class NoFont : public Font {
 public:
  double lineHeight() const override { return 1.2; }
  double capitalHeight() const override { return 0.7; }
  void shape(std::string_view, std::vector<Letter>&) override {}
  const GlyphPicture& picture(std::uint32_t, const GlyphStyle&) override { return _none; }

 private:
  GlyphPicture _none{};
};

}  // namespace

struct Fonts::Library {
  Library(Renderer& renderer, std::filesystem::path files) : folder(std::move(files)), sheets(renderer) {
    if (FT_Init_FreeType(&library) != 0) library = nullptr;
  }
  ~Library() {
    faces.clear();
    if (library) FT_Done_FreeType(library);
  }
  Library(const Library&) = delete;
  Library& operator=(const Library&) = delete;

  std::shared_ptr<Font> open(std::string_view file) {
    const auto known = faces.find(file);
    if (known != faces.end()) return known->second;
    std::shared_ptr<Font> font;
    if (library) font = Typeface::open(library, sheets, folder / file);
    if (!font) font = std::make_shared<NoFont>();
    return faces.emplace(file, font).first->second;
  }

  std::filesystem::path folder;
  FT_Library library = nullptr;
  GlyphSheets sheets;
  std::map<std::string, std::shared_ptr<Font>, std::less<>> faces;     // by file
  std::map<std::string, std::shared_ptr<Font>, std::less<>> pictures;  // bitmap fonts by family
};

Fonts::Fonts(Renderer& renderer, const std::filesystem::path& folder)
    : _library(std::make_unique<Library>(renderer, folder)) {}

Fonts::~Fonts() = default;

std::shared_ptr<Font> Fonts::find(std::string_view family, bool bold) {
  const auto picture = _library->pictures.find(family);
  if (picture != _library->pictures.end()) return picture->second;
  const Family* row = familyOf(family);
  if (!row) row = FAMILIES;
  return _library->open(bold ? row->bold : row->regular);
}

bool Fonts::has(std::string_view family) const {
  return familyOf(family) != nullptr || _library->pictures.contains(family);
}

std::string Fonts::addBitmapFont(std::string_view family, const Texture& picture,
                                 const pugi::xml_document& description) {
  std::string problem;
  if (auto font = BitmapFont::make(picture, description, problem))
    _library->pictures.insert_or_assign(std::string(family), std::move(font));
  return problem;
}

std::vector<std::string> Fonts::list() const {
  std::vector<std::string> lines;
  for (const Family& family : FAMILIES) {
    lines.push_back(std::string(family.name) + ": " + std::string(family.regular));
    lines.push_back(std::string(family.name) + " bold: " + std::string(family.bold));
  }
  for (const auto& [family, font] : _library->pictures)
    lines.push_back(family + ": picture");
  return lines;
}

}  // namespace ravelo
