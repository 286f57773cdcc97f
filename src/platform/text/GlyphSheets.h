#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/text/Font.h"

namespace ravelo {

class Renderer;

// The pictures that hold all drawn letters. They grow sheet by sheet; when there are too many (a window that
// was dragged through a hundred sizes) all are let go and the letters in use are drawn again.
class GlyphSheets {
 public:
  explicit GlyphSheets(Renderer& renderer) : _renderer(renderer) {}

  // Finds a place for a letter, given by its coverage, and writes it into the picture's source and u, v.
  void add(int width, int height, const std::vector<std::uint8_t>& coverage, GlyphPicture& picture);
  // Changes whenever earlier pictures are out of date.
  unsigned generation();

 private:
  struct Shelf {
    int top, height, used;
  };
  struct Sheet {
    std::shared_ptr<TextureSource> source;
    std::vector<Shelf> shelves;
    int bottom = 0;
  };
  void clear();
  bool place(Sheet& sheet, int width, int height, int& x, int& y) const;

  Renderer& _renderer;
  std::vector<Sheet> _sheets;
  unsigned _generation = 1;
  unsigned _losses = 0;  // of the renderer, when it was asked last
};

}  // namespace ravelo
