#include "account/promotions/PromoManager.h"

#include <algorithm>
#include <utility>

#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "base/EventDispatcher.h"
#include "base/MathUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "engine/transport/Time.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int UPDATE_INTERVAL = 300'000, UPDATE_INTERVAL_DEBUG = 30'000;  // milliseconds
constexpr double SHOW_FREQUENCY = 900;                                    // seconds
constexpr int HIGHEST_PRIORITY = 3;

PromoManager& self() {
  return Run::get<PromoManager>();
}

bool isPurchase(std::string_view place) {
  return place.starts_with("purchase_");
}

bool isInLevel() {
  const auto* game = GameFacade::model();
  return game && game->state() == GameState::GAME;
}

// What the server sends by code. It may also have refused, or somebody else has answered. A record that is
// broken harms no other.
bool isTable(const Value& answer) {
  if (!answer.isMap() && !answer.isList()) return false;
  const auto records = answer.entries();
  if (records.empty()) return answer.size() == 0;
  return !answer.contains("error") && !Http::isRefusal(answer) &&
         std::ranges::any_of(records, [](const auto& entry) { return entry.value.isMap(); });
}

}  // namespace

void PromoManager::initPromos(const Promos& promos) {
  auto& manager = self();
  if (!manager._promos.empty()) return;
  for (const auto& [code, promo] : promos)
    manager._promos.emplace(code, Held{promo, PromoData(code)});
  manager.updatePromos();
  for (const auto& [event, place] :
       {std::pair{FwEventType::BILLING_REQUEST_BUY_FAILED, PLACE_PURCHASE_FAILED},
        {FwEventType::BILLING_REQUEST_BUY_DISMISSED, PLACE_PURCHASE_DISMISSED},
        {FwEventType::BILLING_REQUEST_BUY_DONE, PLACE_PURCHASE_SUCCESS}})
    Framework::addEventListener(event,
                                manager.listener([place = place](const Event&) { showNextPromo(place); }));
  Run::device().timers().callEvery(Settings::MODE() == "PRODUCTION" ? UPDATE_INTERVAL : UPDATE_INTERVAL_DEBUG,
                                   manager.alive([] { loadPromos(); }));
}

void PromoManager::loadPromos() {
  if (!HttpChecker::connectionAvailable()) return;
  auto& manager = self();
  Http::Request(Urls::PROMOS_URL(),
                Value::map({{"action", "loadPromos"}, {"authKey", Framework::user().AuthKey()}}),
                manager.alive([&manager](const Value& answer) {
                  if (isTable(answer)) CommonVariables::Promo() = answer;  // else the old list goes on
                  manager.updatePromos();
                  const auto place = manager._place;
                  if (place == PLACE_LOGIN || place == PLACE_LOBBY) showNextPromo(place);
                }));
}

// Windows close when their promotion goes, and whoever hears of that may ask for the next one: so they go
// last.
void PromoManager::updatePromos() {
  const Value list = CommonVariables::Promo();
  for (const auto& [code, record] : list.entries())
    if (!_promos.contains(code)) Debug::error("PromoManager.updatePromos [" + code + "]: unknown");
  std::vector<std::function<void()>> gone;
  for (auto& [code, held] : _promos) {
    const bool isListed = list.contains(code) && held.data.update(list[code]);
    if (list.contains(code) && !isListed) Debug::error("PromoManager.updatePromos [" + code + "]: broken");
    if (std::exchange(held.isListed, isListed) && !isListed) {
      held.shown = NEVER;
      gone.push_back(held.promo.destruct);
    }
  }
  for (const auto& destruct : gone)
    destruct();
  Framework::dispatchEventWith(FwEventType::PROMO_UPDATED);
}

// The choice.

std::string PromoManager::showNextPromo(std::string_view placeToShow) {
  auto& manager = self();
  if (manager._promos.empty()) {
    Debug::error("PromoManager.showNextPromo called before PromoManager initialized!");
    return {};
  }
  if (isInLevel()) {
    if (isPurchase(placeToShow)) manager._purchase = placeToShow;
    return {};
  }
  const auto purchase = std::exchange(manager._purchase, "");
  const auto code = purchase.empty() ? "" : manager.showPromoFor(purchase);
  return code.empty() ? manager.showPromoFor(placeToShow) : code;
}

std::string PromoManager::showPromoFor(std::string_view placeToShow) {
  _place = placeToShow;
  const auto code = choose(placeToShow);
  if (code.empty()) return {};
  _lastPlaceToShow = placeToShow;
  show(_promos.at(code));
  return code;
}

