#pragma once
#include <map>
#include <vector>

#include "board/view/BaseView.h"

namespace ravelo {

class FieldModel;

class FieldView : public Container {
 public:
  FieldView(GameViewConfig& views, const FieldModel& model);
  void create();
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
  void setCameraTo(int, int) {}

  std::shared_ptr<ItemView> makeItem(const FieldObjectData& data);
  std::shared_ptr<BlockerView> makeBlocker(const FieldObjectData& data);

 private:
  bool isOnBoard(int x, int y) const;
  GameViewConfig& _views;
  const FieldModel& _model;
  std::map<int, std::shared_ptr<Container>> _layers;
  std::vector<std::weak_ptr<ItemView>> _items;
  std::vector<std::vector<std::weak_ptr<BlockerView>>> _blockers;
};

}  // namespace ravelo
