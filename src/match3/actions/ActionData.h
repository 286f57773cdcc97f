#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "match3/board/Direction.h"
#include "match3/board/FieldCoord.h"
#include "match3/catalogue/Vocabulary.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

class ActionStepPool;

// A cell whose mist has cleared, with the way in which drops fall there now.
struct CellData {
  std::int16_t x, y;
  Direction direction;
};

// What only some records carry.
struct ActionLists {
  std::vector<FieldObjectData> targets;            // what the change hits, in the order of the damage
  std::vector<FieldCoord> ptTargets;               // cells of a match, or of the targets
  std::vector<FieldCoord> shuffleFrom, shuffleTo;  // drop i goes from cell i to cell i
  std::vector<CellData> cellsData;

  void clear();
};

// One change on the board, written down by the rules and played by the screen later. Score, goals and moves
// change when it is played. Cells count over the whole board.
//
// The screen builds new drops and blockers itself, from type, colour and the cell (toX, toY).
struct ActionData {
  DropActionType key = DropActionType::MOVE_VERTICAL;
  ObjectType type = ObjectType::NONE;      // of a destroyed object its root type; of a match what it makes
  ObjectType nextType = ObjectType::NONE;  // what a hit object turns into; NONE: it is gone
  ItemColor color = ItemColor::NONE;
  ItemColor masterColor = ItemColor::NONE;  // the colour that the hit chose
  MixType mix = MixType::NONE;
  ObjectType masterType = ObjectType::NONE, slaveType = ObjectType::NONE;  // the two drops of a mix
  BoosterType booster = BoosterType::NONE;
  Direction fromDirection = Direction::DOWN, toDirection = Direction::DOWN;  // gravity of the two cells
  bool forced = false;  // not shown: applied at once, without a sound
  bool dust = false;    // a fire-fly that carries magic dust

  std::int16_t fromX = 0, fromY = 0, toX = 0, toY = 0;
  std::int16_t cascade = 0;  // the how-manieth match of the move
  std::int16_t step = 0;     // moves to take away, or steps left of a flight
  std::int32_t score = 0;
  std::int32_t detonationDelay = 0;
  std::int32_t id = 0;     // names a fire-fly on all records of its flight
  double speedFactor = 1;  // later steps of a cascade play faster
  FieldObjectData target;  // the object that was hit, collected or grown
  ActionLists* lists = nullptr;

  std::span<const FieldObjectData> targets() const {
    return lists ? std::span<const FieldObjectData>(lists->targets) : std::span<const FieldObjectData>();
  }
  std::span<const FieldCoord> ptTargets() const {
    return lists ? std::span<const FieldCoord>(lists->ptTargets) : std::span<const FieldCoord>();
  }
};

// Records that start together. The animator plays one step after another.
class ActionStep {
 public:
  // A new record at the end. The reference holds until the next one is added.
  ActionData& add(DropActionType key);
  // The record's lists, made on first use. They stay where they are while records are added.
  ActionLists& listsOf(ActionData& record);

  bool isEmpty() const { return _records.empty(); }
  std::span<const ActionData> records() const { return _records; }
  std::span<ActionData> records() { return _records; }

 private:
  friend class ActionStepPool;
  friend class StepRef;

  std::vector<ActionData> _records;
  std::vector<std::unique_ptr<ActionLists>> _lists;
  std::size_t _usedLists = 0;
  int _users = 0;
  ActionStepPool* _pool = nullptr;  // none once the level is gone
};

// Keeps a step and its records in place. The rules drop a step once it is handed over; an action on the
// screen holds it until its animation is over. All holders live on the level's thread.
class StepRef {
 public:
  StepRef() = default;
  explicit StepRef(ActionStep* step) : _step(step) { keep(); }
  StepRef(const StepRef& other) : _step(other._step) { keep(); }
  StepRef(StepRef&& other) noexcept : _step(std::exchange(other._step, nullptr)) {}
  StepRef& operator=(StepRef other) noexcept {
    std::swap(_step, other._step);
    return *this;
  }
  ~StepRef() {
    if (_step && --_step->_users == 0) letGo();
  }

  ActionStep& operator*() const { return *_step; }
  ActionStep* operator->() const { return _step; }
  explicit operator bool() const { return _step != nullptr; }

 private:
  void keep() {
    if (_step) ++_step->_users;
  }
  void letGo();

  ActionStep* _step = nullptr;
};

// Steps in the order in which they play.
using ActionRun = std::vector<StepRef>;

// Makes steps and uses them again, with all their memory.
class ActionStepPool {
 public:
  ActionStepPool() = default;
  ActionStepPool(const ActionStepPool&) = delete;
  ActionStepPool& operator=(const ActionStepPool&) = delete;
  ~ActionStepPool();

  StepRef makeStep();

  // What new records take as their speed: 1, and in a cascade a little more with each step.
  double basicSpeedFactor = 1;

 private:
  friend class StepRef;

  std::vector<std::unique_ptr<ActionStep>> _steps;  // every one made
  std::vector<ActionStep*> _free;
};

}  // namespace ravelo
