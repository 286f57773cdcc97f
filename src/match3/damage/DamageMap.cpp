#include "match3/damage/DamageMap.h"

#include "match3/board/FieldModel.h"

namespace ravelo {

namespace {

// Who hits, and the colour that it is after.
struct Hunter {
  const DamageMapData& data;
  ItemColor aim;
};

// Which objects of a cell are taken.

bool isDestructible(const Hunter&, const BaseModel& model, const CellModel&) {
  return model.traits().destructible;
}

bool isSplashed(const Hunter&, const BaseModel& model, const CellModel& cell) {
  return model.traits().destructible && isSplashTaker(model, cell);
}

bool isSplashedByMatch(const Hunter&, const BaseModel& model, const CellModel&) {
  return model.traits().destructible && model.traits().matchingSplashTaker;
}

bool isColored(const BaseModel& model) {
  return model.traits().colored && model.traits().destructible;
}

bool hasAimedColor(const Hunter& hunter, const BaseModel& model, const CellModel&) {
  return isColored(model) && model.color == hunter.aim;
}

bool hasOtherColor(const Hunter& hunter, const BaseModel& model, const CellModel&) {
  return isColored(model) && model.color != hunter.data.masterColor;
}

bool hasEitherColor(const Hunter& hunter, const BaseModel& model, const CellModel&) {
  return isColored(model) && (model.color == hunter.aim || model.color == hunter.data.masterColor);
}

bool isPlainOrSlaveType(const Hunter& hunter, const BaseModel& model, const CellModel& cell) {
  return hasAimedColor(hunter, model, cell) &&
         (model.type == ObjectType::DEFAULT || model.type == hunter.data.slaveType);
}

// Which of them protects what lies below it.

bool isShield(const BaseModel& model) {
  return model.traits().shield;
}

bool isShieldButNoLock(const BaseModel& model) {
  return model.traits().shield && !model.traits().antiMove;
}

bool isBlocker(const BaseModel& model) {
  return model.traits().blocker;
}

// Which cells are looked at.

bool isAnyCell(const Hunter&, const CellModel&) {
  return true;
}

bool holdsAimedDrop(const Hunter& hunter, const CellModel& cell) {
  return cell.item && !cell.blocked && hasAimedColor(hunter, *cell.item, cell);
}

bool holdsDueDrop(const Hunter&, const CellModel& cell) {
  return cell.item && cell.item->detonates();
}

enum class Area {
  NOWHERE,
  CELL,
  ROW,
  COLUMN,
  SQUARE_3,
  SQUARE_5,
  FOOTPRINT,
  NEIGHBORS,
  CROSS,
  TRIPLE_CROSS,
  WINDOW
};

enum class Aim { MASTER, SLAVE, SLAVE_OR_OTHER, DOMINANT, OTHER_DOMINANT };

struct MapTraits {
  DamageMapKind kind;
  Area area;
  DamageType type = DamageType::DESTRUCTION;
  bool (*isTarget)(const Hunter&, const BaseModel&, const CellModel&) = isDestructible;
  bool (*isAbsorbDamage)(const BaseModel&) = isShield;
  bool (*isValidCell)(const Hunter&, const CellModel&) = isAnyCell;
  bool dropFirst = false;  // the cell's drop is taken in any case, then blockers from the top
  Aim aim = Aim::MASTER;
  bool showsAim = false;  // the blast has the colour of its targets
};

// Recolours or retypes drops of the window; only blocks protect them.
constexpr MapTraits painting(DamageMapKind kind,
                             bool (*isTarget)(const Hunter&, const BaseModel&, const CellModel&),
                             Aim aim = Aim::MASTER, bool showsAim = false) {
  return {.kind = kind,
          .area = Area::WINDOW,
          .type = DamageType::TRANSFORM,
          .isTarget = isTarget,
          .isAbsorbDamage = isBlocker,
          .aim = aim,
          .showsAim = showsAim};
}

constexpr std::array<MapTraits, static_cast<std::size_t>(DamageMapKind::COUNT)> makeTable() {
  using enum DamageMapKind;
  return {{
      {ACTIVATE, Area::CELL},
      {ACTIVATE_HORIZONTAL_STRIPE, Area::ROW},
      {ACTIVATE_VERTICAL_STRIPE, Area::COLUMN},
      {ACTIVATE_BOMB, Area::SQUARE_3},
      {ACTIVATE_BIG_BOMB, Area::SQUARE_5},
      {ACTIVATE_HIDDEN, Area::FOOTPRINT},
      painting(ACTIVATE_PAINT, hasAimedColor, Aim::OTHER_DOMINANT, true),
      {.kind = ACTIVATE_COLOR_BOMB,
       .area = Area::WINDOW,
       .isValidCell = holdsAimedDrop,
       .aim = Aim::DOMINANT,
       .showsAim = true},
      {.kind = ACTIVATE_TIMED, .area = Area::WINDOW, .isValidCell = holdsDueDrop, .dropFirst = true},
      {.kind = SPLASH, .area = Area::NEIGHBORS, .isTarget = isSplashed},
      {.kind = MATCHING_SPLASH, .area = Area::NEIGHBORS, .isTarget = isSplashedByMatch},
      {STRIPE_CROSS, Area::CROSS},
      {TRIPLE_STRIPE_CROSS, Area::TRIPLE_CROSS},
      {FULL, Area::WINDOW},
      {DOUBLE_FULL, Area::WINDOW, DamageType::DOUBLE_DESTRUCTION, isDestructible, isShieldButNoLock},
      {.kind = COLOR,
       .area = Area::WINDOW,
       .isValidCell = holdsAimedDrop,
       .aim = Aim::SLAVE,
       .showsAim = true},
      painting(PAINT, hasAimedColor, Aim::SLAVE_OR_OTHER),
      painting(FULL_PAINT, hasOtherColor),
      painting(TRANSFORM_AND_PAINT, hasEitherColor, Aim::SLAVE_OR_OTHER),
      painting(TRANSFORM, isPlainOrSlaveType, Aim::SLAVE, true),
      {TAKE_OFF, Area::NOWHERE},
      {.kind = COLOR_BOOSTER, .area = Area::WINDOW, .isValidCell = holdsAimedDrop, .dropFirst = true},
  }};
}

constexpr auto MAPS = makeTable();

constexpr bool isInOrder() {
  for (std::size_t i = 0; i < MAPS.size(); ++i)
    if (MAPS[i].kind != static_cast<DamageMapKind>(i)) return false;
  return true;
}
static_assert(isInOrder());

ItemColor findAim(Aim aim, const DamageMapData& data, FieldModel& field) {
  switch (aim) {
    case Aim::SLAVE:
      return data.slaveColor;
    case Aim::SLAVE_OR_OTHER:
      return data.slaveColor == data.masterColor ? field.getDominantColor(data.masterColor) : data.slaveColor;
    case Aim::DOMINANT:
      return field.getDominantColor();
    case Aim::OTHER_DOMINANT:
      return field.getDominantColor(data.masterColor);
    case Aim::MASTER:
      break;
  }
  return data.masterColor;
}

// Goes over a map's cells and collects its targets. A cell that two parts of an area share is no trouble:
// the first visit has claimed it, or there was nothing to take.
class Search {
 public:
  Search(const MapTraits& map, const Hunter& hunter, FieldModel& field, DamagePull& hit,
         std::vector<BaseModel*>& targets)
      : _map(map), _hunter(hunter), _field(field), _hit(hit), _targets(targets) {}

