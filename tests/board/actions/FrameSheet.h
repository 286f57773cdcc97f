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
    const int count = static_cast<int>(_frames.size()), columns = std::min(_columns, count);
    const int width = _frames.front().width() + GAP, height = _frames.front().height() + GAP;
    Bitmap sheet(columns * width + GAP, (count + columns - 1) / columns * height + GAP);
    sheet.fill(WHITE);
    int place = 0;
    for (const Bitmap& frame : _frames) {
      paste(frame, 0, 0, sheet, GAP + place % columns * width, GAP + place / columns * height, frame.width(),
            frame.height());
      ++place;
    }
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
