#include "platform/controls/Button.h"

#include <algorithm>

#include "platform/controls/Press.h"
#include "platform/graphics/Renderer.h"
#include "platform/text/TextField.h"

namespace ravelo {
namespace {

constexpr float DISABLED_SATURATION = -0.8F;

}  // namespace

Button::Button(Fonts& fonts) : _fonts(fonts) {
  _format.font = "Enter Sansman";
  _format.bold = true;
  _format.size = 28;
  setOneTarget(true);
  setHandCursor(true);
  addEventListener(NodeEvent::TOUCH, listener(&Button::onTouch));
}

Button::~Button() = default;

void Button::setEnabled(bool enabled) {
  _enabled = enabled;
  setPressed(false);
  setHandCursor(enabled);
}

const std::string& Button::text() const {
  static const std::string NONE;
  return _label ? _label->text() : NONE;
}

void Button::setText(std::string_view text) {
  if (!_label) {
    if (text.empty()) return;
    const Rectangle area = textArea();
    _label = std::make_shared<TextField>(_fonts, area.width, area.height, "", _format);
    _label->name = "label";
    _label->setAutoScale(true);
    _label->setWordWrap(false);
    _label->setPosition(area.x, area.y);
    addChild(_label);
  }
  _label->setText(text);
}

void Button::setTextFormat(const TextFormat& format) {
  _format = format;
  if (_label) _label->setFormat(format);
}

Rectangle Button::textArea() const {
  if (_textArea) return *_textArea;
  if (_label) return _label->bounds();
  return boundsUnder({});
}

void Button::setTextArea(const Rectangle& area) {
  _textArea = area;
  if (!_label) return;
  _label->setPosition(area.x, area.y);
  _label->setBox(area.width, area.height);
}

void Button::onTouch(const Event& event) {
  if (Press::isClick(*this, event, _enabled)) dispatchEventWith(TRIGGERED);
}

void Button::draw(Renderer& renderer, const DrawState& state) {
  DrawState own = state;
  if (!_enabled) own.saturation = std::max(-1.0F, own.saturation + DISABLED_SATURATION);
  Container::draw(renderer, own);
}

}  // namespace ravelo
