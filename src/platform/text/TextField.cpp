#include "platform/text/TextField.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/Renderer.h"
#include "platform/text/Font.h"
#include "platform/text/Fonts.h"

namespace ravelo {
namespace {

// Small letters may stand at quarters of a pixel, so that words keep an even rhythm.
constexpr double SMALL = 40;

// While a text grows or shrinks its letters are drawn at few sizes, and the renderer scales them.
double nextHalfOctave(double size) {
  return std::exp2(std::ceil(std::log2(size) * 2) / 2);
}

}  // namespace

// One of the layers of a text: its shadow, its rim or its letters.
struct TextField::Brush {
  DrawState state;
  double rim, blur;  // layout units
  double size;       // of the drawn letters, in pixels of an em
  bool isStill;
};

TextField::TextField(Fonts& fonts, double width, double height, std::string_view text, TextFormat format)
    : _fonts(fonts),
      _font(fonts.find(format.font, format.bold)),
      _text(text),
      _format(std::move(format)),
      _width(width),
      _height(height) {}

TextField::~TextField() = default;

void TextField::setText(std::string_view text) {
  if (text == _text) return;
  _text = text;
  changed();
}

void TextField::setFormat(const TextFormat& format) {
  if (format == _format) return;
  _format = format;
  _font = _fonts.find(format.font, format.bold);
  changed();
}

void TextField::setFont(std::string_view family) {
  TextFormat format = _format;
  format.font = family;
  setFormat(format);
}

void TextField::setFontSize(double size) {
  _format.size = size;
  changed();
}

void TextField::setColor(Color color) {
  _format.color = color;
}

void TextField::setBold(bool bold) {
  TextFormat format = _format;
  format.bold = bold;
  setFormat(format);
}

void TextField::setAutoScale(bool on) {
  _autoScale = on;
  changed();
}

void TextField::setWordWrap(bool on) {
  _wordWrap = on;
  changed();
}

void TextField::setAutoSize(AutoSize sides) {
  _autoSize = sides;
  changed();
}

void TextField::setBox(double width, double height) {
  _width = width;
  _height = height;
  changed();
}

void TextField::setWidth(double width) {
  if (scaleX() != 0) setBox(std::abs(width / scaleX()), _height);
}

void TextField::setHeight(double height) {
  if (scaleY() != 0) setBox(_width, std::abs(height / scaleY()));
}

const TextLayout& TextField::layout() const {
  if (_layoutIsOld) {
    const bool growsWide = _autoSize == AutoSize::HORIZONTAL || _autoSize == AutoSize::BOTH;
    const bool growsHigh = _autoSize == AutoSize::VERTICAL || _autoSize == AutoSize::BOTH;
    _layout.set(*_font, _text, _format, {_width, _height, _wordWrap, _autoScale, growsWide, growsHigh});
    _layoutIsOld = false;
  }
  return _layout;
}

Rectangle TextField::textBounds() const {
  const TextLayout& text = layout();
  return {text.left(), text.top(), text.width(), text.height()};
}

Rectangle TextField::ownBounds() const {
  if (_autoSize == AutoSize::NONE) return {0, 0, _width, _height};
  return {0, 0, layout().boxWidth(), layout().boxHeight()};
}

void TextField::draw(Renderer& renderer, const DrawState& state) {
  const TextLayout& text = layout();
  const TextFormat::Shadow& shadow = _format.shadow;
  const double border =
      _format.outline + (shadow.alpha > 0 ? std::hypot(shadow.x, shadow.y) + shadow.blur : 0);
  if (text.letters().empty() || !state.shows(textBounds().grown(border + text.size() / 2))) return;

  const Matrix& matrix = state.matrix;
  const double zoom = std::max(std::hypot(matrix.a, matrix.b), std::hypot(matrix.c, matrix.d));
  if (!(zoom > 0)) return;
  const bool isStill = (!_wasDrawn || matrix == _lastMatrix) && !state.isSilhouette;
  const bool isUpright = matrix.b == 0 && matrix.c == 0 && matrix.a == matrix.d && matrix.a > 0;
  if (!state.isSilhouette) {
    _lastMatrix = matrix;
    _wasDrawn = true;
  }

  // A text that had to shrink wears a thinner rim.
  const double outline = _format.outline * std::min(1.0, text.size() / _format.size);
  const double size = text.size() * zoom;
  Brush brush{state, 0, 0, isStill ? size : nextHalfOctave(size), isStill && isUpright};
  if (shadow.alpha > 0 && !state.isSilhouette) {
    Brush beneath = brush;
    beneath.state.matrix = matrix * Matrix::translation(shadow.x, shadow.y);
    beneath.state.tint = shadow.color;
    beneath.state.alpha *= static_cast<float>(shadow.alpha);
    beneath.rim = outline;
    beneath.blur = shadow.blur;
    drawLetters(renderer, beneath);
  }
  if (outline > 0) {
    Brush rim = brush;
    rim.state.tint = tinted(_format.outlineColor, state.tint);
    rim.rim = outline;
    drawLetters(renderer, rim);
    if (state.isSilhouette) return;
  }
  brush.state.tint = tinted(_format.color, state.tint);
  drawLetters(renderer, brush);
}

void TextField::drawLetters(Renderer& renderer, const Brush& brush) {
  const Matrix& matrix = brush.state.matrix;
  const double pixels = brush.size / _layout.size();  // of the drawn letters, a layout unit
  GlyphStyle style{static_cast<float>(brush.size), static_cast<float>(brush.rim * pixels),
                   static_cast<float>(brush.blur * pixels)};

  // Of a long text only a page shows.
  const Rectangle page = brush.state.clip.grown(2 * (brush.size + style.rim + style.blur));
  for (const TextLayout::Place& letter : _layout.letters()) {
    Point pen = matrix * Point{letter.x, letter.y};
    if (!page.contains(pen)) continue;
    if (brush.isStill) {
      const double step = brush.size < SMALL ? 4 : 1;
      const double across = std::floor(pen.x * step + 0.5) / step;
      pen = {std::floor(across), std::floor(pen.y + 0.5)};
      style.shift = static_cast<float>(across - pen.x);
    }
    const GlyphPicture& picture = _font->picture(letter.glyph, style);
    if (!picture.source) continue;

    // From pixels of the letter's picture to pixels of the window.
    const double unit = _layout.size() / picture.size;
    const Point right{matrix.a * unit, matrix.b * unit};
    const Point down{matrix.c * unit, matrix.d * unit};
    const Point corner = pen + right * picture.x + down * picture.y;
    const Point across = right * picture.width;
    const Point along = down * picture.height;

    Vertex* vertex = renderer.addQuads(picture.source.get(), 1, brush.state);
    const auto put = [&vertex](Point place, float u, float v) {
      vertex->x = static_cast<float>(place.x);
      vertex->y = static_cast<float>(place.y);
      vertex->u = u;
      vertex->v = v;
      ++vertex;
    };
    put(corner, picture.u0, picture.v0);
    put(corner + across, picture.u1, picture.v0);
    put(corner + across + along, picture.u1, picture.v1);
    put(corner + along, picture.u0, picture.v1);
  }
}

}  // namespace ravelo
