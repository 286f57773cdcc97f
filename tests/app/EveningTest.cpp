#include <gmock/gmock.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "HeadlessGame.h"
#include "account/PlainLevel.h"
#include "account/billing/BillingProcessor.h"
#include "account/billing/DepositsList.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/player/FwUser.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Http.h"
#include "match3/actions/ActionAnimator.h"
#include "screens/game/GameField.h"
#include "server/GameClient.h"

namespace ravelo {

namespace {

using testing::ElementsAre;
using testing::Pair;
using testing::UnorderedElementsAre;

// What the server keeps.
std::vector<std::vector<std::string>> select(const ServerProgram& server, const char* query) {
  std::vector<std::vector<std::string>> rows;
  sqlite3* file = nullptr;
  sqlite3_open(server.playersFile().c_str(), &file);
  sqlite3_busy_timeout(file, 10000);
  sqlite3_stmt* statement = nullptr;
  EXPECT_EQ(sqlite3_prepare_v2(file, query, -1, &statement, nullptr), SQLITE_OK) << sqlite3_errmsg(file);
  while (sqlite3_step(statement) == SQLITE_ROW) {
    auto& row = rows.emplace_back();
    for (int column = 0; column < sqlite3_column_count(statement); ++column)
      row.emplace_back(reinterpret_cast<const char*>(sqlite3_column_text(statement, column)));
  }
  sqlite3_finalize(statement);
  sqlite3_close(file);
  return rows;
}

class EveningTest : public testing::Test {
 protected:
  EveningTest() { std::filesystem::remove_all(folder); }
  ~EveningTest() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }

  void play(int level, bool isWon, bool surrender = false) {
    auto& facade = RodarAdadodUvidere::instance();
    facade.newGame(level);
    beginPlainLevel(level);
    facade.endGame(level, isWon ? 5000 : 100, 1, isWon, surrender);
    ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  }

  void buyLife() {
    std::vector<Purchase> ends;
    RodarAdadodUvidere::instance().buyLife([&](Purchase end) { ends.push_back(end); });
    ASSERT_TRUE(happens([&] { return !ends.empty(); }));
    EXPECT_THAT(ends, ElementsAre(Purchase::BOUGHT));
  }
  void payFor(const char* code) {
    BillingProcessor::requestBuy(DepositsList::getProductByCode(code));
    ASSERT_TRUE(happens([this] {
      game->pressButton();  // of whatever asks
      return !BillingProcessor::isBuying();
    }));
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_evening_" + std::to_string(getpid()));
  ServerProgram server{SHIPPED_CONTENT};
  std::unique_ptr<HeadlessGame> game;
};

// Analytics hear of each thing once, and what they hear is what the server knows.
TEST_F(EveningTest, IsToldOnceAndTruly) {
  game = std::make_unique<HeadlessGame>(folder, server.address());
  Settings::FB_ANE_INITED() = true;
  ASSERT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
  GameField::getInstance().hide();

  play(1, true);
  play(2, false);
  play(2, false, true);
  buyLife();
  play(2, true);
  payFor("coins_pack_1");
  RodarAdadodUvidere::instance().stopWheel();

  // They go out together, the last ones a little later.
  const auto count = [this] {
    return select(server, "SELECT id FROM reports WHERE kind = 'analytics'").size();
  };
  std::size_t before = 0;
  ASSERT_TRUE(happens([&] {
    before = count();
    game->turns(600);
    return before == count();
  }));

  std::map<std::string, int> heard;
  std::map<int, int> starts, wins;
  std::vector<int> levelUps;
  std::set<std::string> transactions;
  int coinsSpent = 0;
  for (const auto& row : select(server, "SELECT title, content FROM reports WHERE kind = 'analytics'")) {
    const auto content = Json::parse(row[1]);
    const auto name = content["name"].toText();
    ++heard[row[0] + (name.empty() ? "" : " ") + name];
    const auto location = content["location"].toText();  // "L12_003"
    const int level = location.empty() ? 0 : Value(location.substr(1)).leadingInt();
    if (row[0] == "analytics progression_start") ++starts[level];
    if (row[0] == "analytics progression_end" && content["success"].toFlag()) ++wins[level];
    if (row[0] == "analytics level_up") levelUps.push_back(content["level"].toInt());
    if (row[0] == "analytics purchase") coinsSpent += content["price"].toInt();
    if (row[0] == "analytics payment") transactions.insert(content["transaction"].toText());
  }
  for (const auto& row : select(server, "SELECT level, starts, complete FROM results")) {
    const int level = Value(row[0]).toInt();
    EXPECT_EQ(starts[level], Value(row[1]).toInt()) << level;
    EXPECT_EQ(wins[level], Value(row[2]).toInt()) << level;
  }
  EXPECT_THAT(levelUps, ElementsAre(1, 2));
  EXPECT_EQ(select(server, "SELECT level FROM players")[0][0], "3");
  EXPECT_EQ(coinsSpent, DepositsList::getProductByCode("life")->priceCoins);
  EXPECT_EQ(transactions.size(), select(server, "SELECT id FROM payments").size());
  EXPECT_THAT(
      heard,
      UnorderedElementsAre(
          Pair("analytics user", 1), Pair("analytics event first_session_complete", 1),
          Pair("analytics event first_load_complete", 1), Pair("analytics progression_start", 5),
          Pair("analytics progression_end", 4), Pair("analytics level_up", 2), Pair("analytics purchase", 1),
          Pair("analytics payment", 1), Pair("app_events user", 1),
          Pair("app_events event install_complete", 1), Pair("app_events event first_load_complete", 1),
          Pair("app_events event start_level", 5), Pair("app_events event win_level", 2),
          Pair("app_events event lose_level", 2), Pair("app_events event fb_mobile_level_achieved", 2),
          Pair("app_events event lives_per_level", 2), Pair("app_events event fb_mobile_spent_credits", 1),
          Pair("app_events event buy_done", 1)));
}

}  // namespace

}  // namespace ravelo
