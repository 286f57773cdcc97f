#include "account/promotions/PromoData.h"

#include <algorithm>

#include "account/player/FwUser.h"
#include "base/Date.h"
#include "base/Json.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/log/Debug.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

constexpr int HOUR = 3600;
constexpr int ENDLESS = 1'000'000;  // more levels than there will ever be
// The server's clock may be ahead of ours by this many seconds. Everything later is a clock turned back.
constexpr double CLOCK_SKEW = 60;

bool holds(const std::vector<std::string>& list, std::string_view entry) {
  return std::ranges::find(list, entry) != list.end();
}

// A field as servers send it, mostly as text.
void take(const Value& value, int& number) {
  number = value.leadingInt();
}
void take(const Value& value, double& number) {
  if (!value.isNull()) number = value.toNumber();
}
void take(const Value& value, bool& flag) {
  flag = value.leadingInt() == 1;
}
void take(const Value& value, std::string& text) {
  text = value.toText();
}
void take(const Value& value, std::vector<std::string>& list) {
  const auto text = value.toText();
  const auto parts = Text::split(text, ",");
  if (!text.empty()) list.assign(parts.begin(), parts.end());
}

}  // namespace

bool PromoData::update(const Value& record) {
  if (!record.isMap()) return false;
  // "[5,20)" is level 5 to 19, and "[30,~)" all from 30 on.
  if (const auto interval = record["levels_interval"].toText(); !interval.empty()) {
    const auto comma = interval.find(',');
    if (comma == std::string::npos || comma == 0 || comma + 1 == interval.size()) return false;
    const auto last = interval.substr(comma + 1, interval.size() - comma - 2);
    _firstLevel = std::int64_t{Text::leadingInt(interval.substr(1, comma - 1))} + (interval.front() != '[');
    _lastLevel = std::int64_t{last == "~" ? ENDLESS : Text::leadingInt(last)} - (interval.back() != ']');
  }
  for (const auto& [name, field] : FIELDS)
    if (const Value& value = record[name]; !value.isMissing())
      std::visit([&](auto member) { take(value, this->*member); }, field);
  if (const auto text = record["custom_settings"].toText(); !text.empty()) {
    const Value settings = Json::parse(text);
    if (settings.isMap())
      custom_settings = settings;
    else
      Debug::error("Cannot parse custom_settings for promo [" + code + "]");
  }
  return true;
}

bool PromoData::isDue(std::string_view placeToShow) const {
  const auto& user = Framework::user();
  return (placeToShow == ANYWHERE || holds(place_to_show, placeToShow)) && checkWeekdaysCondition() &&
         checkLevelCondition(user.Level()) && checkAudienceCondition(user.PayerStatus()) &&
         checkDontShowAgainCondition() && checkCompleteCountCondition() && checkPeriodCondition();
}

bool PromoData::checkWeekdaysCondition() const {
  return holds(weekdays, "all") ||
         holds(weekdays, std::to_string(Date::localParts(Time::serverUnixTime() * 1000).weekday));
}

bool PromoData::checkAudienceCondition(std::string_view payerStatus) const {
  return holds(audience, "all") || holds(audience, payerStatus);
}

bool PromoData::checkPeriodCondition() const {
  if (!(show_period > 0) || timeLeft() > 0) return true;
  const Value seen = history();
  if (active_interval != -1 && !seen.isMap()) return true;  // a limited offer that nobody has seen
  return Time::serverUnixTime() - seen["last_showed_date"].toNumber() >= show_period * HOUR;
}

// Whoever has never seen it may see it once, whatever the limit.
bool PromoData::checkCompleteCountCondition() const {
  const Value seen = history();
  return max_complete_count == -1 || !seen.isMap() || seen["completeCount"].leadingInt() < max_complete_count;
}

bool PromoData::checkDontShowAgainCondition() const {
  return history()["dontShowAgain"].leadingInt() == 0;
}

int PromoData::timeLeft() const {
  if (active_interval <= 0) return 0;
  const Value seen = history();
  const double now = Time::serverUnixTime();
  const double sinceShown = now - seen["last_showed_date"].toNumber();
  const double sinceCompleted = now - seen["last_completed_date"].toNumber();
  if (sinceShown < -CLOCK_SKEW || sinceShown > active_interval || sinceCompleted <= active_interval) return 0;
  return static_cast<int>(active_interval - std::max(sinceShown, 0.0));
}

Value PromoData::history() const {
  return Framework::user().PromosHistory()[code];
}

}  // namespace ravelo
