/*
 * Checks outside moves against the board as it stands and then hands them to Match3Logic. play()
 * chooses the path by the entry's action: bought moves come first, because they need a lost level,
 * which the check for a finished game would turn away; then boosters; whatever else is left is
 * read as a swap. The checks come before the first change to the level, so a refusal leaves it as
 * it was.
 */
#include "match3/log/MovesReplay.h"

#include <vector>

#include "base/Value.h"
#include "match3/board/FieldModel.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo::MovesReplay {

namespace {

FieldCoord coordOf(const Value& pair) {
  return {pair[0].toInt(), pair[1].toInt()};
}

bool canSwap(const FieldModel& field, FieldCoord from, FieldCoord to) {
  const auto isMovable = [&field](FieldCoord coord) {
    // The area is checked first, so getCell is not asked for a coordinate outside it.
    return field.activeBoardArea.isCoordinateActive(coord.x, coord.y) &&
           field.getCell(coord)->isEnabledForMoveFrom();
  };
  return isMovable(from) && isMovable(to) && field.canSwap(from, to);
}

bool useBooster(Match3Logic& level, const Value& entry) {
  const FieldCoord from = coordOf(entry["from"]), to = coordOf(entry["to"]);
  const BoosterType type = boosterTypeByName(entry["type"].text());
  // The one booster here that needs two cells; for the others the coordinate read from "from" goes
  // unused.
  if (type == BoosterType::SWAP) {
    if (!entry["from"].isList() || !canSwap(level.field(), from, to))
      return false;  // old logs lack the first
    level.swapForFree(from, to);
    return true;
  }
  if (type == BoosterType::NONE || !level.field().isOnBoard(to.x, to.y)) return false;
  level.useBooster(to.x, to.y, type);
  return true;
}

bool goOnWithBoughtMoves(Match3Logic& level, const Value& entry) {
  // The entry holds the moves left after the purchase, not the number bought: with 5 in the entry
  // and 2 left on the level, 3 are added.
  const int added = entry["moves"].toInt() - level.gameMode().movesLeft();
  if (level.endGame().typeEndGame() != EndGameType::END_GAME_LOSE_MOVE || added <= 0) return false;
  std::vector<SpecElementVO> specials;
  for (const Value& special : entry["specials"].items()) {
    const ObjectType type = objectTypeByName(special["type"].text());
    if (type == ObjectType::STRIPE || traits(type).isDrop)
      specials.push_back({type, special["count"].toInt()});
  }
  level.gameMode().addMoves(added);
  level.endGame().resetLostStatus(specials);
  level.continueGame();
  return true;
}

}  // namespace

bool swap(Match3Logic& level, FieldCoord from, FieldCoord to) {
  const FieldModel& field = level.field();
  if (!canSwap(field, from, to)) return false;
  level.makeSwap(*field.getCell(from)->item, *field.getCell(to)->item);
  return true;
}

bool play(Match3Logic& level, const Value& entry) {
  const std::string_view action = entry["action"].text();
  if (action == "buy_moves") return goOnWithBoughtMoves(level, entry);
  if (level.endGame().isGameFinished()) return false;
  if (action == "booster") return useBooster(level, entry);
  return swap(level, coordOf(entry["from"]), coordOf(entry["to"]));
}

}  // namespace ravelo::MovesReplay
