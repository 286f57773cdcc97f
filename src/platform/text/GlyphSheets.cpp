#include "platform/text/GlyphSheets.h"

#include <algorithm>
#include <utility>

#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr int SIDE = 1024;
constexpr std::size_t MOST_SHEETS = 5;  // a megabyte each
constexpr int GAP = 1;    // clear pixels between letters, for letters that are drawn between two pixels
constexpr int WASTE = 6;  // a shelf may be so much higher than its letters

}  // namespace

void GlyphSheets::add(int width, int height, const std::vector<std::uint8_t>& coverage,
                      GlyphPicture& picture) {
  const int wide = width + 2 * GAP;
  const int high = height + 2 * GAP;
  const int side = std::max({SIDE, wide, high});
  if (side > Bitmap::MAX_SIDE) return;

  int x = 0;
  int y = 0;
  auto sheet = std::find_if(_sheets.begin(), _sheets.end(),
                            [&](Sheet& candidate) { return place(candidate, wide, high, x, y); });
  if (sheet == _sheets.end()) {
    if (_sheets.size() == MOST_SHEETS) clear();
    _sheets.push_back({_renderer.createTexture(Bitmap(side, side), Renderer::Detail::LETTERS), {}, 0});
    sheet = _sheets.end() - 1;
    place(*sheet, wide, high, x, y);
  }

  // White, multiplied by its coverage: the colour comes from the text.
  Bitmap letter(wide, high);
  for (int row = 0; row < height; ++row)
    for (int column = 0; column < width; ++column)
      std::fill_n(letter.at(column + GAP, row + GAP), 4,
                  coverage[static_cast<std::size_t>(row * width + column)]);
  sheet->source->update(letter, x, y);

  picture.source = sheet->source;
  const auto across = [&](int pixels) {
    return static_cast<float>(pixels) / static_cast<float>(sheet->source->width());
  };
  picture.u0 = across(x + GAP);
  picture.v0 = across(y + GAP);
  picture.u1 = across(x + GAP + width);
  picture.v1 = across(y + GAP + height);
}

unsigned GlyphSheets::generation() {
  if (std::exchange(_losses, _renderer.losses()) != _losses) clear();
  return _generation;
}

void GlyphSheets::clear() {
  _sheets.clear();
  ++_generation;
}

// Letters stand in shelves, each as high as its first letter.
bool GlyphSheets::place(Sheet& sheet, int width, int height, int& x, int& y) const {
  const int side = sheet.source->width();
  for (Shelf& shelf : sheet.shelves) {
    if (height > shelf.height || height + WASTE < shelf.height || shelf.used + width > side) continue;
    x = shelf.used;
    y = shelf.top;
    shelf.used += width;
    return true;
  }
  if (sheet.bottom + height > side || width > side) return false;
  sheet.shelves.push_back({sheet.bottom, height, width});
  x = 0;
  y = sheet.bottom;
  sheet.bottom += height;
  return true;
}

}  // namespace ravelo
