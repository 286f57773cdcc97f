#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/display/Container.h"
#include "platform/text/TextFormat.h"

namespace ravelo {

class Fonts;
class TextField;

// Something to press. Its children are its picture: whatever is added to it gives way under the finger.
// Raises "triggered" when it is pressed and released on it.
//
//   auto play = std::make_shared<Button>(fonts);
//   play->addChild(picture);
//   play->setText("Play");
//   play->addEventListener(Button::TRIGGERED, listener(&Menu::start));
class Button : public Container {
 public:
  static constexpr std::string_view TRIGGERED = "triggered";

  explicit Button(Fonts& fonts);
  ~Button() override;

  // A disabled button looks pale and raises nothing.
  bool isEnabled() const { return _enabled; }
  void setEnabled(bool enabled);

  // The label: a text field named "label" on top of the picture, made when the first text is set.
  const std::string& text() const;
  void setText(std::string_view text);
  const TextFormat& textFormat() const { return _format; }
  void setTextFormat(const TextFormat& format);
  // Where the label goes, in the button's own space: all over the picture unless set.
  Rectangle textArea() const;
  void setTextArea(const Rectangle& area);

  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  void onTouch(const Event& event);

  Fonts& _fonts;
  TextFormat _format;
  std::optional<Rectangle> _textArea;
  std::shared_ptr<TextField> _label;
  bool _enabled = true;
};

}  // namespace ravelo
