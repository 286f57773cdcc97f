#pragma once
#include <map>
#include <vector>

#include "board/view/BaseView.h"

namespace ravelo {

class CellModel;
class Event;
class FieldModel;
class Match3EventDispatcher;

// The drops and blockers of a board, each in the layer of its depth. Here actions find, place, move and
// replace them. A press is told on the level's bus as DROP_CLICK or BLOCKER_CLICK, with its cell's x and y.
class FieldView : public Container {
 public:
  static constexpr int MIDDLE_EFFECTS_LAYER = 25;  // right under the drops
  static constexpr int SELECTION_LAYER = 200;

  FieldView(GameViewConfig& views, const FieldModel& model, Match3EventDispatcher& events);
  void create();
  // Every cell of the board can be pressed, whatever its pictures look like.
  Node* hitTest(Point point) override;

  Container& getLayerByZOrder(int z);
  std::shared_ptr<ItemView> getItemFromCell(int x, int y) const;
  std::shared_ptr<BaseView> getByData(const FieldObjectData& data) const;
  bool hasBlockerAt(int x, int y, ObjectType type) const;
  void setDropToField(const std::shared_ptr<ItemView>& view);
  void setBlockerToField(const std::shared_ptr<BlockerView>& view);
  void removeDropFromCell(int x, int y);
  void moveDropToCell(int x, int y, const std::shared_ptr<ItemView>& view);
  std::shared_ptr<ItemView> transformItem(const std::shared_ptr<ItemView>& view, ObjectType type,
                                          ItemColor color, double seconds = 0);
  void transform(const std::shared_ptr<BaseView>& view, ObjectType type, ItemColor color, double seconds);
  ItemColor getRandomColor() const;

  std::shared_ptr<ItemView> makeItem(const FieldObjectData& data);
  std::shared_ptr<BlockerView> makeBlocker(const FieldObjectData& data);

 private:
  bool isOnBoard(int x, int y) const;
  const CellModel* cellUnder(Point place) const;
  void onTouch(const Event& event);

  GameViewConfig& _views;
  const FieldModel& _model;
  Match3EventDispatcher& _events;
  std::map<int, std::shared_ptr<Container>> _layers;
  std::vector<std::weak_ptr<ItemView>> _items;
  std::vector<std::vector<std::weak_ptr<BlockerView>>> _blockers;
};

}  // namespace ravelo
