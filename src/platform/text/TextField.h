#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/display/Node.h"
#include "platform/text/TextFormat.h"
#include "platform/text/TextLayout.h"

namespace ravelo {

class Font;
class Fonts;

// A text in a box.
//
//   auto moves = std::make_shared<TextField>(fonts, 120, 60, "24", format);
//   moves->setText("23");                     // cheap enough for every frame
//   double wide = moves->textBounds().width;  // known at once
class TextField : public Node {
 public:
  // Which sides of the box follow the text. A box that grows sideways never breaks lines by itself.
  enum class AutoSize : std::uint8_t { NONE, VERTICAL, HORIZONTAL, BOTH };

  TextField(Fonts& fonts, double width, double height, std::string_view text = {}, TextFormat format = {});
  ~TextField() override;

  const std::string& text() const { return _text; }
  void setText(std::string_view text);

  const TextFormat& format() const { return _format; }
  void setFormat(const TextFormat& format);
  void setFont(std::string_view family);
  void setFontSize(double size);
  void setColor(Color color);
  void setBold(bool bold);

  // Shrinks a text that is too big for its box.
  void setAutoScale(bool on);
  // Breaks lines at the box's width; on unless switched off.
  void setWordWrap(bool on);
  AutoSize autoSize() const { return _autoSize; }
  void setAutoSize(AutoSize sides);

  // The box, before the field's scale. Setting width and height changes it too, never the scale.
  void setBox(double width, double height);
  void setWidth(double width) override;
  void setHeight(double height) override;
  // What the text itself covers, in the field's own space.
  Rectangle textBounds() const;
  double letterSize() const { return layout().size(); }  // smaller than the format's where it had to shrink
  const TextLayout& layout() const;                      // set when first asked for after a change

  Rectangle ownBounds() const override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Brush;
  void changed() { _layoutIsOld = true; }
  void drawLetters(Renderer& renderer, const Brush& brush);

  Fonts& _fonts;
  std::shared_ptr<Font> _font;
  std::string _text;
  TextFormat _format;
  double _width, _height;
  AutoSize _autoSize = AutoSize::NONE;
  bool _autoScale = false;
  bool _wordWrap = true;
  mutable bool _layoutIsOld = true;
  mutable TextLayout _layout;
  Matrix _lastMatrix;  // with which it was drawn; a text that stands still is fitted to the pixels
  bool _wasDrawn = false;
};

}  // namespace ravelo