  void run() {
    const DamageMapData& data = _hunter.data;
    const int x = data.center.x, y = data.center.y;
    const ActiveFieldModel& window = _field.activeBoardArea;
    switch (_map.area) {
      case Area::NOWHERE:
        return;
      case Area::CELL:
        return visit(x, y);
      case Area::ROW:
        return visitLine(x, y, 1, 0);
      case Area::COLUMN:
        return visitLine(x, y, 0, 1);
      case Area::SQUARE_3:
        return visitAll(x - 1, y - 1, x + 1, y + 1);
      case Area::SQUARE_5:
        return visitAll(x - 2, y - 2, x + 2, y + 2);
      case Area::FOOTPRINT:
        return visitAll(x, y, x + data.sizeX - 1, y + data.sizeY - 1);
      case Area::NEIGHBORS:
        visit(x, y + 1);
        visit(x + 1, y);
        visit(x, y - 1);
        return visit(x - 1, y);
      case Area::CROSS:
        visitLine(x, y, 1, 0);
        return visitLine(x, y, 0, 1);
      case Area::TRIPLE_CROSS:
        for (int row = y - 1; row <= y + 1; ++row)
          visitLine(x, row, 1, 0);
        for (int column = x - 1; column <= x + 1; ++column)
          visitLine(column, y, 0, 1);
        return;
      case Area::WINDOW:
        return visitAll(window.topLeft.x, window.topLeft.y, window.bottomRight.x, window.bottomRight.y);
    }
  }

