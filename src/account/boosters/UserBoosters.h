#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class FwUserItem;

// How many boosters the player has, from which level each is offered, and using one up. The counts are those
// of the player's items.
class UserBoosters : public Lifetime {
 public:
  static constexpr int minLevelForPrefailBoosters = 5;
  static constexpr int NEVER = 1000000;  // the unlock level of a booster that nobody knows

  struct Row {
    std::string name;
    int level;
  };

  // Lets the boosters' buttons follow every account that comes from the server.
  static void init();
  static void dispose();
  static void updateBoosters();

  static std::shared_ptr<FwUserItem> getUserBoosterByName(std::string_view code);
  static int getCountByName(std::string_view code);
  static Value getBooseterFromListByName(std::string_view code);  // of the game data; null if there is none
  static int getNeedLevelBoosterByName(std::string_view code);

  // By unlock level.
  static std::vector<Row> getBoosterList(std::string_view type);
  static std::vector<Row> getInGameBoosterList() { return getBoosterList("in_game"); }
  static std::vector<Row> getStartBoosterList() { return getBoosterList("start"); }

  static void deleteBoosterByName(std::string_view code, int deleteCount = 1, bool deleteOnServer = true);
  static void decreaseBoosterCount(std::string_view code);  // tells the server that one was used

 private:
  void onBoostersUpdated() { updateBoosters(); }
};

}  // namespace ravelo
