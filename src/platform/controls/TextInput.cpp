#include "platform/controls/TextInput.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "platform/display/Layer.h"
#include "platform/display/Touch.h"
#include "platform/graphics/Renderer.h"
#include "platform/native/Clipboard.h"

namespace ravelo {
namespace {

constexpr double CARET_WIDTH = 2, UNDERLINE = 1.5;
constexpr double DOUBLE_PRESS = 0.4, BLINK = 0.5;  // seconds
constexpr double WHEEL_STEP = 30;                  // units a notch
constexpr float SELECTION_ALPHA = 0.3F;

// All that can be written in, in the order in which it is drawn.
void collectInputs(const Container& parent, std::vector<TextInput*>& inputs) {
  for (const auto& child : parent.children()) {
    if (!child->isVisible()) continue;
    auto* input = dynamic_cast<TextInput*>(child.get());
    if (input && input->isEditable()) inputs.push_back(input);
    if (const auto* container = dynamic_cast<const Container*>(child.get()))
      collectInputs(*container, inputs);
  }
}

void fill(Renderer& renderer, const Rectangle& place, DrawState state, Color color, float alpha = 1) {
  state.tint = tinted(state.tint, color);
  state.alpha *= alpha;
  renderer.drawRectangle(place, state);
}

}  // namespace

TextInput::TextInput(Fonts& fonts, Kind kind, double width, double height, const TextFormat& format)
    : _kind(kind),
      _width(width),
      _height(height),
      _editor(kind == Kind::AREA),
      _page(std::make_shared<TextField>(fonts, width, height, "", format)) {
  _page->setWordWrap(kind == Kind::AREA);
  setTextArea(ownBounds());
  setOneTarget(true);
  addEventListener(NodeEvent::TOUCH, listener(&TextInput::onTouch));
  addEventListener(NodeEvent::MOUSE_WHEEL, listener(&TextInput::onWheel));
  addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&TextInput::leave));
}

TextInput::~TextInput() = default;

void TextInput::setText(std::string_view text) {
  _editor.setText(text);
  update();
  if (!_isFocused) scrollTo({});  // it is there to be read
}

void TextInput::setLimit(int characters) {
  _editor.setLimit(static_cast<std::size_t>(std::max(characters, 0)));
}

void TextInput::setEditable(bool editable) {
  _isEditable = editable;
  if (!editable) leave();
}

void TextInput::setTextArea(const Rectangle& area) {
  _area = area;
  _page->setBox(area.width - CARET_WIDTH, area.height);
  update();
}

void TextInput::focus() {
  Keyboard* keyboard = stage() ? stage()->layer().keyboard() : nullptr;
  if (!keyboard || !_isEditable) return;
  if (!_isFocused) {
    _isFocused = true;
    addEventListener(NodeEvent::ENTER_FRAME, listener(&TextInput::onFrame));
    stage()->addEventListener(NodeEvent::TOUCH, listener(&TextInput::onStageTouch));
  }
  keyboard->writeTo({shared_from_this(), this});
  update();
}

void TextInput::leave() {
  if (_isFocused) stage()->layer().keyboard()->stopWriting();
}

void TextInput::onFocusLost() {
  _isFocused = false;
  _composition.clear();
  removeEventListener(NodeEvent::ENTER_FRAME, listener(&TextInput::onFrame));
  stage()->removeEventListener(NodeEvent::TOUCH, listener(&TextInput::onStageTouch));
  _editor.moveTo(_editor.cursor());
  update();
}

// Keys

bool TextInput::takesKey(const KeyEvent& key) {
  if (key.keyCode == Key::BACK) return false;
  if (!_composition.empty()) return true;  // the input method's
  if (key.ctrlKey && !key.altKey && key.keyCode >= 'A' && key.keyCode <= 'Z') {
    onCommand(key.keyCode);
    return true;
  }
  const std::size_t cursor = _editor.cursor();
  switch (key.keyCode) {
    case Key::TAB:
      focusNext(key.shiftKey);
      return true;
    case Key::BACKSPACE:
      edit([&] { _editor.eraseTo(key.ctrlKey ? _editor.wordBefore(cursor) : _editor.before(cursor)); });
      return true;
    case Key::DELETE_KEY:
      edit([&] { _editor.eraseTo(key.ctrlKey ? _editor.wordAfter(cursor) : _editor.after(cursor)); });
      return true;
    case Key::ENTER:
      if (_kind == Kind::AREA) {
        onText("\n");
      } else {
        leave();
        dispatchEventWith(ENTERED);
      }
      return true;
  }
  if (const std::size_t place = placeFor(key); place != std::string::npos) {
    _editor.moveTo(place, key.shiftKey);
    update();
  }
  return true;
}

void TextInput::focusNext(bool backwards) {
  std::vector<TextInput*> inputs;
  collectInputs(*stage(), inputs);
  const auto own = std::ranges::find(inputs, this) - inputs.begin();
  const auto count = std::ssize(inputs);
  if (own < count) inputs[static_cast<std::size_t>((own + (backwards ? count - 1 : 1)) % count)]->focus();
}

void TextInput::onCommand(int keyCode) {
  switch (keyCode) {
    case 'A':
      _editor.moveTo(0);
      _editor.moveTo(text().size(), true);
      return update();
    case 'C':
    case 'X':
      if (!_editor.hasSelection()) return;
      copyTextToClipboard(_editor.selected());
      if (keyCode == 'X') onText("");
      return;
    case 'V':
      return onText(readClipboard());
  }
}

