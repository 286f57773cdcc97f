#pragma once

#include <array>
#include <span>
#include <vector>

#include "match3/board/ActiveFieldModel.h"
#include "match3/board/CellModel.h"
#include "match3/board/CellSet.h"
#include "match3/board/WindowMask.h"
#include "match3/objects/ModelFactory.h"

namespace ravelo {

class ActionStep;
class GameCommunicator;

// The board of a level: its cells, the active window, and every change to what lies on them.
//
// All edits go through here, because the board keeps sets of cells for the rules to walk: where a drop can
// fall to, what moves, which colour lies where, which drops are more than plain. A cell's address never
// changes. Every walk goes row by row from the top, each row from the left.
class FieldModel {
 public:
  FieldModel(int sizeX, int sizeY, ModelFactory& models, GameCommunicator& communicator);

  const int fieldSizeX, fieldSizeY;
  ActiveFieldModel activeBoardArea;

  // Building it, in this order: close cells, set up pipes, direct, connect, spawn points, blockers, mist,
  // connect again, drops. See BoardBuilder.
  void close(CellModel& cell);
  void setupPortal(CellModel& cell, const Portal& portal);
  void directTo(CellModel& cell, Direction direction);
  void setSpawnPoint(CellModel& cell, SpawnPoint& point);
  void setFlooded(CellModel& cell, bool flooded);  // turns gravity; feeders follow with connectCells
  void connectCells();                             // finds anew which cells feed which

  // Looking things up. None off the board.
  CellModel* getCell(int x, int y) {
    return isOnBoard(x, y) ? &_cells[static_cast<std::size_t>(y * fieldSizeX + x)] : nullptr;
  }
  const CellModel* getCell(int x, int y) const { return const_cast<FieldModel*>(this)->getCell(x, y); }
  CellModel* getCell(FieldCoord coord) { return getCell(coord.x, coord.y); }
  const CellModel* getCell(FieldCoord coord) const { return getCell(coord.x, coord.y); }
  ItemModel* getItem(int x, int y) const;
  BaseModel* getOnTop(int x, int y) const;
  bool hasDustAtCoord(FieldCoord coord) const;
  bool isOnBoard(int x, int y) const { return x >= 0 && x < fieldSizeX && y >= 0 && y < fieldSizeY; }
  CellModel& cellAt(int index) { return _cells[static_cast<std::size_t>(index)]; }
  const CellModel& cellAt(int index) const { return _cells[static_cast<std::size_t>(index)]; }
  std::span<CellModel> cells() { return _cells; }
  std::span<const CellModel> cells() const { return _cells; }

  // Walks over the window. The window may move meanwhile: the walk keeps to the old one.
  template <class Function>
  void forEachActiveCell(Function function) {
    const FieldCoord from = activeBoardArea.topLeft, to = activeBoardArea.bottomRight;
    for (int y = from.y; y <= to.y; ++y)
      for (int x = from.x; x <= to.x; ++x)
        function(*getCell(x, y));
  }
  template <class Condition>
  bool someActiveCell(Condition condition) {
    const FieldCoord from = activeBoardArea.topLeft, to = activeBoardArea.bottomRight;
    for (int y = from.y; y <= to.y; ++y)
      for (int x = from.x; x <= to.x; ++x)
        if (condition(*getCell(x, y))) return true;
    return false;
  }

  // What the window holds. A type is the drop's own: a timed bomb is no bomb.
  std::vector<ItemModel*> getActiveItems(ObjectType type);
  // A blocker over several cells of the window is listed once for each.
  std::vector<BlockerModel*> getActiveBlockersOfType(ObjectType type);
  int numberOfActiveColoredDrops();  // on top of their cells
  bool hasActivated();               // a special that can be set off now
  // The most frequent colour; ties go to the later one. Never none: without any drop it is black, or blue
  // when black is excluded.
  ItemColor getDominantColor(ItemColor exclude = ItemColor::NONE);
  // The ring of window cells whose distance, cut to a whole number, is the radius.
  std::vector<FieldCoord> getCellsCoordByRadius(int centerX, int centerY, int radius) const;
  // Neighbours with a drop on top of each.
  bool canSwap(FieldCoord from, FieldCoord to) const;

  // The sets that the fast walks stand on.
  const CellSet& vacant() const { return _vacant; }            // open, without drop, block or lock
  const CellSet& moving() const { return _moving; }            // cells in move
  const CellSet& movingDrops() const { return _movingDrops; }  // cells whose drop is in move
  const CellSet& specials() const { return _specials; }        // cells whose drop is more than a plain one
  // Where the window holds drops that can be matched now, by the number of their colour.
  std::array<WindowMask, COLOR_ID_COUNT> colorMasks() const;
  WindowMask windowMask(const CellSet& set) const;
  FieldCoord fromWindow(int bit) const {
    return {activeBoardArea.topLeft.x + bit % WINDOW_SIZE, activeBoardArea.topLeft.y + bit / WINDOW_SIZE};
  }

  // Changes. Those in this group mark nothing as moving and tell nobody.
  void setItemToCell(CellModel& cell, ItemModel& item);
  void clearItem(CellModel& cell);
  void swap(CellModel& first, CellModel& second);  // both hold a drop
  // Puts a new drop of the type (NONE: the same) and colour (NONE: the same) in the target's place; with a
  // delay a timed one.
  ItemModel& transformDrop(const ItemModel& target, ObjectType toType, ItemColor toColor = ItemColor::NONE,
                           int delay = 0);
  void setBlockerToCell(int x, int y, BlockerModel& blocker);  // on every cell that it covers
  void setStage(BlockerModel& blocker, int lives);             // the lives and the type that goes with them

  // Changes of a running step: they mark what moves.
  void spawnDrop(CellModel& cell, ItemModel& item);
  void moveDrop(CellModel& from, CellModel& to);
  void removeDrop(CellModel& cell);
  void removeBlocker(BlockerModel& blocker);
  // Takes an object off all its cells and tells the listeners.
  void removeFromCell(BaseModel& model, ActionStep& step);
  // Starts a step: nothing moves any more. Calls with each drop that was moving.
  template <class Function>
  void resetMove(Function landed) {
    _moving.forEach([&](int index) {
      CellModel& cell = cellAt(index);
      cell.inMove = false;
      if (!cell.item || !cell.item->inMove) return;
      cell.item->inMove = false;
      landed(*cell.item);
    });
    _moving.clear();
    _movingDrops.clear();
  }

  // Hits. They lower the lives; an object without lives turns into its next type or leaves the board. What
  // a drop sets off when it is destroyed is the damage chain's.
  void takeDamage(BaseModel& model, ActionStep& step);
  void takeDoubleDamage(BaseModel& model, ActionStep& step);

 private:
  void turn(CellModel& cell);  // after a change of direction
  void markMoving(CellModel& cell);
  void refresh(CellModel& cell);  // after a change of what lies there
  void insertBlocker(CellModel& cell, BlockerModel& blocker);
  void destroy(BaseModel& model, ActionStep& step);
  template <class Function>
  void forEachCovered(const BaseModel& model, Function function);

  ModelFactory& _models;
  GameCommunicator& _communicator;
  std::vector<CellModel> _cells;
  CellSet _vacant, _moving, _movingDrops, _specials;
  std::array<CellSet, COLOR_ID_COUNT> _colors;  // by colour; the one of NONE stays empty
};

// Whether a splash hits this object. A locker answers as the object below it would.
bool isSplashTaker(const BaseModel& model, const CellModel& cell);

}  // namespace ravelo
