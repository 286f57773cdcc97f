#include "platform/text/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ravelo {
namespace {

enum Kind : std::uint8_t { INK, BLANK, TIED, HYPHEN, LINE_END };

constexpr double ANY = std::numeric_limits<double>::infinity();
constexpr double SMALLEST = 4;  // a text shrinks no further: nobody could read it
constexpr double BIGGEST = 1000;
constexpr double ROUNDING = 1e-6;

Kind kindOf(std::string_view line, std::size_t place) {
  constexpr char DELETE = 127;  // control characters have no picture
  const char character = line[place];
  if (character == '-') return HYPHEN;
  if (character < 0 || (character > ' ' && character != DELETE)) return INK;
  // French writes a blank before some marks, and no line begins with one.
  return place + 1 < line.size() && std::string_view("!?:;%").find(line[place + 1]) != std::string_view::npos
             ? TIED
             : BLANK;
}

}  // namespace

void TextLayout::set(Font& font, std::string_view text, const TextFormat& format, const Box& box) {
  shapeAll(font, text);
  _bytes = text.size();

  const double lineHeight = font.lineHeight() * format.lineHeight;
  const bool wrap = box.wrap && !box.growsWide;
  const double roomWide = box.growsWide ? ANY : std::max(box.width, 0.0);
  const double roomHigh = box.growsHigh ? ANY : std::max(box.height, 0.0);
  const auto fits = [&](double size) {
    const bool whole = breakLines(wrap ? roomWide / size : ANY);
    return whole && _widest * size <= roomWide + ROUNDING &&
           static_cast<double>(_lines.size()) * lineHeight * size <= roomHigh + ROUNDING;
  };

  _size = std::clamp(format.size, 0.01, BIGGEST);
  if (!fits(_size) && box.shrink && _size > SMALLEST) {
    double fitting = SMALLEST;
    double tooBig = _size;
    while (tooBig - fitting > 0.05) {
      const double middle = (fitting + tooBig) / 2;
      (fits(middle) ? fitting : tooBig) = middle;
    }
    _size = fitting;
    fits(_size);
  }

  if (wrap && format.align == HorizontalAlign::CENTER) balanceLines(roomWide / _size);

  _width = _widest * _size;
  _height = static_cast<double>(_lines.size()) * lineHeight * _size;
  _lineHeight = lineHeight * _size;
  _boxWidth = box.growsWide ? _width : box.width;
  _boxHeight = box.growsHigh ? _height : box.height;

  const auto aligned = [](double room, int position) { return room * position / 2; };
  _left = aligned(_boxWidth - _width, static_cast<int>(format.align));
  _top = aligned(_boxHeight - _height, static_cast<int>(format.verticalAlign));

  _places.clear();
  double baseline = _top + (lineHeight + font.capitalHeight()) / 2 * _size;
  for (Line& line : _lines) {
    double pen = line.left = aligned(_boxWidth - line.width * _size, static_cast<int>(format.align));
    for (std::size_t i = line.begin; i < line.end; ++i) {
      const Letter& letter = _shaped[i];
      if (_kinds[i] == INK || _kinds[i] == HYPHEN)
        _places.push_back({letter.glyph, static_cast<float>(pen + letter.x * _size),
                           static_cast<float>(baseline + letter.y * _size)});
      pen += letter.advance * _size;
    }
    baseline += lineHeight * _size;
  }
}

void TextLayout::shapeAll(Font& font, std::string_view text) {
  _shaped.clear();
  _kinds.clear();
  std::uint32_t start = 0;  // of the line
  while (true) {
    const std::size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    if (line.ends_with('\r')) line.remove_suffix(1);
    font.shape(line, _shaped);
    while (_kinds.size() < _shaped.size()) {
      Letter& letter = _shaped[_kinds.size()];
      _kinds.push_back(kindOf(line, letter.start));
      letter.start += start;
    }
    if (end == text.size()) return;
    start += static_cast<std::uint32_t>(end);
    _shaped.push_back({0, start++, 0, 0, 0});
    _kinds.push_back(LINE_END);
    text.remove_prefix(end + 1);
  }
}