std::size_t TextInput::placeFor(const KeyEvent& key) const {
  const std::size_t cursor = _editor.cursor();
  const bool collapses = _editor.hasSelection() && !key.shiftKey;
  const Rectangle line = _page->layout().cursorAt(cursor);
  const auto at = [&](double x, double lines) {
    return _page->layout().placeAt({x, line.y + line.height * (lines + 0.5)});
  };
  switch (key.keyCode) {
    case Key::LEFT:
      if (collapses) return _editor.selectionBegin();
      return key.ctrlKey ? _editor.wordBefore(cursor) : _editor.before(cursor);
    case Key::RIGHT:
      if (collapses) return _editor.selectionEnd();
      return key.ctrlKey ? _editor.wordAfter(cursor) : _editor.after(cursor);
    case Key::UP:
      return at(line.x, -1);
    case Key::DOWN:
      return at(line.x, 1);
    case Key::PAGE_UP:
      return at(line.x, -std::floor(_area.height / line.height));
    case Key::PAGE_DOWN:
      return at(line.x, std::floor(_area.height / line.height));
    case Key::HOME:
      return key.ctrlKey ? 0 : at(-INFINITY, 0);
    case Key::END:
      return key.ctrlKey ? text().size() : at(INFINITY, 0);
  }
  return std::string::npos;
}

void TextInput::onText(std::string_view text) {
  edit([&] { _editor.write(text); });
}

void TextInput::edit(const std::function<void()>& change) {
  const std::string before = text();
  _composition.clear();
  _pressedPlace = std::string::npos;
  change();
  update();
  if (text() != before) dispatchEventWith(CHANGED);
}

void TextInput::onComposition(std::string_view composed) {
  if (_composition.empty() && !composed.empty() && _editor.hasSelection()) onText("");
  _composition = composed;
  update();
}

// The mouse and fingers

void TextInput::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*this);
  if (!touch || !_isEditable || touch->phase == TouchPhase::HOVER) return;
  const std::size_t place = placeUnder(touch->positionIn(*this));
  const bool isBegin = touch->phase == TouchPhase::BEGAN;
  const bool isSecondPress = isBegin && _isFocused && _rest < DOUBLE_PRESS && place == _pressedPlace;
  if (isBegin) focus();
  if (!_isFocused || !_composition.empty() || touch->phase == TouchPhase::ENDED) return;
  if (isSecondPress) {  // the word
    _editor.moveTo(_editor.wordBefore(_editor.after(place)));
    _editor.moveTo(_editor.wordAfter(place), true);
  } else {
    _editor.moveTo(place, !isBegin);
  }
  if (isBegin) _pressedPlace = place;
  update();
}

void TextInput::onStageTouch(const Event& event) {
  const auto& touches = TouchEvent::of(event);
  if (touches.touchOn(*stage(), TouchPhase::BEGAN) && !touches.touchOn(*this)) leave();
}

void TextInput::onWheel(const Event& event) {
  scrollTo(_scroll - Point{0, event.data.toNumber() * WHEEL_STEP});
}

std::size_t TextInput::placeUnder(Point own) const {
  return _page->layout().placeAt(own - Point{_area.x, _area.y} + _scroll);
}

// The picture

void TextInput::onFrame(const Event& event) {
  _rest += event.data.toNumber();
}

void TextInput::update() {
  std::string seen = text();
  _page->setText(seen.insert(_editor.cursor(), _composition));
  _rest = 0;
  const Rectangle line = caret();
  scrollTo({std::clamp(_scroll.x, line.right() - _area.width, line.x),
            std::clamp(_scroll.y, std::min(line.bottom() - _area.height, line.y), line.y)});
  if (!_isFocused) return;
  const Point corner = Point{_area.x + line.x, _area.y + line.y} - _scroll;
  const Rectangle place = matrixToStage().boundsOf({corner.x, corner.y, line.width, line.height});
  Layer& layer = stage()->layer();
  const Point from = layer.toWindow({place.x, place.y}), to = layer.toWindow({place.right(), place.bottom()});
  layer.keyboard()->setTextPlace({from.x, from.y, to.x - from.x, to.y - from.y});
}

// Never past the text's ends.
void TextInput::scrollTo(Point position) {
  const Rectangle lines = _page->textBounds();
  const auto kept = [](double wanted, double begin, double end, double room) {
    return std::clamp(wanted, std::min(begin, 0.0), std::max({end - room, begin, 0.0}));
  };
  _scroll = {kept(position.x, lines.x, std::max(lines.right(), caret().right()), _area.width),
             kept(position.y, lines.y, lines.bottom(), _area.height)};
}

Rectangle TextInput::caret() const {
  Rectangle line = _page->layout().cursorAt(_editor.cursor() + _composition.size());
  line.width = CARET_WIDTH;
  return line;
}

void TextInput::draw(Renderer& renderer, const DrawState& state) {
  Container::draw(renderer, state);
  DrawState page = state;
  page.clipTo(_area);
  page.matrix = state.matrix * Matrix::translation(_area.x - _scroll.x, _area.y - _scroll.y);
  const Color color = _page->format().color;

  const std::size_t cursor = _editor.cursor();
  for (const Rectangle& line : _page->layout().linesOf(cursor, cursor + _composition.size()))
    fill(renderer, {line.x, line.bottom() - UNDERLINE, line.width, UNDERLINE}, page, color);
  for (const Rectangle& line : _page->layout().linesOf(_editor.selectionBegin(), _editor.selectionEnd()))
    fill(renderer, {line.x, line.y, std::max(line.width, CARET_WIDTH), line.height}, page, color,
         SELECTION_ALPHA);
  _page->draw(renderer, page);
  if (_isFocused && std::fmod(_rest, 2 * BLINK) < BLINK) fill(renderer, caret(), page, color);
}

}  // namespace ravelo
