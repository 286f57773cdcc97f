/*
 * Tallies moves under the name of their shape, or of their mix where config is null; the map keeps
 * views, so those names must outlive the counts.
 */
#include "match3/log/MovesStatistic.h"

#include "match3/mixes/MixMaker.h"

namespace ravelo {

namespace {
std::string_view nameOfMove(const DropsBaseData& move) {
  return move.config ? move.config->name : nameOf(move.mix);
}
}  // namespace

void MovesStatistic::pushPossible(std::span<const DropsBaseData> moves) {
  for (const DropsBaseData& move : moves)
    ++_possible[nameOfMove(move)];
}

void MovesStatistic::pushActivated(const DropsBaseData& move) {
  ++_activated[nameOfMove(move)];
}

}  // namespace ravelo
