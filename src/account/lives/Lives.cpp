#include "account/lives/Lives.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Time.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int SECOND = 1000;

int period() {
  return CommonVariables::MainApp().TIME_REGENERATION_LIFE;
}
double now() {
  return std::floor(Time::serverUnixTime());
}

// None if no pass runs. One without an end runs for ever.
FwUserItems::Item pass() {
  const auto& items = Framework::user().items().list;
  const auto found = std::ranges::find_if(items, [](const auto& item) {
    return item->subcode == "unlimited_lives" && !item->expired &&
           (std::isnan(item->dateExpired) || item->timeLeft() > 0);
  });
  return found != items.end() ? *found : nullptr;
}

}  // namespace

Lives& Lives::instance() {
  return Run::get<Lives>();
}

// An account changes the count before the time from which the next life grows, so lives grow only once it has
// been read to its end.
Lives::Lives() : _told(state()) {
  Framework::user().Life.changed.addListener(*this, &Lives::tell);
  CommonVariables::MainApp().addEventListener(FwEventType::USER_UPDATED, listener(&Lives::update));
  Run::device().timers().callEvery(SECOND, alive([this] { update(); }));
}

int Lives::count() const {
  return Framework::user().Life();
}
int Lives::most() const {
  return CommonVariables::MainApp().MAX_LIVES_COUNT;
}
bool Lives::isUnlimited() const {
  return pass() != nullptr;
}
bool Lives::hasLives() const {
  return count() > 0 || isUnlimited();
}

int Lives::timeLeft() const {
  if (const auto running = pass()) return running->timeLeft();
  if (isFull()) return 0;
  return static_cast<int>(std::max(0.0, Framework::user().LifeTime() + period() - now()));
}

int Lives::timeUntilFull() const {
  return isFull() ? 0 : timeLeft() + (most() - count() - 1) * period();
}

// Whole periods give lives; what is left of the last one counts for the next life.
void Lives::grow() {
  auto& user = Framework::user();
  const int grown =
      static_cast<int>(std::min<double>(most() - count(), (now() - user.LifeTime()) / period()));
  if (grown <= 0) return;
  user.LifeTime = user.LifeTime() + grown * period();
  user.Life = count() + grown;
  Framework::dispatchEventWith(ApplicationEventType::CHANGE_LIVES_COUNT);
}

void Lives::update() {
  grow();
  tell();
}

void Lives::tell() {
  const auto present = state();
  if (present == _told) return;
  _told = present;
  changed.brodcaste();
}

// The server does the same when it hears of the level.
void Lives::take() {
  auto& user = Framework::user();
  _isAtStake = Settings::MOBILE() && count() > 0 && !isUnlimited();
  if (!_isAtStake) return;

  // Full lives don't count time, so the next one begins to grow only now.
  if (isFull()) user.LifeTime = now();
  user.Life = count() - 1;
}

// So does the server: others may have filled them up meanwhile.
void Lives::giveBack() {
  if (std::exchange(_isAtStake, false) && !isFull()) Framework::user().Life = count() + 1;
}

}  // namespace ravelo
