/*
 * Puts buttons on the booster slots of a layout, for use during a level and for choosing before
 * one. fillSlots() pairs the user's boosters with the slots in order and serves both panels.
 * BoosterPanel only reports touches; which button is picked or enabled comes back to it through
 * application events. StartBoosterPanel keeps the choice in a set shared by its buttons and
 * whoever passed it in, and answers from that set and the counts.
 */
#include "screens/boosters/BoosterPanels.h"

#include <utility>

#include "account/boosters/UserBoosters.h"
#include "board/effects/Pictures.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/time/FrameClock.h"
#include "screens/boosters/BoosterSlot.h"

namespace ravelo {

namespace {

// Sends out rings of light, one after the other.
class Rings : public Container {
 public:
  // The first ring comes after one interval, not at once.
  Rings(double interval, double scale) : _interval(interval), _scale(scale) {
    setTouchable(false);
    wait();
  }

 private:
  // Each call plans the next one, so the rings go on until this node is gone; alive() ties the
  // chain to it.
  void wait() {
    frames().delayCall(_interval, alive([this] {
                         send();
                         wait();
                       }));
  }
  void send() {
    // A ring lasts longer than the short interval of 0.4 seconds, so up to three are seen at once.
    // At 5 seconds each is gone long before the next.
    constexpr double SECONDS = 1;
    const auto ring = Pictures::putLight(*this, "booster_ring");
    // The ring grows from half its size while it fades, then removes itself. ownedBy() ties the
    // tween to the ring, which the bare reference in onComplete relies on.
    frames()
        .tween(*ring, SECONDS)
        ->from(Property::SCALE, 0.5, _scale)
        .to(Property::ALPHA, 0)
        .ownedBy(*ring)
        .onComplete([&node = *ring] { node.removeFromParent(true); });
  }

  const double _interval, _scale;
};

// Makes a button over each slot, with its booster's picture, as long as there are boosters for them.
template <class Button, class... Arguments>
std::vector<std::unique_ptr<Button>> fillSlots(const std::shared_ptr<Container>& root,
                                               const std::vector<UserBoosters::Row>& boosters,
                                               const Arguments&... arguments) {
  std::vector<std::unique_ptr<Button>> buttons;
  for (const UserBoosters::Row& booster : boosters) {
    // Slots are numbered from 1 without gaps: when "booster_3" is missing, "booster_4" is not
    // looked for, and the boosters left over get no button.
    auto slot = elementOf<Container>(root, "booster_" + std::to_string(buttons.size() + 1));
    if (!slot) break;
    if (const auto icon = elementOf<Image>(slot, "icon"))
      icon->setTextureKeepSize(Framework::assetManager().getTexture(Assets::getBoosterButton(booster.name)));
    // Each button has its own place on the heap, so listeners that point to it stay valid when the
    // vector grows.
    buttons.push_back(std::make_unique<Button>(std::move(slot), booster.name, arguments...));
  }
  return buttons;
}

}  // namespace

// Beside the board.

class BoosterButton : public BoosterSlot {
 public:
  BoosterButton(std::shared_ptr<Container> root, std::string code, const OnBooster& onTouch)
      : BoosterSlot(std::move(root), std::move(code), "TXT_COUNTER"), _onTouch(onTouch) {
    Framework::addEventListener(ApplicationEventType::BOOSTER_USE, listener(&BoosterButton::onUse));
    // Drawn from here because the base constructor can't reach this class's refresh(). The button
    // starts disabled, until an event to the panel enables it.
    setState(false, false);
  }
  void setState(bool isActivated, bool isEnabled) {
    constexpr double DISABLED = 0.7;
    // Rings are added or removed only when the state changes, so a repeated activation doesn't lay
    // a second set over the first.
    if (isActivated != std::exchange(_isActivated, isActivated))
      isActivated ? addRings(_pickRings, 0.4, 1.5) : removeRings(_pickRings);
    _isEnabled = isEnabled;
    root()->setAlpha(isEnabled ? 1 : DISABLED);
    refresh();
  }
  void addAttractor() { addRings(_attractor, 5, 2); }

 private:
  // The base goes first, so that what it shows can be hidden again while the booster is picked.
  void refresh() override {
    BoosterSlot::refresh();
    if (!_isActivated) return;
    show("plus", false);
    show("counter", false);
  }
  bool isEnabled() const override { return _isEnabled; }
  void onPress() override { _onTouch(type()); }
  // The use of any booster ends the attractor, not just that of this one.
  void onUse() { removeRings(_attractor); }

