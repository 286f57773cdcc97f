#pragma once

#include <algorithm>
#include <cstring>
#include <vector>

#include "platform/graphics/Bitmap.h"

namespace ravelo {

// Many small frames on one large picture, row by row, so that a whole movement is seen at a glance.
class FrameSheet {
 public:
  explicit FrameSheet(int columns) : _columns(columns) {}

  // The part of a picture that begins at (x, y).
  static Bitmap cut(const Bitmap& picture, int x, int y, int width, int height) {
    Bitmap part(width, height);
    paste(picture, x, y, part, 0, 0, width, height);
    return part;
  }

  void add(Bitmap frame) { _frames.push_back(std::move(frame)); }
  Bitmap print() const {
    constexpr int GAP = 4;
    struct Place {
      int x, y;
    };
    std::vector<Place> places;
    int x = GAP, y = GAP, width = 0, height = 0;  // of the sheet so far
    for (const Bitmap& frame : _frames) {
      if (!places.empty() && static_cast<int>(places.size()) % _columns == 0) {
        x = GAP;
        y = height;
      }
      places.push_back({x, y});
      x += frame.width() + GAP;
      width = std::max(width, x);
      height = std::max(height, y + frame.height() + GAP);
    }
    Bitmap sheet(width, height);
    sheet.fill(WHITE);
    for (std::size_t i = 0; i < places.size(); ++i)
      paste(_frames[i], 0, 0, sheet, places[i].x, places[i].y, _frames[i].width(), _frames[i].height());
    return sheet;
  }

 private:
  static void paste(const Bitmap& from, int fromX, int fromY, Bitmap& to, int toX, int toY, int width,
                    int height) {
    for (int row = 0; row < height; ++row)
      std::memcpy(to.at(toX, toY + row), from.at(fromX, fromY + row), static_cast<std::size_t>(width) * 4);
  }

  int _columns;
  std::vector<Bitmap> _frames;
};

}  // namespace ravelo
