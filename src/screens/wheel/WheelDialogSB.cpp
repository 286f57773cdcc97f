/*
 * Runs the wheel of fortune dialog through four states: an offer, the wait for the server, the
 * wheel coming to rest, and the prize. stop() begins a turn, onSector() and onNews() take the
 * answer from WheelController, and reset() collects the prize and makes the next offer. The view,
 * lamps and slot are made in initialize() and dropped in onHideCompleted(), so the state changes
 * between rely on them. Rewards and price are read afresh with each offer and stay as they are
 * during a turn.
 */
#include "screens/wheel/WheelDialogSB.h"

#include <cstdint>
#include <numbers>
#include <string>
#include <utility>

#include "account/facade/RodarAdadodUvidere.h"
#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/start/Message.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/shop/Shops.h"
#include "screens/wheel/PrizeSlot.h"
#include "screens/wheel/WheelLamps.h"
#include "screens/wheel/WheelView.h"
#include "ui/characters/Character.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"
#include "ui/text/TimerFreeSpin.h"

namespace ravelo {

namespace {

constexpr std::string_view COINS = "coins_pack_icon";  // and whatever has no picture of its own

constexpr double LOOK_TIME = 0.4;  // the player sees where the wheel has stopped
constexpr double PULSE = 1.25;     // of the prize there, meanwhile
constexpr double FLIGHT_TIME = 0.45, FLIES_FROM = 0.3;
constexpr double FADING_TIME = 0.15;
constexpr double RAYS_TURN = 60;  // seconds

// Sectors count from 0 here and from 1 in the layout: pathOf(0, "icon") gives
// "wheel|target_1|icon".
std::string pathOf(int sector, std::string_view part) {
  return "wheel|target_" + std::to_string(sector + 1) + "|" + std::string(part);
}

void fade(Node& node, bool isShown) {
  // Without this, hiding a hidden node would first make it visible for the length of the fade.
  if (!node.isVisible() && !isShown) return;
  frames().removeTweens(node);
  // Only a hidden node starts from nothing; one caught in the middle of a fade goes on from the
  // alpha it has.
  if (!node.isVisible()) node.setAlpha(0);
  node.setVisible(true);
  frames().tween(node, FADING_TIME)->to(Property::ALPHA, isShown).ownedBy(node).onComplete([&node, isShown] {
    node.setVisible(isShown);
  });
}

// Two runs of 0.2 seconds fill LOOK_TIME, so the pulse is over when the prize is shown.
void pulse(Node& node) {
  frames()
      .tween(node, LOOK_TIME / 2, Ease::OUT)
      ->to(Property::SCALE, node.scale() * PULSE)
      .repeat(2, true)
      .ownedBy(node);
}

void turnSlowly(Node& rays) {
  frames().tween(rays, RAYS_TURN)->to(Property::ROTATION, 2 * std::numbers::pi).repeat(0).ownedBy(rays);
}

}  // namespace

WheelDialogSB::WheelDialogSB() : PopupDisplayList("dialog_wheel_of_fortune", "wheel") {}
WheelDialogSB::~WheelDialogSB() = default;

void WheelDialogSB::initialize() {
  for (const auto* key : {"btn_free", "btn_buy"})
    animationButton(*onClick(key, &WheelDialogSB::stop).container());
  for (const auto* key : {"btn_collect", "btn_claim"})
    animationButton(*onClick(key, &WheelDialogSB::reset).container());
  onClick("btn_info", &WheelDialogSB::showInfoPanel);
  onClick("info_panel|btn_close", &WheelDialogSB::hidePanelInfo);

  auto& wheel = WheelController::instance();
  wheel.completeSetSlotWinSignal.addListener(*this, &WheelDialogSB::onSector);
  wheel.completeSetDataSigal.addListener(*this, &WheelDialogSB::onNews);
  wheel.updateSignal.addListener(*this, &WheelDialogSB::onFreeTurn);

  // The lamps have to exist before offer(), which sets their mood.
  setUp();
  _view = std::make_unique<WheelView>(MC(), static_cast<std::uint32_t>(Run::device().clock().milliseconds()));
  offer();
  present(Reactions::SHOW);
  // Has to follow offer(), which sets the state to OFFER and enables the buttons that waiting
  // disables.
  if (wheel.isStopping()) waitForSector();  // a message was in front meanwhile
}

// What stands round the wheel.
void WheelDialogSB::setUp() {
  keepOpen(Shops::showCoins());
  TimerFreeSpin::initTimerText(getDialogElement<TextField>("next_free|txt_timer"));
  for (const auto* rays : {"back|light|rays", "panel_reward|rays"})
    turnSlowly(*getDialogElement(rays));
  _lamps = std::make_unique<WheelLamps>(getDialogElement<Container>("lamps"));
  _slot = std::make_unique<PrizeSlot>(getDialogElement<Container>("owned"));
}

// What was won and not collected comes now.
void WheelDialogSB::onHideCompleted() {
  _view.reset();
  _lamps.reset();
  _slot.reset();
  WheelController::instance().updateUserForReward();
}

// What the next turn costs and may bring.

void WheelDialogSB::offer() {
  _state = State::OFFER;
  _lamps->setMood(WheelLamps::Mood::CALM);
  setupRewards();
  setPriceStop();
}

void WheelDialogSB::setupRewards() {
  const auto& rewards = WheelController::instance().getRewardsList();
  // Hidden first and shown again by a sector that holds a jackpot, so none is left over from an
  // earlier list.
  setVisible("wheel|jackpot", false);
  for (int sector = 0; sector < WheelController::SECTORS; ++sector) {
    // When the list is shorter than the wheel, the remaining sectors get an empty reward and
    // nothing is read past its end.
    const auto reward = std::cmp_less(sector, rewards.size()) ? rewards[sector] : WheelReward{};
    const bool isJackpot = reward.type == "jackpot", isLives = reward.type == "unlimited_lives";
    // Boosters have a picture for each name, other rewards one for their type.
    const auto icon = Assets::getBoosterIcon(reward.type == "booster" ? reward.name : reward.type);
    setVisible(pathOf(sector, "icon"), !icon.empty());
    setPicture(pathOf(sector, "icon"), icon);
    setVisible(pathOf(sector, "txt"), isJackpot || isLives);
    setText(pathOf(sector, "txt"),
            isLives ? Locale::TEx("hours_short", reward.count) : std::to_string(reward.count));
    if (isJackpot) setVisible("wheel|jackpot", true);
  }
}

void WheelDialogSB::setPriceStop() {
  const int price = WheelController::instance().getPriceStop();
  // Kept for the whole turn: it decides whether stop() spends coins, which button collects the
  // prize, and whether Enter may start a turn.
  _isDailyBonus = price <= 0;
  setVisible("btn_free", _isDailyBonus);
  setVisible("btn_buy", !_isDailyBonus);
  setVisible("next_free", WheelController::instance().timeToFreeSpin() > 0);
  setText("btn_buy|price|txt_buy", std::to_string(price));
  // Undoes waitForSector(), which disables both.
  for (const auto* key : {"btn_free", "btn_buy"})
    button(key)->setEnabled(true);
}

// The rules lie where the lion stands.
void WheelDialogSB::showInfoPanel() {
  const auto panel = getDialogElement("info_panel");
  // The info button also closes the panel. A panel that is still fading out counts as visible, so
  // a press then keeps it closing.
  if (panel->isVisible()) return hidePanelInfo();
  fade(*panel, true);
  fade(*getDialogElement("presenter"), false);
}
void WheelDialogSB::hidePanelInfo() {
  fade(*getDialogElement("info_panel"), false);
  fade(*getDialogElement("presenter"), true);
}

// A turn.

void WheelDialogSB::onDefault() {
  // While the wheel is on its way this may still call stop(), which does nothing outside OFFER.
  if (_state == State::PRIZE)
    reset();
  else if (_isDailyBonus)
    stop();
}

void WheelDialogSB::stop() {
  // A second press during a turn must neither spend coins nor ask the server again.
  if (_state != State::OFFER) return;
  // Too few coins end the visit here: the dialog closes for the shop, with nothing spent or asked.
  if (Framework::user().Money() < WheelController::instance().getPriceStop()) {
    hide();
    Shops::showPacks();
    return;
  }
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::WHEEL_BUTTON_STOP, {.restart = false});
  if (!_isDailyBonus) Shops::spendCoinsOn(*getDialogElement("btn_buy"));
  // WAITING is set before the server is asked. If an answer came while the state was still OFFER,
  // onNews() would not recognise a refusal.
  waitForSector();
  RodarAdadodUvidere::instance().stopWheel();
}

