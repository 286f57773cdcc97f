#include "platform/text/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <map>
#include <set>
#include <system_error>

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

// Takes the place of a face that could not be opened where there are no built-in letters.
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
  Library(Renderer& renderer, std::filesystem::path files, std::string_view letters)
      : folder(std::move(files)), builtInLetters(letters), sheets(renderer) {
    if (FT_Init_FreeType(&library) != 0) library = nullptr;
  }
  ~Library() {
    faces.clear();
    builtIn.reset();
    if (library) FT_Done_FreeType(library);
  }
  Library(const Library&) = delete;
  Library& operator=(const Library&) = delete;

  std::shared_ptr<Font> open(std::string_view file) {
    const auto known = faces.find(file);
    if (known != faces.end()) return known->second;
    std::shared_ptr<Font> font;
    if (library) font = Typeface::open(library, sheets, folder / file);
    if (!font) {
      report("The typeface " + std::string(file) + " can't be opened");
      font = openBuiltIn();
    }
    return faces.emplace(file, font).first->second;
  }
  std::shared_ptr<Font> openBuiltIn() {
    if (!builtIn && library) builtIn = Typeface::open(library, sheets, builtInLetters);
    if (!builtIn) builtIn = std::make_shared<NoFont>();
    return builtIn;
  }
  void report(const std::string& problem) const {
    if (onError) onError(problem);
  }

  std::filesystem::path folder;
  std::string_view builtInLetters;
  std::function<void(const std::string&)> onError;
  FT_Library library = nullptr;
  GlyphSheets sheets;
  std::map<std::string, std::shared_ptr<Font>, std::less<>> faces;  // by file
  std::shared_ptr<Font> builtIn;
  std::map<std::string, std::shared_ptr<Font>, std::less<>> pictures;  // bitmap fonts by family
  std::set<std::string, std::less<>> unknown;                          // families that were asked for
};

Fonts::Fonts(Renderer& renderer, const std::filesystem::path& folder, std::string_view builtInLetters)
    : _library(std::make_unique<Library>(renderer, folder, builtInLetters)) {}

Fonts::~Fonts() = default;

void Fonts::setErrorHandler(std::function<void(const std::string&)> handler) {
  _library->onError = std::move(handler);
}

std::shared_ptr<Font> Fonts::find(std::string_view family, bool bold) {
  const auto picture = _library->pictures.find(family);
  if (picture != _library->pictures.end()) return picture->second;
  const Family* row = familyOf(family);
  if (!row) {
    if (_library->unknown.emplace(family).second)
      _library->report("FontManager can not found font with name: " + std::string(family));
    row = FAMILIES;
  }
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
  const auto add = [&lines](std::string_view family, std::string_view style, std::string_view type) {
    lines.push_back("fontName = " + std::string(family) + ", fontStyle = " + std::string(style) +
                    ", fontType = " + std::string(type));
  };
  const auto typeOf = [this](std::string_view file) {
    std::error_code ignored;
    return std::filesystem::exists(_library->folder / file, ignored) ? file : "missing";
  };
  for (const Family& family : FAMILIES) {
    add(family.name, "regular", typeOf(family.regular));
    add(family.name, "bold", typeOf(family.bold));
  }
  for (const auto& [family, font] : _library->pictures)
    add(family, "regular", "picture");
  return lines;
}

}  // namespace ravelo
