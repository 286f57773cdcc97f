#include "ui/dialogs/UIContainerSB.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/NineSlice.h"
#include "platform/display/TiledImage.h"
#include "platform/text/TextField.h"
#include "ui/sound/SoundManager.h"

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

// Round the size that it has.
void breathe(Node& button, double time, double size, std::size_t step) {
  const Breath& breath = BREATHS[step];
  Framework::fStarling()
      ->clock()
      .tween(button, std::max(breath.times * time + breath.plus, 0.0))
      ->to(breath.property, breath.scale * size)
      .ownedBy(button)
      .onComplete(button.alive([&button, time, size, next = (step + 1) % std::size(BREATHS)] {
        breathe(button, time, size, next);
      }));
}

}  // namespace

UIContainerSB::UIContainerSB(std::string_view document, Backdrop backdrop)
    : UIContainer(UIParameters::read(SBuilder::document(document)["dialog"]), backdrop),
      _document(document) {}

std::shared_ptr<Container> UIContainerSB::buildContent() {
  _keys.clear();
  _mainButton = nullptr;
  _mainAction = nullptr;
  _isSelling = false;
  auto content = SBuilder::build(_document);
  for (const auto path : CLOSE_BUTTONS)
    if (const auto element = elementOf<Container>(content, path)) bind(element, path, [this] { onBack(); });
  return content;
}

SBButton& UIContainerSB::onClick(std::string_view path, std::function<void()> action) {
  const auto element = getDialogElement<Container>(path);
  if (!element) Debug::warn(std::string(className()) + " has no button \"" + std::string(path) + "\"");
  const bool isMain = !_mainButton;
  auto& made = bind(element, path, action);
  if (isMain) {
    _mainButton = &made;
    _mainAction = std::move(action);
  }
  return made;
}

SBButton& UIContainerSB::onPurchase(std::string_view path, std::function<void()> action) {
  _isSelling = true;
  return onClick(path, std::move(action));
}

// Buttons stay until the content goes: the one that is being pressed may just have been given another
// meaning. The old one is heard no more.
SBButton& UIContainerSB::bind(const std::shared_ptr<Container>& element, std::string_view path,
                              std::function<void()> action) {
  if (auto* old = button(path)) old->silence();
  auto made = std::make_unique<SBButton>(element);
  made->addEventListener(SBButton::CLICK, listener([action = std::move(action)](const Event&) {
                           SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK);
                           action();
                         }));
  return *_keys.emplace_back(Key{std::string(path), std::move(made)}).button;
}

SBButton* UIContainerSB::button(std::string_view path) {
  const auto found =
      std::find_if(_keys.rbegin(), _keys.rend(), [&](const Key& key) { return key.path == path; });
  return found == _keys.rend() ? nullptr : found->button.get();
}

void UIContainerSB::onDefault() {
  if (_isSelling) return;
  if (!_mainButton || !_mainButton->isVisible()) return onBack();  // there is nothing else to do
  if (!_mainButton->isEnabled()) return;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK);
  const auto action = _mainAction;  // it may end this dialog
  action();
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

}  // namespace ravelo
