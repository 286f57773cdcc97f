/*
 * Looks for matches with bit masks, one for each colour of the active window, and turns places
 * into board cells only where a template fits. Standing matches and possible moves take the same
 * path: FieldModel gives the masks, ComboTemplate::fits gives the places, and a builder walks the
 * grid's cells from there. The two has-functions need just a yes or no and do without templates.
 * Nothing here changes the board or keeps state between calls.
 */
#include "match3/matching/ComboMaker.h"

#include <algorithm>

#include "match3/board/FieldModel.h"
#include "match3/matching/ComboTemplates.h"

namespace ravelo {

namespace {

using ColorMasks = std::array<WindowMask, COLOR_ID_COUNT>;

// The window may be smaller than the field, so a bit is not a cell index. On a field 9 wide, a bit
// that stands for x 4, y 2 gives 2 * 9 + 4 = 22.
int cellInWindow(const FieldModel& field, int bit) {
  const FieldCoord coord = field.fromWindow(bit);
  return coord.y * field.fieldSizeX + coord.x;
}

// The drop of a match that turns into its special. A bomb keeps its place as long as there is another.
ItemModel* getComboTrigger(const FieldModel& field, const DropsComboData& match,
                           const TriggerDrops& triggers) {
  if (match.config->generate == ObjectType::NONE) return nullptr;
  const auto dropAt = [&field](int cell) { return field.cellAt(cell).item; };
  // After a swap the first cell of the match that holds a swapped drop wins, and the centre is not
  // tried. Both drops must be given, though the test asks for the master alone, since the slave is
  // read too.
  if (triggers) {
    for (const int cell : match.cells)
      for (ItemModel* swapped : {triggers.master, triggers.slave}) {
        if (swapped->type == ObjectType::BOMB) break;  // a moved bomb speaks for its partner too
        if (dropAt(cell) == swapped) return swapped;
      }
  } else if (match.center >= 0 && dropAt(match.center)->type != ObjectType::BOMB) {
    return dropAt(match.center);
  }
  // The fallbacks go from a plain drop to a special that is no bomb, and a match of bombs alone
  // gives up its last one.
  for (const int cell : match.cells)
    if (dropAt(cell)->traits().simple) return dropAt(cell);
  for (const int cell : match.cells)
    if (dropAt(cell)->type != ObjectType::BOMB) return dropAt(cell);
  return dropAt(match.cells[match.cells.size() - 1]);
}

DropsComboData makeCombo(const FieldModel& field, const ComboShape& shape, const ComboTemplate& grid,
                         int place, const TriggerDrops& triggers) {
  DropsComboData match;
  match.config = &shape.config;
  // A grid without a centre, such as 111, leaves center at -1.
  for (const ComboTemplate::Cell& cell : grid) {
    const int index = cellInWindow(field, place + cell.offset);
    match.cells.add(index);
    if (cell.code == ComboTemplate::CENTER) match.center = index;
  }
  // A line of three gives 20 * 3 = 60 points, a line of five 40 * 5 = 200.
  match.score = shape.config.score * static_cast<int>(match.cells.size());
  // Comes last because it reads the config, cells and centre set above.
  match.trigger = getComboTrigger(field, match, triggers);
  return match;
}

// Adds the move unless the board refuses it. Some templates have two drops that could move: the first that
// may moves, and the other one completes the shape.
void addPossibleCombo(const FieldModel& field, const ComboShape& shape, const ComboTemplate& grid, int place,
                      std::vector<DropsBaseData>& moves) {
  DropsBaseData move;
  move.config = &shape.config;
  move.weight = shape.config.weight;
  for (const ComboTemplate::Cell& cell : grid)
    if (cell.code == ComboTemplate::SWAP_TO) move.moveTo = field.fromWindow(place + cell.offset);
  // moveTo must be known by now, since each candidate is tested against it.
  const auto mover = std::find_if(grid.begin(), grid.end(), [&](const ComboTemplate::Cell& cell) {
    return cell.code == ComboTemplate::SWAP_FROM &&
           field.canSwap(field.fromWindow(place + cell.offset), move.moveTo);
  });
  if (mover == grid.end()) return;
  move.moveFrom = field.fromWindow(place + mover->offset);

  // The two lists differ in one drop. For 7811 lying at columns 0 to 3, cells gets columns 1, 2
  // and 3, where the match will stand, and items gets 0, 2 and 3, where its drops are now. A
  // second drop that could have moved goes into neither.
  for (const ComboTemplate::Cell& cell : grid) {
    const int index = cellInWindow(field, place + cell.offset);
    if (cell.code == ComboTemplate::FILLED || cell.code == ComboTemplate::SWAP_TO) move.cells.add(index);
    if (cell.code == ComboTemplate::FILLED || &cell == mover) move.items.add(index);
  }
  moves.push_back(move);
}

}  // namespace

void ComboMaker::searchCombinations(const FieldModel& field, const TriggerDrops& triggers,
                                    std::vector<DropsComboData>& found) {
  found.clear();
  const ColorMasks colors = field.colorMasks();
  std::array<unsigned, COLOR_ID_COUNT> simple{};
  unsigned any = 0;
  // Finds out cheaply which simple matches each colour has, so that a board at rest is done before
  // a template is tried.
  for (std::size_t id = 1; id < colors.size(); ++id)
    any |= simple[id] = simpleCombosIn(colors[id]);
  if (!any) return;

  for (const ComboShape& shape : COMBO_SHAPES)
    for (const ComboTemplate& grid : shape.standing) {
      const unsigned needed = grid.simpleCombos();
      // Drops a template when some simple match that it needs is missing in all colours. The test
      // is coarse: if one colour has just a line across and another just an upright one, a T
      // passes here, but neither colour passes the test below.
      if (needed & ~any) continue;
      WindowMask places = 0;
      for (std::size_t id = 1; id < colors.size(); ++id)
        if (!(needed & ~simple[id])) places |= grid.fits(colors[id]);
      // Places of all colours are merged before the walk, so matches of one template come by place
      // and not by colour.
      forEachBit(places, [&](int place) { found.push_back(makeCombo(field, shape, grid, place, triggers)); });
    }
}

bool ComboMaker::hasSimpleCombo(const FieldModel& field) {
  const ColorMasks colors = field.colorMasks();
  return std::any_of(colors.begin(), colors.end(), simpleCombosIn);
}

std::vector<DropsBaseData> ComboMaker::getAllPossibleCombo(const FieldModel& field) {
  std::vector<DropsBaseData> moves;
  const ColorMasks colors = field.colorMasks();
  for (const ComboShape& shape : COMBO_SHAPES)
    for (const ComboTemplate& grid : shape.possible) {
      WindowMask places = 0;
      // No filter by simple matches here: a grid one swap away from its shape need not hold one
      // yet.
      for (const WindowMask color : colors)
        places |= grid.fits(color);
      forEachBit(places, [&](int place) { addPossibleCombo(field, shape, grid, place, moves); });
    }
  return moves;
}

// findSwaps looks at colours alone, so each pair still has to pass canSwap; the first one that
// does ends the search.
bool ComboMaker::hasPossibleCombo(const FieldModel& field) {
  const SwapMasks swaps = findSwaps(field);
  const auto canSwapAny = [&field](WindowMask pairs, int dx, int dy) {
    // Clears the lowest bit after each try: 1100 becomes 1000, then 0.
    for (; pairs; pairs &= pairs - 1) {
      const FieldCoord from = field.fromWindow(lowestBit(pairs));
      if (field.canSwap(from, {from.x + dx, from.y + dy})) return true;
    }
    return false;
  };
  return canSwapAny(swaps.right, 1, 0) || canSwapAny(swaps.down, 0, 1);
}

// Works from the empty end of a match: for each cell it asks which neighbours have the colour, and
// whether one of them could move in and complete a line or square with the others.
ComboMaker::SwapMasks ComboMaker::findSwaps(const FieldModel& field) {
  SwapMasks swaps;
  for (const WindowMask color : field.colorMasks()) {
    if (!color) continue;
    // withLeft marks the cells whose left neighbour is in the mask, so each of these four says
    // where the colour lies next to a cell, whatever the cell itself holds.
    const WindowMask left = withLeft(color), right = withRight(color);
    const WindowMask above = withAbove(color), below = withBelow(color);
    // Where one more drop of the colour completes a line or a square.
    const WindowMask lineLeft = left & withLeft(left), lineRight = right & withRight(right);
    const WindowMask lineAbove = above & withAbove(above), lineBelow = below & withBelow(below);
    // Three corners of a square around the cell: its left neighbour, the one above, and the one
    // left of that.
    const WindowMask leftAbove = left & above & withLeft(above),
                     rightAbove = right & above & withRight(above);
    const WindowMask leftBelow = left & below & withLeft(below),
                     rightBelow = right & below & withRight(below);
    const WindowMask across = lineLeft | lineRight | (left & right);
    const WindowMask upright = lineAbove | lineBelow | (above & below);

    // That drop comes from a side on which the line or square has none.
    const WindowMask fromLeft = left & (lineRight | upright | rightAbove | rightBelow);
    const WindowMask fromRight = right & (lineLeft | upright | leftAbove | leftBelow);
    const WindowMask fromAbove = above & (lineBelow | across | leftBelow | rightBelow);
    const WindowMask fromBelow = below & (lineAbove | across | leftAbove | rightAbove);
    // With the colour in columns 2, 4 and 5, the drop in 2 can move to 3. fromLeft has its bit at
    // 3, the right cell of the pair, and the shift brings it to 2. fromRight already lies on the
    // left cell. The same holds below with whole rows.
    swaps.right |= fromRight | fromLeft >> 1;
    swaps.down |= fromBelow | fromAbove >> WINDOW_SIZE;
  }
  return swaps;
}

}  // namespace ravelo
