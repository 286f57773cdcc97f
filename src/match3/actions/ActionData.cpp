#include "match3/actions/ActionData.h"

namespace ravelo {

void ActionLists::clear() {
  targets.clear();
  ptTargets.clear();
  shuffleFrom.clear();
  shuffleTo.clear();
  cellsData.clear();
}

ActionData& ActionStep::add(DropActionType key) {
  ActionData& record = _records.emplace_back();
  record.key = key;
  if (_pool) record.speedFactor = _pool->basicSpeedFactor;
  return record;
}

ActionLists& ActionStep::listsOf(ActionData& record) {
  if (record.lists) return *record.lists;
  if (_usedLists == _lists.size()) _lists.push_back(std::make_unique<ActionLists>());
  record.lists = _lists[_usedLists++].get();
  record.lists->clear();
  return *record.lists;
}

StepRef ActionStepPool::makeStep() {
  if (_free.empty()) {
    _steps.push_back(std::make_unique<ActionStep>());
    _steps.back()->_pool = this;
    return StepRef(_steps.back().get());
  }
  ActionStep* step = _free.back();
  _free.pop_back();
  step->_records.clear();
  step->_usedLists = 0;
  return StepRef(step);
}

// A late animation may still hold a step of an ended level: it frees the step itself.
ActionStepPool::~ActionStepPool() {
  for (auto& step : _steps) {
    if (step->_users == 0) continue;
    step->_pool = nullptr;
    static_cast<void>(step.release());
  }
}

void StepRef::letGo() {
  if (_step->_pool)
    _step->_pool->_free.push_back(_step);
  else
    delete _step;
}

}  // namespace ravelo
