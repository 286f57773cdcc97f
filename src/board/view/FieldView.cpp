#include "board/view/FieldView.h"

#include <cmath>

#include "base/MathUtils.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/ColorsView.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/Touch.h"
#include "platform/text/TextField.h"
#include "ui/text/FontManager.h"

namespace ravelo {

FieldView::FieldView(GameViewConfig& views, const FieldModel& model, Match3EventDispatcher& events)
    : _views(views),
      _model(model),
      _events(events),
      _items(model.cells().size()),
      _blockers(model.cells().size()) {
  getLayerByZOrder(MIDDLE_EFFECTS_LAYER).setTouchable(false);
  getLayerByZOrder(SELECTION_LAYER).setTouchable(false);
  addEventListener(NodeEvent::TOUCH, listener(&FieldView::onTouch));
}
const CellModel* FieldView::cellUnder(Point place) const {
  return _model.getCell(static_cast<int>(std::floor(place.x / CELL_SIZE)),
                        static_cast<int>(std::floor(place.y / CELL_SIZE)));
}
Node* FieldView::hitTest(Point point) {
  const CellModel* cell = isVisible() && isTouchable() ? cellUnder(point) : nullptr;
  return cell && !cell->closed ? this : nullptr;
}
void FieldView::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*this, TouchPhase::BEGAN);
  const CellModel* cell = touch ? cellUnder(touch->positionIn(*this)) : nullptr;
  if (!cell || cell->stackSize() == 0) return;
  _events.dispatchEventWith(
      cell->isItemOnTop() ? Match3EventType::DROP_CLICK : Match3EventType::BLOCKER_CLICK,
      Value::map({{"x", cell->x}, {"y", cell->y}}));
}
bool FieldView::isOnBoard(int x, int y) const {
  return _model.isOnBoard(x, y);
}
Container& FieldView::getLayerByZOrder(int z) {
  auto& layer = _layers[z];
  if (!layer) {
    layer = std::make_shared<Container>();
    addChildAt(layer, static_cast<int>(std::distance(_layers.begin(), _layers.find(z))));
  }
  return *layer;
}
std::shared_ptr<ItemView> FieldView::makeItem(const FieldObjectData& data) {
  return std::make_shared<ItemView>(_views, data);
}
std::shared_ptr<BlockerView> FieldView::makeBlocker(const FieldObjectData& data) {
  return std::make_shared<BlockerView>(_views, data);
}
void FieldView::create() {
  for (const CellModel& cell : _model.cells()) {
    if (cell.item) setDropToField(makeItem(cell.item->getFieldObjectData()));
    for (auto it = cell.blockers.rbegin(); it != cell.blockers.rend(); ++it)
      if ((*it)->x == cell.x && (*it)->y == cell.y)
        setBlockerToField(makeBlocker((*it)->getFieldObjectData()));
  }
}
std::shared_ptr<ItemView> FieldView::getItemFromCell(int x, int y) const {
  if (!isOnBoard(x, y)) return nullptr;
  auto view = _items[std::size_t(y * _model.fieldSizeX + x)].lock();
  return view && view->isDisposed() ? nullptr : view;
}
std::shared_ptr<BaseView> FieldView::getByData(const FieldObjectData& data) const {
  const auto drop = getItemFromCell(data.x, data.y);
  if (drop && drop->isEqualWithData(data)) return drop;
  if (!isOnBoard(data.x, data.y)) return nullptr;
  for (const auto& weak : _blockers[std::size_t(data.y * _model.fieldSizeX + data.x)])
    if (const auto blocker = weak.lock(); blocker && !blocker->isDisposed() && blocker->isEqualWithData(data))
      return blocker;
  return nullptr;
}
bool FieldView::hasBlockerAt(int x, int y, ObjectType type) const {
  for (const auto& weak : _blockers[std::size_t(y * _model.fieldSizeX + x)])
    if (const auto blocker = weak.lock(); blocker && !blocker->isDisposed() && blocker->type() == type)
      return true;
  return false;
}
void FieldView::setDropToField(const std::shared_ptr<ItemView>& view) {
  auto& slot = _items[std::size_t(view->posY() * _model.fieldSizeX + view->posX())];
  if (const auto old = slot.lock(); old && old != view) old->removeFromParent(true);
  view->setPosition(view->posX() * 64, view->posY() * 64);
  getLayerByZOrder(30).addChild(view);
  slot = view;  // only now: leaving another layer, it empties its cell
  if (!view->currentImage()) view->redraw();
  ItemView* raw = view.get();
  view->addEventListener(NodeEvent::REMOVED, listener([this, raw](const Event&) {
                           auto& own = _items[std::size_t(raw->posY() * _model.fieldSizeX + raw->posX())];
                           if (own.lock().get() == raw) own.reset();
                         }));
}
void FieldView::setBlockerToField(const std::shared_ptr<BlockerView>& view) {
  _blockers[std::size_t(view->posY() * _model.fieldSizeX + view->posX())].push_back(view);
  view->setPosition(view->posX() * 64, view->posY() * 64);
  getLayerByZOrder(view->traits().zLayer).addChild(view);
  if (!view->currentImage()) view->redraw();
}
void FieldView::removeDropFromCell(int x, int y) {
  if (const auto view = getItemFromCell(x, y)) view->removeFromParent(true);
  _items[std::size_t(y * _model.fieldSizeX + x)].reset();
}
void FieldView::moveDropToCell(int x, int y, const std::shared_ptr<ItemView>& view) {
  for (auto& slot : _items)
    if (slot.lock() == view) slot.reset();
  _items[std::size_t(y * _model.fieldSizeX + x)] = view;
  if (view) view->setCell(x, y);
}
std::shared_ptr<ItemView> FieldView::transformItem(const std::shared_ptr<ItemView>& view, ObjectType type,
                                                   ItemColor color, double seconds) {
  const auto made = makeItem({std::int16_t(view->posX()), std::int16_t(view->posY()), type, color});
  setDropToField(made);
  if (seconds > 0) made->busyFor(seconds);
  return made;
}
void FieldView::transform(const std::shared_ptr<BaseView>& view, ObjectType type, ItemColor color,
                          double seconds) {
  if (const auto drop = std::dynamic_pointer_cast<ItemView>(view))
    transformItem(drop, type, color, seconds);
  else
    static_cast<BlockerView&>(*view).transform(type, seconds);
}
ItemColor FieldView::getRandomColor() const {
  return colorFromId(1 + static_cast<int>(6 * MathUtils::random()));
}

}  // namespace ravelo
