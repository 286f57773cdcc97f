#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "board/view/BlockerView.h"
#include "board/view/FadingLayer.h"
#include "board/view/ItemView.h"

namespace ravelo {

class Event;
class FieldModel;
class Match3Logic;

// The drops and blockers of a board, each in the layer of its depth. Here actions, tools and boosters find,
// place, move and replace them.
//
// A press is told on the level's bus as DROP_CLICK or BLOCKER_CLICK, with its cell.
class FieldView : public Container {
 public:
  static constexpr int HIDDEN_LAYER = 9;           // what lies under ice
  static constexpr int GLOW_LAYER = 24;            // lights beneath the drops
  static constexpr int MIDDLE_EFFECTS_LAYER = 25;  // right under the drops
  static constexpr int SELECTION_LAYER = 200;

  FieldView(GameViewConfig& views, const Match3Logic& level);
  void create();  // what lies on the board, when the level begins or after clear()
  void clear();

  // Made when first asked for. The higher lies on top.
  Container& getLayerByZOrder(int z);
  // The part of the board that is in play, and what is seen of it and round it.
  void setWindow(const Rectangle& window, const BoardSight& sight);

  // Looking them up. None where there is none, and off the board.
  std::shared_ptr<ItemView> getItemFromCell(int x, int y) const;
  std::shared_ptr<BaseView> getByData(const FieldObjectData& data) const;  // as a record remembers it
  bool hasBlockerAt(int x, int y, ObjectType type) const;

  // New ones are placed at the cell that they name. A drop takes the place of the one before.
  std::shared_ptr<ItemView> makeItem(const FieldObjectData& data);
  std::shared_ptr<BlockerView> makeBlocker(const FieldObjectData& data);
  void setDropToField(const std::shared_ptr<ItemView>& view);
  void setBlockerToField(const std::shared_ptr<BlockerView>& view);

  void removeDropFromCell(int x, int y);
  // Files it under another cell, and leaves it to the caller to move it there.
  void moveDropToCell(int x, int y, const std::shared_ptr<ItemView>& view);

  // Makes something else of it, which is busy for a time. A drop is replaced by a new one.
  void transform(const std::shared_ptr<BaseView>& view, ObjectType type, ItemColor color, double seconds);
  std::shared_ptr<ItemView> transformItem(const std::shared_ptr<ItemView>& view, ObjectType type,
                                          ItemColor color, double seconds = 0);

  // A drop whose picture is lost stays out of sight while the others move, and comes back when the board
  // rests.
  static void tellMissing(FieldCoord cell);
  void restoreMissing();

  // The drops round a blast give way for a moment.
  void pushAside(FieldCoord middle, int radius);
  // The level is won: they hop for joy, in a wave over the board.
  void cheer();

  ItemColor getRandomColor() const;  // any of the level's; only for show

  // Every cell that is seen can be pressed, whatever its pictures look like.
  Node* hitTest(Point point) override;

 private:
  struct Cell {
    std::weak_ptr<ItemView> item;
    std::vector<std::weak_ptr<BlockerView>> blockers;  // those whose top left cell this is
  };

  Cell& cellOf(const BaseView& view);
  const Cell* cellAt(int x, int y) const;
  void put(const std::shared_ptr<BaseView>& view);
  BoardSight sightOf(int layer) const;
  void onTouch(const Event& event);
  void onExtraAssets();

  GameViewConfig& _views;
  const Match3Logic& _level;
  const FieldModel& _model;
  std::map<int, std::shared_ptr<FadingLayer>> _layers;  // by depth
  Rectangle _window;
  BoardSight _sight;
  std::vector<Cell> _cells;  // in row order
};

}  // namespace ravelo
