#include "account/wheel/WheelController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/transport/Time.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int SECOND = 1000, DAY = 86400;

std::vector<WheelReward> readAll(const Value& records) {
  std::vector<WheelReward> rewards;
  for (const Value& record : records.items())
    rewards.push_back(WheelReward::read(record));
  return rewards;
}

int today() {
  return static_cast<int>(Time::serverUnixTime() / DAY);
}

}  // namespace

// Prizes.

WheelReward WheelReward::read(const Value& record) {
  const auto type = record["type"].toText();
  if (type == "booster") return {type, record["booster_type"].toText(), record["count"].toInt()};
  if (type == "unlimited_lives") return {type, type, record["count"].toInt()};
  if (type == "jackpot") return {type, "coins", record["money"].toInt()};
  return {type, "", 0};
}

std::string WheelReward::text() const {
  if (type == "jackpot") return Locale::TEx("wheel_reward_jackpot", count);
  if (type == "unlimited_lives") return Locale::TEx("wheel_reward_unlimlives", count);
  return std::to_string(count) + "x " + Locale::T(type == "booster" ? "booster_" + name : name);
}

// The wheel.

WheelController& WheelController::instance() {
  return Run::get<WheelController>();
}

WheelController::WheelController() {
  Framework::user().wheelChanged.addListener(*this, &WheelController::onAccount);
  if (!Framework::user().wheel().isMissing()) onAccount();
}

void WheelController::onAccount() {
  setWheelInfo(Value::map({{"wheel", Framework::user().wheel()}}));
}

bool WheelController::isActive() const {
  const auto& user = Framework::user();
  return (_active || user.Admin() != 0) && user.Level() >= AVAILABLE_FROM_LEVEL;
}

bool WheelController::hasFreeSpin() const {
  return _nextStopIsFree || _nextFreeSpinTime <= Time::serverUnixTime();
}

int WheelController::getPriceStop() const {
  return hasFreeSpin() ? 0 : _priceStop;
}

int WheelController::timeToFreeSpin() const {
  return hasFreeSpin() ? 0 : Value(_nextFreeSpinTime - Time::serverUnixTime()).toInt();
}

const std::vector<WheelReward>& WheelController::getRewardsList() const {
  return hasFreeSpin() ? _free : _buy;
}

// The price is seen to go at once, and comes back where no server has taken it. The server's account has the
// last word: another one may have come meanwhile, so nobody here knows what a refused turn leaves.
void WheelController::stop() {
  if (std::exchange(_isStopping, true)) return;
  auto& money = Framework::user().Money;
  const double before = money();
  money = before - getPriceStop();
  const auto giveBack = [&money, before, left = money()] {
    if (money() == left) money = before;
  };
  auto& application = CommonVariables::MainApp();
  application.callLobby("stop_wheel", Value::map({{"timezone", Statistic::userTimeZone()}}),
                        [this, &application, giveBack](const Value& answer) {
                          _isStopping = false;
                          if (!answer["wheel"].has("wheel_id")) giveBack();
                          setWheelInfo(answer, [&application, answer] {
                            answer.has("account") ? application.applyAccount(answer)
                                                  : application.updateUserData();
                          });
                        });
}

void WheelController::askForInfo() {
  CommonVariables::MainApp().callLobby("info_wheel", {},
                                       alive([this](const Value& answer) { setWheelInfo(answer); }));
}

void WheelController::updateUserForReward() {
  if (const auto update = std::exchange(_updateUser, {})) update();
}

bool WheelController::canShowPopup() const {
  return isActive() && hasFreeSpin() && _shownOn != today();
}

bool WheelController::tryShowPopup() {
  if (!canShowPopup()) return false;
  _shownOn = today();
  return true;
}

void WheelController::setWheelInfo(const Value& dataInfo, std::function<void()> updateUserCallback) {
  _updateUser = std::move(updateUserCallback);
  parse(dataInfo["wheel"]);
  waitForFreeSpin();
  (_winSlotId < 0 ? errorSetSlotWinSignal : completeSetSlotWinSignal).brodcaste();
  completeSetDataSigal.brodcaste();
  if (_winSlotId < 0 || !completeSetSlotWinSignal.isHeard()) updateUserForReward();
}

// What an answer does not say stays, but for the sector: it belongs to one turn.
void WheelController::parse(const Value& wheel) {
  _winSlotId = wheel.has("wheel_id") ? wheel["wheel_id"].toInt() : -1;
  if (_winSlotId >= SECTORS) _winSlotId = -1;
  if (wheel.has("wheel_reward")) _reward = WheelReward::read(wheel["wheel_reward"]);
  if (wheel.has("active")) _active = wheel["active"].looselyEquals(1);
  if (wheel.has("nextStopIsFree")) _nextStopIsFree = wheel["nextStopIsFree"].looselyEquals(1);
  if (wheel.has("wheel_price_stop")) _priceStop = wheel["wheel_price_stop"].toInt();
  if (wheel.has("next_free_spin_time")) _nextFreeSpinTime = wheel["next_free_spin_time"].toNumber();
  if (!wheel.has("rewards_list")) return;
  _free = readAll(wheel["rewards_list"]["free"]);
  _buy = readAll(wheel["rewards_list"]["buy"]);
}

void WheelController::waitForFreeSpin() {
  auto& timers = Run::device().timers();
  timers.cancel(std::exchange(_timer, 0));
  if (hasFreeSpin() || std::isnan(_nextFreeSpinTime)) return;
  // The server may correct its clock meanwhile, so a long wait is taken in steps.
  const int wait = std::clamp(timeToFreeSpin(), 1, 60) * SECOND;
  _timer = timers.callAfter(wait, alive([this] {
                              _timer = 0;
                              if (hasFreeSpin()) return updateSignal.brodcaste();
                              waitForFreeSpin();
                            }));
}

}  // namespace ravelo
