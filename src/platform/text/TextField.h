#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/display/Node.h"
#include "platform/geometry/Rectangle.h"
#include "platform/text/TextFormat.h"

namespace ravelo {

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
  void setColor(std::uint32_t color);
  void setBold(bool bold);

  // Shrinks a text that is too big for its box.
  bool autoScale() const { return _autoScale; }
  void setAutoScale(bool on);
  // Breaks lines at the box's width; on unless switched off.
  bool wordWrap() const { return _wordWrap; }
  void setWordWrap(bool on);
  AutoSize autoSize() const { return _autoSize; }
  void setAutoSize(AutoSize sides);

  // The box, in the field's own space.
  void setBox(double width, double height);
  double boxWidth() const;
  double boxHeight() const;
  // What the text itself covers, in the field's own space.
  Rectangle textBounds() const;

 private:
  struct Layout;
  const Layout& layout() const;  // broken into lines when first asked for after a change
  void changed();

  Fonts& _fonts;
  std::string _text;
  TextFormat _format;
  double _width, _height;
  bool _autoScale = false;
  bool _wordWrap = true;
  AutoSize _autoSize = AutoSize::NONE;
  mutable std::unique_ptr<Layout> _layout;
};

}  // namespace ravelo
