#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// The game server's rules for one promotion: where, when and to whom it is shown. What the player has already
// seen of it stands in his record, FwUser::PromosHistory.
class PromoData {
 public:
  explicit PromoData(std::string promoCode) : code(std::move(promoCode)) {}

  // Takes what the server sends; what it does not mention stays. False, and nothing is taken, if it can't be
  // read.
  bool update(const Value& record);

  static constexpr std::string_view ANYWHERE = "";
  // Whether the player may see it there now. Which promotions exclude each other is the manager's business.
  bool isDue(std::string_view placeToShow) const;

  bool checkLevelCondition(int level) const { return _firstLevel <= level && level <= _lastLevel; }
  bool checkWeekdaysCondition() const;  // by the player's own calendar
  bool checkAudienceCondition(std::string_view payerStatus) const;
  bool checkPeriodCondition() const;
  bool checkCompleteCountCondition() const;
  bool checkDontShowAgainCondition() const;

  // A limited offer runs for `active_interval` seconds from the moment when it was shown. 0 if none runs.
  int timeLeft() const;

  const std::string code;
  int id = 0;
  std::string type = "simple";  // or "monetized": it costs money, so prices must be known
  std::vector<std::string> place_to_show, incompatibility, audience{"all"}, weekdays{"all"};
  int priority = 0;          // 3 comes first
  double show_period = 0;    // hours from one show to the next
  int active_interval = -1;  // seconds; -1: not limited
  int max_complete_count = -1;
  bool show_sale_button = false;
  Value custom_settings;
  std::string event_banner;  // its picture

  // How records call what they set. They may also hold "levels_interval", "custom_settings", "code" and
  // "sells"; the build refuses any other name.
  using Field = std::variant<int PromoData::*, double PromoData::*, bool PromoData::*,
                             std::string PromoData::*, std::vector<std::string> PromoData::*>;
  static constexpr std::pair<std::string_view, Field> FIELDS[] = {
      {"id", &PromoData::id},
      {"type", &PromoData::type},
      {"priority", &PromoData::priority},
      {"place_to_show", &PromoData::place_to_show},
      {"incompatibility", &PromoData::incompatibility},
      {"audience", &PromoData::audience},
      {"weekdays", &PromoData::weekdays},
      {"show_period", &PromoData::show_period},
      {"active_interval", &PromoData::active_interval},
      {"max_complete_count", &PromoData::max_complete_count},
      {"show_sale_button", &PromoData::show_sale_button},
      {"event_banner", &PromoData::event_banner}};

 private:
  Value history() const;

  std::int64_t _firstLevel = 1, _lastLevel = 999'999;
};

}  // namespace ravelo
