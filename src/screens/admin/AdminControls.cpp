#include "screens/admin/AdminControls.h"

#include <algorithm>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/NineSlice.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr double STAGE_WIDTH = 960, BOX = 17;
constexpr Color PAPER = 0x120B30, MARK = 0xE03030;
constexpr double HIGHLIGHT = 0.25;

TextFormat letters(HorizontalAlign align) {
  TextFormat format;
  format.size = 13;
  format.align = align;
  return format;
}

// The frame is made for larger things.
void addKey(Container& key, double width, double height) {
  constexpr double SCALE = 0.4, BORDER = 18;
  const auto texture = Framework::assetManager().getTexture("well");
  const auto frame = key.addChild(std::make_shared<NineSlice>(
      texture, Rectangle{BORDER, BORDER, texture->width() - 2 * BORDER, texture->height() - 2 * BORDER}));
  frame->setSize(width / SCALE, height / SCALE);
  frame->setScale(SCALE);
}

}  // namespace

CheatActionButton::CheatActionButton(std::string_view label, std::function<void()> action)
    : Button(Framework::fonts()) {
  addKey(*this, WIDTH, HEIGHT);
  setTextFormat(letters(HorizontalAlign::CENTER));
  setTextArea({2, 0, WIDTH - 4, HEIGHT});
  setText(label);
  addEventListener(TRIGGERED, listener([action = std::move(action)](const Event&) { action(); }));
  addEventListener(NodeEvent::TOUCH, listener(&CheatActionButton::onTouch));
}

void CheatActionButton::onTouch(const Event& event) {
  setBrightness(TouchEvent::of(event).touchOn(*this) ? HIGHLIGHT : 0);
}

CheatCheckBox::CheatCheckBox(std::string_view label, std::function<void(bool)> action)
    : CheckBox(Framework::fonts()) {
  addKey(*this, BOX, BOX);
  const auto mark = addChild(std::make_shared<Quad>(BOX - 8, BOX - 8, MARK));
  mark->name = "mark";
  mark->setPosition(4, 4);
  setChecked(false);
  setTextFormat(letters(HorizontalAlign::LEFT));
  setTextArea({BOX + 6, 0, 110, BOX});
  setText(label);
  addEventListener(CHANGED, listener([this, action = std::move(action)](const Event&) {
                     if (action) action(isChecked());
                   }));
}

AdminSprite::AdminSprite(double width, double height)
    : _root(std::make_shared<Container>()), _width(width), _height(height) {
  _root->setVisible(false);
  Framework::stage().addChild(_root);
  Run::device().addEventListener(Device::RESIZE, listener(&AdminSprite::fit));
}

AdminSprite::~AdminSprite() = default;

void AdminSprite::show() {
  fit();
  _root->setVisible(true);
  Framework::stage().addChild(_root);  // above what came later
}

void AdminSprite::hide() {
  _root->setVisible(false);
}

bool AdminSprite::isShow() const {
  return _root->isVisible();
}

Point AdminSprite::placeOn(double stageHeight) const {
  return {130, std::min(380.0, stageHeight - _height)};
}

void AdminSprite::fit() {
  const double scale = Framework::stage().width() / STAGE_WIDTH;
  if (scale <= 0) return;
  const Point place = placeOn(Framework::stage().height() / scale);
  _root->setScale(scale);
  _root->setPosition(place.x * scale, place.y * scale);
}

void AdminSprite::addBackground() {
  _root->addChild(std::make_shared<Quad>(_width, _height, 0x000000))->setAlpha(0.5);
}

std::shared_ptr<CheatActionButton> AdminSprite::addButton(Point place, std::string_view label,
                                                          std::function<void()> action) {
  auto button = _root->addChild(std::make_shared<CheatActionButton>(label, std::move(action)));
  button->setPosition(place.x, place.y);
  return button;
}

std::shared_ptr<TextField> AdminSprite::addLabel(Point place, double labelWidth, std::string_view text) {
  auto label = _root->addChild(std::make_shared<TextField>(
      Framework::fonts(), labelWidth, CheatActionButton::HEIGHT, text, letters(HorizontalAlign::CENTER)));
  label->setPosition(place.x, place.y);
  return label;
}

std::shared_ptr<TextInput> AdminSprite::addInput(Point place, TextInput::Kind kind, double inputWidth,
                                                 double inputHeight) {
  TextFormat format = letters(HorizontalAlign::LEFT);
  if (kind == TextInput::Kind::AREA) format.verticalAlign = VerticalAlign::TOP;
  auto input =
      _root->addChild(std::make_shared<TextInput>(Framework::fonts(), kind, inputWidth, inputHeight, format));
  input->addChild(std::make_shared<Quad>(inputWidth, inputHeight, PAPER));
  input->setTextArea({5, 3, inputWidth - 10, inputHeight - 6});
  input->setPosition(place.x, place.y);
  return input;
}

}  // namespace ravelo