bool PromoManager::showPromo(std::string_view code) {
  auto& manager = self();
  const auto found = manager._promos.find(code);
  if (found == manager._promos.end() || isInLevel() || !manager.mayShow(found->second, PromoData::ANYWHERE))
    return false;
  manager.show(found->second);
  return true;
}

void PromoManager::showPromoPopup(std::string_view promoCode) {
  const auto& promos = self()._promos;
  const auto found = promos.find(promoCode);
  if (found != promos.end() && found->second.promo.showPromoPopup)
    return found->second.promo.showPromoPopup();
  Debug::error("PromoManager.showPromoPopup [" + std::string(promoCode) + "]: no window");
}

std::string PromoManager::choose(std::string_view placeToShow) {
  if (!isPurchase(placeToShow))
    std::erase_if(_eventBanners, [](const auto& code) { return timeLeft(code) == 0; });
  std::map<int, std::vector<std::string>> candidates;  // by priority
  for (const auto& [code, held] : _promos) {
    if (!mayShow(held, placeToShow)) continue;
    if (!held.data.event_banner.empty() && std::ranges::find(_eventBanners, code) == _eventBanners.end())
      _eventBanners.push_back(code);
    const int priority = held.data.priority;
    if (priority >= 0 && priority <= HIGHEST_PRIORITY &&
        Time::serverUnixTime() - held.shown >= SHOW_FREQUENCY)
      candidates[priority].push_back(code);
  }
  const bool isOfferRunning =
      std::ranges::any_of(_promos, [](const auto& entry) { return timeLeft(entry.first) > 0; });
  if (isOfferRunning || candidates.empty()) return {};
  const auto& best = candidates.rbegin()->second;
  return best[static_cast<std::size_t>(MathUtils::rand(0, static_cast<double>(best.size() - 1)))];
}

bool PromoManager::mayShow(const Held& held, std::string_view placeToShow) const {
  const auto isThere = [](const std::string& id) { return getPromoInstanceById(Text::leadingInt(id)); };
  return held.isListed && (held.data.type != "monetized" || DepositsList::loaded()) &&
         held.data.isDue(placeToShow) && std::ranges::none_of(held.data.incompatibility, isThere) &&
         held.promo.isConditionsFulfilled(placeToShow);
}

const PromoManager::Held* PromoManager::getPromoInstanceByCode(std::string_view code) {
  const auto& promos = self()._promos;
  const auto found = promos.find(code);
  return found != promos.end() && found->second.isListed ? &found->second : nullptr;
}

const PromoManager::Held* PromoManager::getPromoInstanceById(int id) {
  for (const auto& [code, held] : self()._promos)
    if (held.isListed && held.data.id == id) return &held;
  return nullptr;
}

const std::string& PromoManager::lastPlaceToShow() {
  return self()._lastPlaceToShow;
}

void PromoManager::setPlace(std::string_view place) {
  self()._place = place;
}

int PromoManager::timeLeft(std::string_view promoCode) {
  const auto* held = getPromoInstanceByCode(promoCode);
  return held ? held->data.timeLeft() : 0;
}

const std::vector<std::string>& PromoManager::eventBanners() {
  return self()._eventBanners;
}

// The time of a limited offer runs at once, whether or not the server can be reached.
void PromoManager::show(Held& held) {
  held.shown = Time::serverUnixTime();
  Value history = Framework::user().PromosHistory();
  Value seen = history[held.data.code];
  seen.set("last_showed_date", held.shown);
  history.set(held.data.code, seen);
  Framework::user().PromosHistory = history;
  report("promoForUserShowed", held.data.code);
  held.promo.showPromo();
}

void PromoManager::setPromoAsCompleted(std::string_view promoCode, Callback callback) {
  report("promoForUserCompleted", promoCode, std::move(callback));
}

void PromoManager::setPromoDontShowAgain(std::string_view promoCode, Callback callback) {
  report("promoDontShowAgain", promoCode, std::move(callback));
}

void PromoManager::report(std::string_view action, std::string_view promoCode, Callback callback) {
  Http::Request(
      Urls::PROMOS_URL(),
      Value::map({{"action", action}, {"authKey", Framework::user().AuthKey()}, {"promoCode", promoCode}}),
      [callback = std::move(callback)](const Value& history) {
        if (isTable(history)) Framework::user().PromosHistory = history;
        if (callback) callback(history);
      });
}

}  // namespace ravelo