// Centred lines look best when they are about equally long: no word is left alone in the last one.
void TextLayout::balanceLines(double width) {
  const std::size_t count = _lines.size();
  if (count < 2) return;
  double tooNarrow = width / 2;
  for (int step = 0; step < 7; ++step) {
    const double middle = (tooNarrow + width) / 2;
    (breakLines(middle) && _lines.size() == count ? width : tooNarrow) = middle;
  }
  breakLines(width);
}

bool TextLayout::breakLines(double width) {
  _lines.clear();
  _widest = 0;
  bool whole = true;

  std::size_t begin = 0;
  double pen = 0;             // from the line's begin
  double ink = 0;             // the same without the blanks before it
  std::size_t wordBegin = 0;  // where the line may break, and how wide it is then
  double inkBeforeWord = 0;
  double penAtWord = 0;

  const auto endLine = [&](std::size_t end, double lineWidth, std::size_t next, double carried) {
    _lines.push_back({begin, end, lineWidth});
    _widest = std::max(_widest, lineWidth);
    begin = wordBegin = next;
    pen -= carried;
    inkBeforeWord = penAtWord = 0;
  };

  for (std::size_t i = 0; i < _shaped.size(); ++i) {
    if (_kinds[i] == LINE_END) {
      endLine(i, ink, i + 1, pen);
      ink = 0;
      continue;
    }
    const double advance = _shaped[i].advance;
    if (_kinds[i] == BLANK) {
      pen += advance;
      wordBegin = i + 1;
      inkBeforeWord = ink;
      penAtWord = pen;
      continue;
    }
    while (pen + advance > width + ROUNDING && i > begin) {
      if (wordBegin > begin) {
        endLine(wordBegin, inkBeforeWord, wordBegin, penAtWord);
      } else {
        endLine(i, ink, i, pen);
        whole = false;
      }
    }
    pen += advance;
    ink = pen;
    if (_kinds[i] == HYPHEN) {
      wordBegin = i + 1;
      inkBeforeWord = ink;
      penAtWord = pen;
    }
  }
  endLine(_shaped.size(), ink, _shaped.size(), pen);
  return whole;
}

// Places

std::size_t TextLayout::startOf(std::size_t letter) const {
  return letter < _shaped.size() ? _shaped[letter].start : _bytes;
}

double TextLayout::penAt(const Line& line, std::size_t place) const {
  double pen = line.left;
  for (std::size_t i = line.begin; i < line.end && startOf(i) < place; ++i) {
    // One letter may stand for several characters.
    std::size_t next = i + 1;
    while (next < _shaped.size() && startOf(next) == startOf(i))
      ++next;
    const double characters = static_cast<double>(startOf(next) - startOf(i));
    pen += _shaped[i].advance * _size * std::min(1.0, static_cast<double>(place - startOf(i)) / characters);
  }
  return pen;
}

Rectangle TextLayout::cursorAt(std::size_t place) const {
  std::size_t line = _lines.size() - 1;
  while (line > 0 && startOf(_lines[line].begin) > place)
    --line;
  return {penAt(_lines[line], place), _top + static_cast<double>(line) * _lineHeight, 0, _lineHeight};
}

std::size_t TextLayout::placeAt(Point point) const {
  const double wanted = std::floor((point.y - _top) / _lineHeight);
  const auto last = static_cast<double>(_lines.size() - 1);
  const Line& line = _lines[static_cast<std::size_t>(std::clamp(wanted, 0.0, last))];
  double pen = line.left;
  for (std::size_t i = line.begin; i < line.end; ++i) {
    const double advance = _shaped[i].advance * _size;
    if (point.x < pen + advance / 2) return startOf(i);
    pen += advance;
  }
  // Where a line goes on in the next, the place behind it is the next one's begin.
  const bool goesOn = line.end < _shaped.size() && _kinds[line.end] != LINE_END;
  return startOf(goesOn ? line.end - 1 : line.end);
}

std::vector<Rectangle> TextLayout::linesOf(std::size_t begin, std::size_t end) const {
  std::vector<Rectangle> found;
  double top = _top;
  for (const Line& line : _lines) {
    const std::size_t from = std::max(begin, startOf(line.begin)), to = std::min(end, startOf(line.end));
    if (from < to || (from == to && to < end)) {  // a line break alone counts too
      const double left = penAt(line, from);
      found.push_back({left, top, penAt(line, to) - left, _lineHeight});
    }
    top += _lineHeight;
  }
  return found;
}

}  // namespace ravelo
