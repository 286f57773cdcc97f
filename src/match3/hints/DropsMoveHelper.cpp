#include "match3/hints/DropsMoveHelper.h"

#include <algorithm>

#include "match3/board/FieldModel.h"
#include "match3/matching/ComboMaker.h"
#include "match3/mixes/MixMaker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {
constexpr int SPECIAL_ITEM = 200;  // for each special drop that a match would use
}

bool DropsMoveHelper::hasPossibleComboOrMix() const {
  return ComboMaker::hasPossibleCombo(_level.field()) || MixMaker::hasMix(_level.field());
}

std::vector<DropsBaseData> DropsMoveHelper::getAllPossibleMove() const {
  std::vector<DropsBaseData> moves = MixMaker::getAllMixes(_level.field());
  const std::vector<DropsBaseData> matches = ComboMaker::getAllPossibleCombo(_level.field());
  moves.insert(moves.end(), matches.begin(), matches.end());
  return moves;
}

std::optional<DropsBaseData> DropsMoveHelper::getBestPossibleMove() const {
  std::vector<DropsBaseData> moves = getAllPossibleMove();
  if (moves.empty()) return std::nullopt;
  for (DropsBaseData& move : moves) {
    if (move.mix != MixType::NONE) continue;
    for (const int cell : move.items)
      if (_level.field().cellAt(cell).item->traits().activated) move.weight += SPECIAL_ITEM;
    move.weight += _level.gameMode().weighMove(move);
  }
  return *std::max_element(
      moves.begin(), moves.end(),
      [](const DropsBaseData& one, const DropsBaseData& other) { return one.weight < other.weight; });
}

void DropsMoveHelper::getLegalSwaps(std::vector<DropsBaseData>& swaps) const {
  swaps.clear();
  const FieldModel& field = _level.field();
  const ComboMaker::SwapMasks matches = ComboMaker::findSwaps(field);
  const WindowMask specials = field.windowMask(field.specials());

  const auto add = [&](FieldCoord from, FieldCoord to, bool matching) {
    if (!field.activeBoardArea.isCoordinateActive(to.x, to.y) || !field.canSwap(from, to)) return;
    const MixType mix =
        MixMaker::getMix(field.getItem(from.x, from.y)->type, field.getItem(to.x, to.y)->type);
    if (!matching && mix == MixType::NONE) return;
    DropsBaseData& swap = swaps.emplace_back();
    swap.moveFrom = from;
    swap.moveTo = to;
    swap.mix = mix;
  };
  // Every mix has a special drop: only their neighbours need a look.
  const WindowMask right = matches.right | specials | specials >> 1;
  const WindowMask down = matches.down | specials | specials >> WINDOW_SIZE;
  forEachBit(right | down, [&](int bit) {
    const FieldCoord from = field.fromWindow(bit);
    if (hasBit(right, bit)) add(from, {from.x + 1, from.y}, hasBit(matches.right, bit));
    if (hasBit(down, bit)) add(from, {from.x, from.y + 1}, hasBit(matches.down, bit));
  });
}

}  // namespace ravelo
