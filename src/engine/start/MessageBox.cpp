#include "engine/start/MessageBox.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/start/StartLayouts.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

constexpr int KEYBOARD_PRIORITY = 1000;  // before the game's own keys

void setText(const Container& box, std::string_view field, std::string_view text) {
  if (const auto found = box.childNamed<TextField>(field)) found->setText(text);
}

}  // namespace

MessageBox::MessageBox() = default;
MessageBox::~MessageBox() {
  if (isOpen()) close();
}

void MessageBox::show(Content content) {
  _content = std::move(content);
  build();
  auto& keyboard = Run::device().keyboard();
  keyboard.stopWriting();
  keyboard.addEventListener(Keyboard::DOWN, listener(&MessageBox::onKey), KEYBOARD_PRIORITY);
}

void MessageBox::build() {
  const bool hasChoice = !_content.no.text.empty();
  _box = StartLayouts::build(hasChoice ? "MobileDialogs_SystemDialogYesNo" : "MobileDialogs_SystemDialog");
  setText(*_box, "title", _content.title);
  setText(*_box, "message", _content.message);
  setText(*_box, hasChoice ? "yes" : "ok", _content.yes.text);
  setText(*_box, "no", _content.no.text);
  if (const auto picture = _box->childNamed<Image>("picture"); picture && !_content.picture.empty())
    picture->setTexture(Framework::assetManager().getTexture(_content.picture));

  const auto use = [&](std::string_view name, bool yes) {
    auto button = _box->childNamed<Button>(name);
    button->addEventListener(Button::TRIGGERED, listener([this, yes](const Event&) { answer(yes); }));
    return button;
  };
  if (hasChoice) {
    const bool inverse = _content.inverseColors;
    _yes = use(inverse ? "buttonYesBlue" : "buttonYesGreen", true);
    _no = use(inverse ? "buttonNoGreen" : "buttonNoBlue", false);
    for (const auto* unused :
         {inverse ? "buttonYesGreen" : "buttonYesBlue", inverse ? "buttonNoBlue" : "buttonNoGreen"})
      _box->childNamed(unused)->setVisible(false);
  } else {
    _yes = use("buttonOk", true);
  }
  _isYesMarked = true;

  if (_content.shade > 0) _shade = StartLayouts::addShade(_content.shade);
  StartLayouts::addBox(_box);
  _box->name = _content.message;  // who presses twice means this one alone
  Run::device().touches().onInterrupted();
}

void MessageBox::close() {
  Run::device().keyboard().removeEventListener(Keyboard::DOWN, listener(&MessageBox::onKey));
  if (_shade) std::exchange(_shade, nullptr)->removeFromParent(true);
  std::exchange(_box, nullptr)->removeFromParent(true);
  _yes.reset();
  _no.reset();
}

// The action may show the next box or end this one, so nothing of this box is touched after it.
void MessageBox::answer(bool yes) {
  auto& choice = yes ? _content.yes : _content.no;
  const auto action = _content.staysOpen ? choice.action : std::exchange(choice.action, nullptr);
  if (!_content.staysOpen) close();
  if (action) action();
}

void MessageBox::onKey(const Event& event) {
  event.stopImmediatePropagation();
  auto& key = KeyEvent::of(event);
  key.preventDefault();
  switch (key.keyCode) {
    case Key::TAB:
    case Key::LEFT:
    case Key::RIGHT:
    case Key::UP:
    case Key::DOWN:
      return mark(!_no || !_isYesMarked);
    case Key::ENTER:
    case Key::SPACE:
      if (Run::device().touches().pressByKeyboard(_box->name)) answer(_isYesMarked);
      return;
    case Key::BACK:
      return answer(!_no);
    default:
      return;
  }
}

void MessageBox::mark(bool yes) {
  constexpr double GLOW_WIDTH = 5;
  _isYesMarked = yes;
  _yes->clearFilter();
  if (_no) _no->clearFilter();
  (yes ? _yes : _no)->setGlow(WHITE, GLOW_WIDTH);
}

}  // namespace ravelo