  void addRings(std::weak_ptr<Node>& rings, double interval, double scale) {
    const auto icon = getDialogElement("icon");
    if (!icon) return;
    // Placed just above the icon, so the rings cover it but stay under what lies higher in the
    // slot. Without an icon there are none.
    const auto made =
        root()->addChildAt(std::make_shared<Rings>(interval, scale), root()->indexOf(*icon) + 1);
    made->setPosition(icon->x(), icon->y());
    rings = made;
  }
  static void removeRings(const std::weak_ptr<Node>& rings) {
    if (const auto node = rings.lock()) node->removeFromParent(true);
  }

  const OnBooster _onTouch;
  bool _isActivated = false, _isEnabled = false;
  // The display tree owns the rings. These only find them again, and removing rings that are
  // already gone does nothing.
  std::weak_ptr<Node> _pickRings, _attractor;
};

BoosterPanel::BoosterPanel(const std::shared_ptr<Container>& root, const OnBooster& onTouch,
                           std::string_view newBooster)
    : _buttons(fillSlots<BoosterButton>(root, UserBoosters::getInGameBoosterList(), onTouch)) {
  for (const auto& button : _buttons)
    if (button->type() == newBooster) button->addAttractor();
  Framework::addEventListener(ApplicationEventType::BOOSTERS_LOCK, listener(&BoosterPanel::onLock));
  Framework::addEventListener(ApplicationEventType::BOOSTER_ACTIVATE, listener(&BoosterPanel::onActivate));
  Framework::addEventListener(ApplicationEventType::BOOSTERS_DEACTIVATE,
                              listener(&BoosterPanel::onDeactivate));
}

// Defined where BoosterButton is complete, as deleting the buttons needs the whole type.
BoosterPanel::~BoosterPanel() = default;

void BoosterPanel::onLock(const Event& event) {
  // Either way the pick is dropped; a true flag disables all buttons and a false one enables them.
  for (const auto& button : _buttons)
    button->setState(false, !event.data.toFlag());
}

void BoosterPanel::onActivate(const Event& event) {
  const std::string code = event.data.toText();
  // The picked button alone stays enabled. A code that matches no button disables them all.
  for (const auto& button : _buttons)
    button->setState(button->type() == code, button->type() == code);
}

void BoosterPanel::onDeactivate() {
  for (const auto& button : _buttons)
    button->setState(false, true);
}

// Before a level.

class StartBoosterButton : public BoosterSlot {
 public:
  StartBoosterButton(std::shared_ptr<Container> root, std::string code, const OnBooster& showShop,
                     const StartBoosterPanel::Checked& checked)
      : BoosterSlot(std::move(root), std::move(code), "txt_counter"), _showShop(showShop), _checked(checked) {
    refresh();
  }

  // A checked booster with none left doesn't count, but its code stays in the set, so it counts
  // again once there are some.
  bool isChecked() const { return _checked->contains(type()) && count() > 0; }

 private:
  void refresh() override {
    BoosterSlot::refresh();
    show("check", isAvailable() && isChecked());
    // The check mark takes the counter's place, which needs the base to have drawn first.
    if (isChecked()) show("counter", false);
  }
  void onPress() override {
    // With none left a press leads to the shop and leaves the choice alone.
    if (count() <= 0) return _showShop(type());
    // erase() returns 0 when the code was not in the set, and then it is added: one press checks,
    // the next unchecks.
    if (_checked->erase(type()) == 0) _checked->insert(type());
    refresh();
  }

  const OnBooster _showShop;
  const StartBoosterPanel::Checked _checked;
};

StartBoosterPanel::StartBoosterPanel(const std::shared_ptr<Container>& root, const OnBooster& showShop,
                                     const Checked& checked)
    : _buttons(fillSlots<StartBoosterButton>(root, UserBoosters::getStartBoosterList(), showShop, checked)) {}

StartBoosterPanel::~StartBoosterPanel() = default;

// The codes come in the order of the slots, not in that of checking. Codes in the set without a
// button here are left out.
std::vector<std::string> StartBoosterPanel::getCheckedBoosters() const {
  std::vector<std::string> codes;
  for (const auto& button : _buttons)
    if (button->isChecked()) codes.push_back(button->type());
  return codes;
}

}  // namespace ravelo
