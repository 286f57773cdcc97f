#include "board/view/FieldView.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <exception>
#include <iterator>
#include <stdexcept>

#include "base/MathUtils.h"
#include "board/view/BoardSpace.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/spawn/WeightedColorGenerator.h"
#include "match3/turn/Match3Logic.h"
#include "platform/display/Touch.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

// What thin ice lets one guess.
ObjectType hiddenIn(const CellModel& cell) {
  for (const ObjectType family : {ObjectType::HIDDEN_TARGET, ObjectType::HIDDEN_FLY})
    if (cell.getBlockerByRootType(family)) return family;
  return ObjectType::NONE;
}

}  // namespace

FieldView::FieldView(GameViewConfig& views, const Match3Logic& level)
    : _views(views), _level(level), _model(level.field()), _cells(_model.cells().size()) {
  addEventListener(NodeEvent::TOUCH, listener(&FieldView::onTouch));
  Framework::addEventListener(FwEventType::EXTRA_ASSETS_LOADED, listener(&FieldView::onExtraAssets));
}

void FieldView::create() {
  for (const CellModel& cell : _model.cells()) {
    if (cell.item) setDropToField(makeItem(cell.item->getFieldObjectData()));
    for (auto blocker = cell.blockers.rbegin(); blocker != cell.blockers.rend(); ++blocker)
      if ((*blocker)->coord().isSameCell(cell.getCoordinate()))
        setBlockerToField(makeBlocker((*blocker)->getFieldObjectData()));
  }
}

void FieldView::clear() {
  for (const Cell& cell : _cells) {
    if (const auto drop = cell.item.lock()) drop->removeFromParent(true);
    for (const auto& entry : std::vector(cell.blockers))  // each leaves the list as it goes
      if (const auto blocker = entry.lock()) blocker->removeFromParent(true);
  }
}

Container& FieldView::getLayerByZOrder(int z) {
  const auto [place, isNew] = _layers.try_emplace(z);
  auto& layer = place->second;
  if (isNew) {
    layer = std::make_shared<FadingLayer>();
    layer->setSight(sightOf(z));
    addChildAt(layer, static_cast<int>(std::distance(_layers.begin(), place)));
  }
  return *layer;
}

void FieldView::setWindow(const Rectangle& window, const BoardSight& sight) {
  _window = window;
  _sight = sight;
  for (const auto& [z, layer] : _layers)
    layer->setSight(sightOf(z));
}

// Through ice that fades one would see what it hides.
BoardSight FieldView::sightOf(int layer) const {
  return layer == HIDDEN_LAYER ? BoardSight{_window, _window} : _sight;
}

// Looking them up.

FieldView::Cell& FieldView::cellOf(const BaseView& view) {
  return _cells[static_cast<std::size_t>(_model.getCell(view.posX(), view.posY())->index)];
}

const FieldView::Cell* FieldView::cellAt(int x, int y) const {
  const CellModel* cell = _model.getCell(x, y);
  return cell ? &_cells[static_cast<std::size_t>(cell->index)] : nullptr;
}

std::shared_ptr<ItemView> FieldView::getItemFromCell(int x, int y) const {
  const Cell* cell = cellAt(x, y);
  return cell ? cell->item.lock() : nullptr;
}

std::shared_ptr<BaseView> FieldView::getByData(const FieldObjectData& data) const {
  const Cell* cell = cellAt(data.x, data.y);
  if (!cell) return nullptr;
  if (const auto drop = cell->item.lock(); drop && drop->isEqualWithData(data)) return drop;
  for (const auto& entry : cell->blockers)
    if (const auto blocker = entry.lock(); blocker && blocker->isEqualWithData(data)) return blocker;
  return nullptr;
}

bool FieldView::hasBlockerAt(int x, int y, ObjectType type) const {
  if (const Cell* cell = cellAt(x, y))
    for (const auto& entry : cell->blockers)
      if (const auto blocker = entry.lock(); blocker && blocker->type() == type) return true;
  return false;
}

// Placing them. Whoever leaves its layer, for whatever reason, leaves its cell too.

std::shared_ptr<ItemView> FieldView::makeItem(const FieldObjectData& data) {
  auto view = std::make_shared<ItemView>(_views, data);
  view->redraw();
  view->addEventListener(NodeEvent::REMOVED, listener([this, &left = *view](const Event&) {
                           auto& item = cellOf(left).item;
                           if (item.lock().get() == &left) item.reset();
                         }));
  return view;
}

std::shared_ptr<BlockerView> FieldView::makeBlocker(const FieldObjectData& data) {
  auto view = std::make_shared<BlockerView>(_views, data, hiddenIn(*_model.getCell(data.x, data.y)));
  view->redraw();
  view->addEventListener(NodeEvent::REMOVED, listener([this, &left = *view](const Event&) {
                           std::erase_if(cellOf(left).blockers,
                                         [&left](const auto& entry) { return entry.lock().get() == &left; });
                         }));
  return view;
}

void FieldView::put(const std::shared_ptr<BaseView>& view) {
  view->setPosition(view->posX() * CELL_SIZE, view->posY() * CELL_SIZE);
  const ObjectType root = view->traits().rootType;
  const bool isHidden = root == ObjectType::HIDDEN_TARGET || root == ObjectType::HIDDEN_FLY;
  getLayerByZOrder(isHidden ? HIDDEN_LAYER : view->traits().zLayer).addChild(view);
}