void WheelDialogSB::waitForSector() {
  _state = State::WAITING;
  for (const auto* key : {"btn_free", "btn_buy"})
    button(key)->setEnabled(false);
  hidePanelInfo();
  _lamps->setMood(WheelLamps::Mood::EAGER);
  _view->spin();
}

void WheelDialogSB::onSector() {
  _state = State::STOPPING;
  // Remembered because flyOut() needs the same sector after the wheel has come to rest.
  _sector = WheelController::instance().lastWinSlotId();
  _view->setWinSlot(_sector, [this] {
    _lamps->setMood(WheelLamps::Mood::FESTIVE);
    for (const auto* part : {"icon", "txt"})
      pulse(*getDialogElement(pathOf(_sector, part)));
    frames().delayCall(LOOK_TIME, alive([this] { showPrize(); }));
  });
}

// Each account brings news of the wheel. If the server has answered and there is no sector, it has refused.
void WheelDialogSB::onNews() {
  // A refusal sets the wheel back to its calm run and renews the offer before the message appears.
  // News during OFFER just refreshes sectors and price; during STOPPING or PRIZE it changes
  // nothing, so the winning sector keeps its picture.
  const bool isRefused = _state == State::WAITING && !WheelController::instance().isStopping();
  if (isRefused) _view->run();
  if (isRefused || _state == State::OFFER) offer();
  if (isRefused) Message::showError("WHEEL_REFUSED");
}