 private:
  void visitAll(int fromX, int fromY, int toX, int toY) {
    for (int y = fromY; y <= toY; ++y)
      for (int x = fromX; x <= toX; ++x)
        visit(x, y);
  }

  // A stripe goes both ways as far as the first cell that stops it.
  void visitLine(int x, int y, int dx, int dy) {
    const auto goesOn = [&](int i) {
      const int atX = x + i * dx, atY = y + i * dy;
      if (!_field.activeBoardArea.isCoordinateActive(atX, atY)) return false;
      const BaseModel* top = _field.getOnTop(atX, atY);
      return !top || !top->traits().stripeShield;
    };
    int from = -1, to = 1;
    while (goesOn(from))
      --from;
    while (goesOn(to))
      ++to;
    visitAll(x + from * dx, y + from * dy, x + to * dx, y + to * dy);
  }

  void visit(int x, int y) {
    if (!_field.activeBoardArea.isCoordinateActive(x, y)) return;
    const CellModel& cell = *_field.getCell(x, y);
    if (_hit.isDamageIn(cell.index) || !_map.isValidCell(_hunter, cell)) return;
    if (_map.dropFirst) take(*cell.item, cell);
    for (int place = 0; place < cell.stackSize(); ++place) {
      BaseModel& model = *cell.stackAt(place);
      if (_map.dropFirst && model.isDrop()) continue;
      if (&model != _hunter.data.model && _map.isTarget(_hunter, model, cell)) take(model, cell);
      if (_map.isAbsorbDamage(model)) return;
    }
  }

  void take(BaseModel& model, const CellModel& cell) {
    _targets.push_back(&model);
    _hit.setDamageTo(cell.index);
  }

  const MapTraits& _map;
  const Hunter& _hunter;
  FieldModel& _field;
  DamagePull& _hit;
  std::vector<BaseModel*>& _targets;
};

}  // namespace

void DamageMap::create(DamageMapKind kind, const DamageMapData& data, FieldModel& field,
                       DamagePull& damagePull) {
  const MapTraits& map = MAPS[static_cast<std::size_t>(kind)];
  const Hunter hunter{data, findAim(map.aim, data, field)};
  type = map.type;
  color = map.showsAim ? hunter.aim : data.masterColor;
  masterColor = data.masterColor;
  // A colour bomb has no colour to give: the targets keep theirs.
  if (type == DamageType::TRANSFORM && masterColor == ItemColor::NONE) masterColor = hunter.aim;
  targets.clear();
  Search(map, hunter, field, damagePull, targets).run();
}

}  // namespace ravelo
