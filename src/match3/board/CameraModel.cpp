#include "match3/board/CameraModel.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

// What keeps a camera where it is.
using CellCondition = bool (*)(const CellModel& cell);

bool hasHiddenTarget(const CellModel& cell) {
  return cell.getBlockerByRootType(ObjectType::HIDDEN_TARGET);
}
bool hasVine(const CellModel& cell) {
  return cell.getBlockerByRootType(ObjectType::VINE_1);
}
bool lacksDust(const CellModel& cell) {
  return !cell.closed && !cell.getBlockerByType(ObjectType::DUST);
}
bool hasStuckDrop(const CellModel& cell) {
  return cell.item && cell.item->traits().stuck;
}

// Goes on to the next target, and never back, when the window holds nothing more to do.
class MultipleStageCameraModel : public CameraModel {
 public:
  MultipleStageCameraModel(Match3Logic& level, CellCondition isTarget)
      : CameraModel(level), _isTarget(isTarget) {}

  void makeMove(ActionStep& step) override {
    if (_current + 1 < _targets.size() && !seesTarget()) moveTo(_current + 1, step);
  }

 protected:
  bool seesTarget() { return _level.field().someActiveCell(_isTarget); }

 private:
  CellCondition _isTarget;
};

// Clears the ice blocks that are left before it leaves them behind.
class StuckCameraModel final : public MultipleStageCameraModel {
 public:
  explicit StuckCameraModel(Match3Logic& level) : MultipleStageCameraModel(level, &hasStuckDrop) {}

  bool beforeMove() override {
    if (seesTarget()) return true;
    const auto rows = iceBlocksByRow();
    if (rows.empty()) return true;
    _level.makeChaneDestroyTargets(rows, true);
    return false;
  }

 private:
  std::vector<std::vector<BaseModel*>> iceBlocksByRow() {
    std::vector<std::vector<BaseModel*>> rows;
    int lastRow = -1;
    _level.field().forEachActiveCell([&](CellModel& cell) {
      for (BlockerModel* blocker : cell.blockers) {
        if (!BlockerType::isIceBlock(blocker->type)) continue;
        if (std::exchange(lastRow, cell.y) != cell.y) rows.emplace_back();
        rows.back().push_back(blocker);
      }
    });
    return rows;
  }
};

bool isFloating(const ItemModel& item) {
  return item.traits().floating;
}
bool isPotion(const ItemModel& item) {
  return item.traits().rootType == ObjectType::CONTAINER;
}

// Follows the drops that have to travel, the one nearest to the first target before all others.
class BubbleCameraModel final : public CameraModel {
 public:
  BubbleCameraModel(Match3Logic& level, bool (*isTarget)(const ItemModel&))
      : CameraModel(level), _isTarget(isTarget) {}

  void makeMove(ActionStep& step) override {
    if (_targets.size() < 2) return;
    const std::size_t wanted = wantedTarget();
    if (wanted != _current) moveTo(wanted, step);
  }

 private:
  static constexpr int CAMERA_SHIFT_Y_FOR_TARGET = 2;

  std::size_t wantedTarget() const {
    std::size_t first = _targets.size();
    const FieldModel& field = _level.field();
    field.specials().forEach([&](int index) {
      const CellModel& cell = field.cellAt(index);
      if (_isTarget(*cell.item)) first = std::min(first, nearestTarget(lookAhead(cell)));
    });
    return first < _targets.size() ? first : _current;
  }

  // Two cells on in the way of the drop; two cells back where mist and open water push against each other.
  static FieldCoord lookAhead(const CellModel& cell) {
    const CellModel* front = cell.getTileInFront();
    const bool atEdgeOfMist = cell.flooded && front && !front->flooded && front->getTileInFront() == &cell;
    const int shift = atEdgeOfMist ? -CAMERA_SHIFT_Y_FOR_TARGET : CAMERA_SHIFT_Y_FOR_TARGET;
    return {cell.x + shift * dx(cell.direction), cell.y + shift * dy(cell.direction)};
  }

  std::size_t nearestTarget(FieldCoord point) const {
    const auto distance = [point](const FieldCoord& target) {
      return std::abs(target.x - point.x) + std::abs(target.y - point.y);
    };
    const auto nearest =
        std::min_element(_targets.begin(), _targets.end(),
                         [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    return static_cast<std::size_t>(nearest - _targets.begin());
  }

  bool (*_isTarget)(const ItemModel&);
};

}  // namespace

CameraModel::CameraModel(Match3Logic& level) : _level(level), _targets(level.config().cameraTargets) {
  _level.field().activeBoardArea.setTarget(_targets.front());
}

std::unique_ptr<CameraModel> CameraModel::create(Match3Logic& level) {
  switch (level.config().levelVariant.type) {
    case LevelType::FIND_HIDDEN:
      return std::make_unique<MultipleStageCameraModel>(level, &hasHiddenTarget);
    case LevelType::CLEAN_TILES:
      return std::make_unique<MultipleStageCameraModel>(level, &hasVine);
    case LevelType::SPREAD_ALL:
      return std::make_unique<MultipleStageCameraModel>(level, &lacksDust);
    case LevelType::GET_STUCK:
      return std::make_unique<StuckCameraModel>(level);
    case LevelType::CROSS_LINE:
      return std::make_unique<BubbleCameraModel>(level, &isFloating);
    case LevelType::COLLECT_CONTAINER:
      return std::make_unique<BubbleCameraModel>(level, &isPotion);
    default:
      return std::make_unique<CameraModel>(level);
  }
}

void CameraModel::moveTo(std::size_t target, ActionStep& step) {
  _current = target;
  ActionDataFactories::moveCamera(_targets[target], step);
  _level.field().activeBoardArea.setTarget(_targets[target]);
}

}  // namespace ravelo