void FieldView::setDropToField(const std::shared_ptr<ItemView>& view) {
  Cell& cell = cellOf(*view);
  if (const auto old = cell.item.lock(); old && old != view) old->removeFromParent(true);
  put(view);
  cell.item = view;  // only now: it may have left another layer
}

void FieldView::setBlockerToField(const std::shared_ptr<BlockerView>& view) {
  put(view);
  cellOf(*view).blockers.push_back(view);
}

void FieldView::removeDropFromCell(int x, int y) {
  if (const auto view = getItemFromCell(x, y)) view->removeFromParent(true);
}

void FieldView::moveDropToCell(int x, int y, const std::shared_ptr<ItemView>& view) {
  auto& before = cellOf(*view).item;
  if (before.lock() == view) before.reset();
  view->setCell(x, y);
  cellOf(*view).item = view;
}

// Changing them.

void FieldView::transform(const std::shared_ptr<BaseView>& view, ObjectType type, ItemColor color,
                          double seconds) {
  if (const auto drop = std::dynamic_pointer_cast<ItemView>(view))
    transformItem(drop, type, color, seconds);
  else if (const auto blocker = std::dynamic_pointer_cast<BlockerView>(view))
    blocker->transform(type, seconds);
}

std::shared_ptr<ItemView> FieldView::transformItem(const std::shared_ptr<ItemView>& view, ObjectType type,
                                                   ItemColor color, double seconds) {
  FieldObjectData data = view->data();
  data.type = type;
  data.color = color;
  const auto made = makeItem(data);
  setDropToField(made);
  if (seconds > 0) made->busyFor(seconds);
  return made;
}

void FieldView::tellMissing(FieldCoord cell) {
  const std::runtime_error problem("Can not tween an empty target at " + std::to_string(cell.x) + "x" +
                                   std::to_string(cell.y));
  Framework::uncaughtErrorHandler(std::make_exception_ptr(problem));
}

void FieldView::restoreMissing() {
  for (const CellModel& cell : _model.cells()) {
    if (!cell.item || getItemFromCell(cell.x, cell.y)) continue;
    tellMissing(cell.getCoordinate());
    setDropToField(makeItem(cell.item->getFieldObjectData()));
  }
}

void FieldView::cheer() {
  constexpr double HOP = 14, HOP_TIME = 0.16, NEXT_COLUMN = 0.06;
  constexpr int HOPS = 3;
  for (const CellModel& cell : _model.cells()) {
    const auto drop = getItemFromCell(cell.x, cell.y);
    const auto picture = drop ? drop->currentImage() : nullptr;
    if (!picture || cell.blocked || frames().hasTweens(*picture)) continue;
    frames()
        .tween(*picture, HOP_TIME, Ease::OUT)
        ->to(Property::Y, picture->y() - HOP)
        .repeat(2 * HOPS, true)
        .delay(NEXT_COLUMN * cell.x);
  }
}

void FieldView::pushAside(FieldCoord middle, int radius) {
  constexpr int REACH = 2;
  constexpr double WAY = 6, SECONDS = 0.1;
  for (int y = -radius - REACH; y <= radius + REACH; ++y)
    for (int x = -radius - REACH; x <= radius + REACH; ++x) {
      const int distance = std::max(std::abs(x), std::abs(y)) - radius;
      const auto drop = distance > 0 ? getItemFromCell(middle.x + x, middle.y + y) : nullptr;
      const auto picture = drop ? drop->currentImage() : nullptr;
      if (!picture || frames().hasTweens(*picture)) continue;
      const Point out = Point{double(x), double(y)} * (WAY / distance / std::hypot(x, y));
      frames()
          .tween(*picture, SECONDS, Ease::OUT)
          ->to(Property::X, picture->x() + out.x)
          .to(Property::Y, picture->y() + out.y)
          .repeat(2, true);
    }
}

ItemColor FieldView::getRandomColor() const {
  const std::vector<ItemColor> colors = _level.colorGenerator().getColors();
  return colors[static_cast<std::size_t>(MathUtils::random() * static_cast<double>(colors.size()))];
}

// The animals can come to life now.
void FieldView::onExtraAssets() {
  for (const Cell& cell : _cells)
    if (const auto drop = cell.item.lock()) drop->redraw();
}

// Touch.

Node* FieldView::hitTest(Point point) {
  const bool isReached = isVisible() && isTouchable() && _window.contains(point);
  const CellModel* cell = isReached ? _model.getCell(cellUnder(point)) : nullptr;
  return cell && !cell->closed ? this : nullptr;
}

void FieldView::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*this, TouchPhase::BEGAN);
  const CellModel* cell = touch ? _model.getCell(cellUnder(touch->positionIn(*this))) : nullptr;
  if (!cell || cell->stackSize() == 0) return;
  _level.events().dispatchEventWith(
      cell->isItemOnTop() ? Match3EventType::DROP_CLICK : Match3EventType::BLOCKER_CLICK,
      cell->getCoordinate());
}

}  // namespace ravelo
