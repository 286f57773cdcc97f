#include "account/analytics/AnalyticsManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "account/analytics/AnalyticsWrapperDevToDev.h"
#include "account/analytics/AnalyticsWrapperDevToDevMobile.h"
#include "account/analytics/AnalyticsWrapperFB.h"
#include "account/analytics/AnalyticsWrapperFBMobile.h"
#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/level/GameModelConfig.h"
#include "engine/settings/Settings.h"
#include "match3/modes/GameModeBase.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

AnalyticsManager& self() {
  return Run::get<AnalyticsManager>();
}

bool isSilent() {
  return Settings::MODE() == "PRODUCTION" && (Settings::ADMIN() != 0 || Framework::user().Admin() != 0);
}

int secondsSinceStart() {
  return static_cast<int>(Run::device().clock().milliseconds() / 1000);
}

FailData failData() {
  const auto* mode = GameModelConfig::gameMode();
  if (!mode) return {};
  FailData fail;
  fail.total = mode->initialCount();
  fail.countCollect =
      std::max(fail.total - mode->remainCount(), 0);  // what spreads may be more than there was
  fail.procentCollect = fail.total > 0 ? static_cast<double>(fail.countCollect) / fail.total : 0;
  fail.soClose = mode->isSoClose();
  return fail;
}

}  // namespace

AnalyticsManager::AnalyticsManager() {
  if (CapabilitiesFW::isWEB()) {
    _listeners.push_back(std::make_unique<AnalyticsWrapperFB>());
    _listeners.push_back(std::make_unique<AnalyticsWrapperDevToDev>());
  }
  _listeners.push_back(std::make_unique<AnalyticsWrapperFBMobile>());
  _listeners.push_back(std::make_unique<AnalyticsWrapperDevToDevMobile>());
}

void AnalyticsManager::addListener(std::unique_ptr<IAnalyticsWrapper> service) {
  self()._listeners.push_back(std::move(service));
}

template <class Report>
void AnalyticsManager::tell(const Report& report) {
  if (isSilent()) return;
  for (const auto& service : self()._listeners)
    report(*service);
}

void AnalyticsManager::sendUserInitialData() {
  if (std::exchange(self()._initialDataSended, true)) return;
  const auto profile = Statistic::profile();
  setUserData(profile);
  if (Framework::user().Registration()) sendInstallComplete(profile);
}
void AnalyticsManager::setUserData(const Value& profile) {
  tell([&](IAnalyticsWrapper& service) { service.setUserData(profile); });
}
void AnalyticsManager::sendInstallComplete(const Value& profile) {
  tell([&](IAnalyticsWrapper& service) { service.sendInstallComplete(profile); });
}

void AnalyticsManager::sendStartLevel(const LevelRecord& level) {
  tell([&](IAnalyticsWrapper& service) { service.sendStartLevel(level); });
}

void AnalyticsManager::sendFirstLoadComplete() {
  const auto& user = Framework::user();
  if (isSilent() || !user.Registration() || user.Level() != 1) return;
  if (std::exchange(self()._firstLoadSend, true)) return;
  const int seconds = self()._firstLoadTimeSec = secondsSinceStart();
  tell([&](IAnalyticsWrapper& service) { service.sendFirstLoadComplete(seconds); });
}

void AnalyticsManager::sendOutOfMoves(const LevelRecord& level, int preFailCount) {
  const auto fail = failData();
  tell([&](IAnalyticsWrapper& service) { service.sendOutOfMoves(level, fail, preFailCount); });
}
void AnalyticsManager::sendAchievedLevel(const LevelRecord& level) {
  tell([&](IAnalyticsWrapper& service) { service.sendAchievedLevel(level); });
}
void AnalyticsManager::sendWinLevel(const LevelRecord& level) {
  tell([&](IAnalyticsWrapper& service) { service.sendWinLevel(level); });
}

void AnalyticsManager::sendLoseLevel(const LevelRecord& level, bool surrender) {
  const auto fail = failData();
  tell([&](IAnalyticsWrapper& service) { service.sendLoseLevel(level, fail, surrender); });
  const auto& user = Framework::user();
  if (user.Life() == 0 && user.Registration()) sendFirstSessionComplete();
}

// A new player's first session lasts until the lives run out.
void AnalyticsManager::sendFirstSessionComplete() {
  if (isSilent() || std::exchange(self()._firstSessionSend, true)) return;
  const double minutes = (secondsSinceStart() - self()._firstLoadTimeSec) / 60.0;
  const double shown = std::floor(minutes * 100) / 100;
  tell([&](IAnalyticsWrapper& service) { service.sendFirstSessionComplete(shown); });
}

void AnalyticsManager::sendBuyDone(const Product& product) {
  tell([&](IAnalyticsWrapper& service) { service.sendBuyDone(product); });
}
void AnalyticsManager::sendSpentCredits(const Product& product) {
  tell([&](IAnalyticsWrapper& service) { service.sendSpentCredits(product); });
}
void AnalyticsManager::sendUseBooster(const FwUserItem& booster) {
  tell([&](IAnalyticsWrapper& service) { service.sendUseBooster(booster); });
}

}  // namespace ravelo
