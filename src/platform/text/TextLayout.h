#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/geometry/Rectangle.h"
#include "platform/text/Font.h"
#include "platform/text/TextFormat.h"

namespace ravelo {

// A text broken into lines and set in its box, in layout units. It is the same in every window.
class TextLayout {
 public:
  struct Box {
    double width, height;
    bool wrap;                  // break lines at the width
    bool shrink;                // make a text smaller that is too big for the box
    bool growsWide, growsHigh;  // the box follows the text instead
  };
  struct Place {
    std::uint32_t glyph;
    float x, y;  // of the pen on the baseline
  };

  void set(Font& font, std::string_view text, const TextFormat& format, const Box& box);

  const std::vector<Place>& letters() const { return _places; }
  double size() const { return _size; }  // of the letters, after shrinking
  double boxWidth() const { return _boxWidth; }
  double boxHeight() const { return _boxHeight; }
  // What the lines cover.
  double left() const { return _left; }
  double top() const { return _top; }
  double width() const { return _width; }
  double height() const { return _height; }

  // For whoever writes in the text, whose places are counted in bytes. A cursor has no width.
  Rectangle cursorAt(std::size_t place) const;
  std::size_t placeAt(Point point) const;                                    // the nearest
  std::vector<Rectangle> linesOf(std::size_t begin, std::size_t end) const;  // a rectangle a line

 private:
  struct Line {
    std::size_t begin, end;  // letters
    double width;            // in ems, without the blanks at its end
    double left = 0;         // in layout units
  };
  std::size_t startOf(std::size_t letter) const;
  double penAt(const Line& line, std::size_t place) const;
  void shapeAll(Font& font, std::string_view text);
  void balanceLines(double width);
  bool breakLines(double width);  // in ems; false if a word had to be cut

  std::vector<Letter> _shaped;
  std::vector<std::uint8_t> _kinds;  // of each shaped letter
  std::vector<Line> _lines;
  std::vector<Place> _places;
  std::size_t _bytes = 0;  // of the text
  double _widest = 0;
  double _lineHeight = 0;
  double _size = 0, _boxWidth = 0, _boxHeight = 0;
  double _left = 0, _top = 0, _width = 0, _height = 0;
};

}  // namespace ravelo
