#include <memory>
#include <string>
#include <vector>

#include "account/PlainLevel.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "base/EventDispatcher.h"
#include "base/Json.h"
#include "base/StringUtils.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/LocationList.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/transport/Time.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

// A player on a map of two worlds with three levels each. What is asked of the server is caught on its way.
struct RodarAdadodUvidereTest : TestRun, Lifetime {
  RodarAdadodUvidereTest() {
    GameData::init();
    CommonVariables::initializeVariables();
    LocationList::getInstance().initList(Json::parse(R"([
        {"id": 1, "idWorlds": 1, "level_from": 1, "level_to": 3},
        {"id": 2, "idWorlds": 2, "level_from": 4, "level_to": 6, "lock": true}])"));
    Settings::MOBILE() = true;
    Framework::addEventListener(FwEventType::HTTP_REQUESTED, listener([this](const Event& event) {
                                  const auto& fields = event.data["variables"];
                                  if (!fields.has("reports"))
                                    requests.push_back(fields);  // not for analytics
                                }));
  }

  FwUser& user = Framework::user();
  RodarAdadodUvidere& facade = RodarAdadodUvidere::instance();
  std::vector<Value> requests;
};

TEST_F(RodarAdadodUvidereTest, ALevelCostsALifeThatBeginsToGrowBack) {
  const int now = static_cast<int>(Time::serverUnixTime());
  const struct {
    int lives;
    bool hasPass;
    int livesLeft, lifeTime;
  } cases[] = {{5, false, 4, now}, {3, false, 2, 100}, {0, false, 0, 100}, {5, true, 5, 100}};
  for (const auto& [lives, hasPass, livesLeft, lifeTime] : cases) {
    user.Life = lives;
    user.LifeTime = 100;
    if (hasPass)
      user.items().parse(
          Value::list({Value::map({{"id", 1}, {"subcode", "unlimited_lives"}, {"dateExpired", now + 60}})}));
    facade.newGame(2);
    EXPECT_EQ(user.Life(), livesLeft);
    EXPECT_EQ(user.LifeTime(), lifeTime);
  }
  ASSERT_EQ(requests.size(), 4U);
  EXPECT_EQ(requests[0]["action"], Value("new_game"));
  EXPECT_EQ(requests[0]["level"], Value(2));
}

TEST_F(RodarAdadodUvidereTest, OnlyANewWinOpensTheNextLevel) {
  const struct {
    int furthest, played, success, next;
    bool lastWasWon, anotherWorld, isAnother;
  } cases[] = {
      {2, 2, 1, 3, true, false, false},   // the next one
      {3, 3, 1, 4, true, true, false},    // lies in another world
      {2, 2, 0, 2, false, false, false},  // a loss
      {3, 1, 1, 3, false, false, true},   // an old level
      {6, 6, 1, 6, false, false, false},  // the last one
  };
  for (const auto& [furthest, played, success, next, lastWasWon, anotherWorld, isAnother] : cases) {
    SCOPED_TRACE(std::to_string(furthest) + " " + std::to_string(played));
    user.setLevel(furthest);
    user.lastLevelwasWon = false;
    user.anotherWorld = false;
    beginPlainLevel(played);
    facade.endGame(played, 100, 1, success, false);
    EXPECT_EQ(user.Level(), next);
    EXPECT_EQ(user.lastLevelwasWon(), lastWasWon);
    EXPECT_EQ(user.anotherWorld(), anotherWorld);
    EXPECT_EQ(user.isAnotherLvl(), isAnother);
  }
}

TEST_F(RodarAdadodUvidereTest, TheReportTellsHowToPlayTheLevelAgain) {
  auto& level = beginPlainLevel(1);
  facade.endGame(1, 0, 1, 0, true);
  level.config().randomSeed = 3000000000;  // the server keeps it with its sign
  const auto move = level.moveHelper().getBestPossibleMove();
  ASSERT_TRUE(move);
  level.makeSwap(*level.field().getCell(move->moveFrom)->item, *level.field().getCell(move->moveTo)->item);
  facade.endGame(1, 250, 2, 1, false);
  ASSERT_EQ(requests.size(), 2U);

  const auto reportOf = [](const Value& request) {
    return Json::parse(StringUtils::B64Decode(request["roundStatData"].toText()));
  };
  const auto first = reportOf(requests[0]), second = reportOf(requests[1]);
  EXPECT_EQ(first["cascade"], Value(0));  // no move was made
  EXPECT_EQ(first["surrender"], Value(true));
  EXPECT_EQ(second["moves"], Value(1));
  EXPECT_EQ(second["score"], Value(250));
  EXPECT_EQ(second["seed"], Value(-1294967296));
  EXPECT_EQ(second["percents"].toText().size(), 4U);
  const auto log = Json::parse(second["moves_log"].toText());
  EXPECT_EQ(log["actions"].size(), 1U);
  EXPECT_TRUE(MovesLog::unpackLevelData(log["levelData"].toText()).isMap());
}

TEST_F(RodarAdadodUvidereTest, NobodyHearsOfTestLevels) {
  beginPlainLevel(1);
  GameModelConfig::isTestLevel() = true;
  facade.newGame(1);
  facade.endGame(1, 100, 1, 1, false);
  EXPECT_TRUE(requests.empty());
  EXPECT_EQ(user.Life(), 5);
  EXPECT_EQ(user.Level(), 1);
}

}  // namespace

}  // namespace ravelo