// While the wheel is stopping it has to wait: the sectors that it brings are others.
void WheelDialogSB::onFreeTurn() {
  // With a prize on show, reset() collects it first; in OFFER it finds none to take and just
  // renews the offer.
  if (_state == State::OFFER || _state == State::PRIZE) reset();
}

void WheelDialogSB::showPrize() {
  _state = State::PRIZE;
  const auto& reward = WheelController::instance().getReward();
  hidePanelInfo();
  for (const auto* element : {"btn_free", "btn_buy", "btn_info"})
    setVisible(element, false);
  // No offer is made during a turn, so the flag still tells how this one was paid for.
  setVisible(_isDailyBonus ? "btn_claim" : "btn_collect", true);
  const auto icon = Assets::getBoosterIcon(reward.name);
  // takePrize() makes the same test: a reward without a picture of its own is shown and collected
  // as coins.
  setPicture("panel_reward|icon", icon.empty() ? COINS : icon);
  setText("panel_reward|name_reward", reward.text());
  flyOut();
  _view->setDisable(true);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::WHEEL_PRIZE, {.restart = false});
  // Confetti starts 0.225 seconds in, when the panel is halfway through its flight.
  frames().delayCall(FLIGHT_TIME / 2, alive([this] { throwConfetti(); }));
  present(Reactions::CHEER);
}

// The prize comes out of its sector and grows before the wheel.
void WheelDialogSB::flyOut() {
  const auto panel = getDialogElement("panel_reward"), wheel = getDialogElement("wheel"),
             icon = getDialogElement(pathOf(_sector, "icon"));
  // The icon turns with the wheel, so its place goes through stage coordinates to where the sector
  // really stands, and from there into those of the panel's parent.
  const Point start = panel->parent()->fromStage(icon->parent()->toStage({icon->x(), icon->y()}));
  frames().removeTweens(*panel);  // the last prize may still be going
  panel->setAlpha(1);
  panel->setVisible(true);
  frames()
      .tween(*panel, FLIGHT_TIME, Ease::OUT_BACK)
      ->from(Property::X, start.x, wheel->x())
      .from(Property::Y, start.y, wheel->y())
      .from(Property::SCALE, FLIES_FROM, 1)
      .ownedBy(*panel);
}

// From behind the prize.
void WheelDialogSB::throwConfetti() {
  ParticleFactory::throwConfetti(*getDialogElement<Container>("panel_reward|confetti"), {});
}

// The player sees where it goes.
void WheelDialogSB::takePrize() {
  const auto picture = getDialogElement<Image>("panel_reward|icon");
  const auto& reward = WheelController::instance().getReward();
  if (Assets::getBoosterIcon(reward.name).empty())
    Shops::earnCoinsFrom(*picture);
  else
    _slot->take(reward, *picture);
}

// The order matters: the prize flies off while its picture is on the panel and the player's record
// still has the old count, then the record is updated, and offer() comes last to read the new
// rewards and price.
void WheelDialogSB::reset() {
  if (_state == State::PRIZE) {
    takePrize();
    _view->run();
  }
  _state = State::OFFER;
  fade(*getDialogElement("panel_reward"), false);
  for (const auto* key : {"btn_collect", "btn_claim"})
    setVisible(key, false);
  setVisible("btn_info", true);
  _view->setDisable(false);
  WheelController::instance().updateUserForReward();
  offer();
  present(Reactions::SHOW);
}

void WheelDialogSB::present(std::string_view reaction) {
  // A layout without the lion is allowed; then nobody reacts.
  if (const auto lion = getDialogElement<Character>("presenter|lion")) lion->mime(reaction);
}

}  // namespace ravelo
