#include "account/boosters/UserBoosters.h"

#include <algorithm>

#include "account/analytics/AnalyticsManager.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/ObjectUtils.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "match3/level/GameFieldData.h"

namespace ravelo {

namespace {

void raiseCount(std::string_view code, double amount) {
  Framework::dispatchEventWith(ApplicationEventType::CHANGE_BOOSTER_COUNT,
                               Value::map({{"type", code}, {"amount", amount}}));
}

}  // namespace

void UserBoosters::init() {
  auto& self = Run::get<UserBoosters>();
  Framework::addEventListener(ApplicationEventType::UPDATE_BOOSTERS_COUNT,
                              self.listener(&UserBoosters::onBoostersUpdated));
}
void UserBoosters::dispose() {
  auto& self = Run::get<UserBoosters>();
  Framework::removeEventListener(ApplicationEventType::UPDATE_BOOSTERS_COUNT,
                                 self.listener(&UserBoosters::onBoostersUpdated));
}
void UserBoosters::updateBoosters() {
  const auto items = Framework::user().items().list;  // a listener may add to it
  for (const auto& item : items)
    raiseCount(item->subcode, item->amount);
}

std::shared_ptr<FwUserItem> UserBoosters::getUserBoosterByName(std::string_view code) {
  return Framework::user().items().getItemBySubCode(code);
}

int UserBoosters::getCountByName(std::string_view code) {
  const auto item = getUserBoosterByName(code);
  return item ? Value(item->amount).toInt() : 0;
}

Value UserBoosters::getBooseterFromListByName(std::string_view code) {
  for (const Value& entry : ObjectUtils::getValues(CommonVariables::PowerUps()))
    if (entry["code"].toText() == code) return entry;
  return nullptr;
}

int UserBoosters::getNeedLevelBoosterByName(std::string_view code) {
  if (const auto item = getUserBoosterByName(code)) return item->allowed_from_level;
  const auto entry = getBooseterFromListByName(code);
  return entry.isNull() ? NEVER : entry["allowed_from_level"].toInt();
}

std::vector<UserBoosters::Row> UserBoosters::getBoosterList(std::string_view type) {
  std::vector<Row> rows;
  for (const Value& entry : ObjectUtils::getValues(CommonVariables::PowerUps()))
    if (entry["type"].toText() == type)
      rows.push_back({entry["code"].toText(), entry["allowed_from_level"].toInt()});
  std::stable_sort(rows.begin(), rows.end(),
                   [](const Row& left, const Row& right) { return left.level < right.level; });
  return rows;
}

void UserBoosters::deleteBoosterByName(std::string_view code, int deleteCount, bool deleteOnServer) {
  const auto item = getUserBoosterByName(code);
  if (!item) return;
  item->amount = item->amount > deleteCount ? item->amount - deleteCount : 0;
  if (auto* level = GameModelConfig::gdata()) ++level->usedBoosters[std::string(code)];
  if (deleteOnServer) decreaseBoosterCount(code);
  raiseCount(code, item->amount);
}

void UserBoosters::decreaseBoosterCount(std::string_view code) {
  const auto booster = getUserBoosterByName(code);
  if (!booster) return;
  auto& application = CommonVariables::MainApp();
  application.callLobby("decrease_booster", Value::map({{"booster_id", code}}),
                        [&application](const Value& answer) { application.accept(answer); });
  AnalyticsManager::sendUseBooster(*booster);
}

}  // namespace ravelo
