#include "ui/dialogs/UIContainerSB.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <map>
#include <numbers>

#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/display/NineSlice.h"
#include "platform/display/TiledImage.h"
#include "platform/display/TouchRouter.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr std::string_view CLOSE_BUTTONS[] = {"btn_close", "BTN_CLOSE", "top_panel|btn_close",
                                              "top_panel|BTN_CLOSE"};

struct Breath {
  Property property;
  double scale;
  double times, plus;  // of the pace, and seconds
};
constexpr Breath BREATHS[] = {
    {Property::SCALE_X, 0.98, 1, 0},
    {Property::SCALE, 0.98, 1, -0.1},
    {Property::SCALE_X, 1.01, 2, 0},
    {Property::SCALE, 1, 1, 0.1},
};

UIParameters placeOf(std::string_view document) {
  const Value place = SBuilder::document(document)["dialog"];
  if (place.isMissing())
    Debug::error("UIContainerSB::__constructor - not found dialog parameters for |" + std::string(document) +
                 "|");
  return UIParameters::read(place);
}

// Round the size that it has.
void breathe(Node& button, double time, double size, std::size_t step) {
  const Breath& breath = BREATHS[step];
  frames()
      .tween(button, std::max(breath.times * time + breath.plus, 0.0))
      ->to(breath.property, breath.scale * size)
      .ownedBy(button)
      .onComplete(button.alive([&button, time, size, next = (step + 1) % std::size(BREATHS)] {
        breathe(button, time, size, next);
      }));
}

}  // namespace

UIContainerSB::UIContainerSB(std::string_view document, Backdrop backdrop)
    : UIContainer(placeOf(document), backdrop), _document(document) {}

std::shared_ptr<Container> UIContainerSB::buildContent() {
  _keys.clear();
  _main.clear();
  _marked.clear();
  _isSelling = false;
  auto content = SBuilder::build(_document);
  if (const auto guide = elementOf(content, "forRemove")) guide->removeFromParent(true);
  for (const auto path : CLOSE_BUTTONS)
    if (const auto element = elementOf<Container>(content, path)) bind(element, path, [this] { onBack(); });
  return content;
}

SBButton& UIContainerSB::onClick(std::string_view path, std::function<void()> action) {
  const auto element = getDialogElement<Container>(path);
  if (!element) Debug::warn(std::string(className()) + " has no button \"" + std::string(path) + "\"");
  if (_main.empty()) _main = path;
  return bind(element, path, std::move(action));
}

SBButton& UIContainerSB::onPurchase(std::string_view path, std::function<void()> action) {
  _isSelling = true;
  sight = 2 * TouchRouter::SIGHT;  // there is a price to read
  return onClick(path, std::move(action));
}

// Buttons stay until the content goes: the one that is being pressed may just have been given another
// meaning. The old one is heard no more.
SBButton& UIContainerSB::bind(const std::shared_ptr<Container>& element, std::string_view path,
                              std::function<void()> action) {
  if (auto* old = button(path)) old->silence();
  auto made = std::make_unique<SBButton>(element);
  made->addEventListener(SBButton::CLICK, listener([action = std::move(action)](const Event&) { action(); }));
  return *_keys.emplace_back(Key{std::string(path), std::move(made)}).button;
}

SBButton* UIContainerSB::button(std::string_view path) {
  const auto found =
      std::find_if(_keys.rbegin(), _keys.rend(), [&](const Key& key) { return key.path == path; });
  return found == _keys.rend() ? nullptr : found->button.get();
}

void UIContainerSB::onDefault() {
  if (_isSelling) return;
  auto* key = button(_marked);
  if (!key || !key->isVisible()) key = button(_main);
  if (!key || !key->isVisible()) return onBack();  // there is nothing else to do
  if (key->isEnabled()) key->dispatchEventWith(SBButton::CLICK);
}

// The buttons that can be pressed now, as one reads them. The way out has a key of its own.
std::vector<std::string> UIContainerSB::markable() const {
  constexpr double ROW = 60;
  std::map<std::pair<int, double>, std::string> found;
  for (const Key& key : _keys) {
    const auto node = key.button->container();
    const bool isWayOut = std::ranges::find(CLOSE_BUTTONS, key.path) != std::end(CLOSE_BUTTONS);
    if (!node || isWayOut || !node->isVisible() || !key.button->isEnabled()) continue;
    const Point place = node->boundsIn(*MC()).center();
    found[{static_cast<int>(place.y / ROW), place.x}] = key.path;
  }
  std::vector<std::string> paths;
  for (const auto& [place, path] : found)
    paths.push_back(path);
  return paths;
}

void UIContainerSB::moveMark(int step) {
  constexpr double GLOW_WIDTH = 5;
  const auto paths = _isSelling ? std::vector<std::string>() : markable();
  if (paths.empty()) return;
  const auto show = [this](double alpha) {
    if (const auto* key = button(_marked); key && key->container())
      key->container()->setGlow(WHITE, GLOW_WIDTH, alpha);
  };
  show(0);
  const int count = static_cast<int>(paths.size());
  const auto from = std::ranges::find(paths, _marked.empty() ? _main : _marked) - paths.begin();
  _marked = paths[from == count ? 0 : static_cast<std::size_t>((from + step + count) % count)];
  show(1);
}

void UIContainerSB::showWayOut(bool isShown) {
  for (const auto path : CLOSE_BUTTONS)
    setVisible(path, isShown);
}

void UIContainerSB::setText(std::string_view path, std::string_view text) {
  if (const auto field = getDialogElement<TextField>(path)) Locale::applyText(*field, text);
  if (const auto key = getDialogElement<Button>(path)) key->setText(text);
}

void UIContainerSB::setPicture(std::string_view path, std::string_view texture) {
  const auto image = getDialogElement<Image>(path);
  if (image && !texture.empty()) image->fitTexture(Framework::assetManager().getTexture(texture));
}

void UIContainerSB::setTexture(std::string_view path, std::string_view texture) {
  const auto picture = Framework::assetManager().getTexture(texture);
  if (const auto image = getDialogElement<Image>(path)) image->setTextureKeepSize(picture);
  if (const auto frame = getDialogElement<NineSlice>(path)) frame->setTexture(picture);
  if (const auto tiles = getDialogElement<TiledImage>(path)) tiles->setTexture(picture);
}

void UIContainerSB::setVisible(std::string_view path, bool visible) {
  if (const auto element = getDialogElement(path)) element->setVisible(visible);
}

void UIContainerSB::animationButton(Node& button, double time) {
  breathe(button, time, button.scale(), 0);
}

void UIContainerSB::animationButton2(Node& button, double time) {
  constexpr double TILT = std::numbers::pi / 180;
  frames()
      .tween(button, time, Ease::IN)
      ->from(Property::ROTATION, -TILT, TILT)
      .repeat(0, true)
      .ownedBy(button);
}

}  // namespace ravelo
