#include "account/levels/LevelReport.h"

#include <cmath>
#include <cstdint>

#include "account/player/FwUser.h"
#include "base/Json.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

std::string toText(const MovesStatistic::Counts& counts) {
  Value table = Value::map({});
  for (const auto& [move, count] : counts)
    table.set(move, count);
  return Json::write(table);
}

}  // namespace

std::string LevelReport::pack(int level, int score, int star, int success, bool surrender,
                              Match3Logic& ended) {
  const auto& mode = ended.gameMode();
  const auto& config = ended.config();
  const auto& info = ended.info();
  const auto& board = ended.gdata();
  const auto& statistic = ended.movesStatistic();
  const auto& user = Framework::user();
  const auto targetPercent = Text::fixed(mode.targetPercent(), 2);
  const Value report = Value::map({
      {"level", level},
      {"version", CommonVariables::Levels()[std::to_string(level)]["version"].toText()},
      {"seed", static_cast<std::int32_t>(config.randomSeed)},
      {"use_seeds", int{info.useSeeds}},
      {"win", success},
      {"surrender", surrender},
      {"score", score},
      {"stars", star},
      {"moves", mode.steps()},
      {"so_close", int{mode.isSoClose()}},
      {"target_value", mode.targetValue()},
      {"so_close_target_value", config.soCloseTargetValue},
      {"target_percent", targetPercent},
      {"so_close_target_percent", Text::fixed(config.soCloseTargetPercent, 2)},
      {"percents", targetPercent},
      {"boosters", user.PowerUpsCount()},
      {"used_boosters", board.getUsedBoostersCount()},
      {"buyed_moves", board.getBuyedMovesCount()},
      {"cascade", mode.steps() > 0 ? std::trunc(board.cascade / mode.steps()) : 0},
      {"shuffle", board.shuffle},
      {"shuffle_error", board.shuffleError},
      {"use_player_help", int{info.usePlayerHelp}},
      {"is_loser", int{board.isLoser}},
      {"a_events", toText(statistic.activated())},
      {"p_events", toText(statistic.possible())},
      {"moves_log", Json::write(ended.movesLog().levelLog())},
      {"coins", user.Money()},
      {"lives", user.Life()},
  });
  return StringUtils::B64Encode(Json::write(report), true);
}

}  // namespace ravelo
