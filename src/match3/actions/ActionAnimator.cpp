#include "match3/actions/ActionAnimator.h"

#include <algorithm>
#include <string>

#include "match3/events/Match3Debug.h"

namespace ravelo {

void ActionAnimator::start(std::unique_ptr<IActionProcessor> processor) {
  stop();
  _processor = std::move(processor);
  _isRunning = true;
}

void ActionAnimator::stop() {
  _isRunning = false;  // the processor stays: it may be playing the very step that ends the level
  _steps.clear();
  _nextStep = 0;
  _stepLocks.clear();
  _cascadeLocks.clear();
  _calls.clear();
}

void ActionAnimator::append(StepRef step, std::string_view warning) {
  if (step->isEmpty())
    Match3Debug::warning(_events, warning);
  else
    _steps.push_back(std::move(step));
}

void ActionAnimator::addAnimationEvent(StepRef step) {
  if (!_isRunning) return;
  append(std::move(step), "Animator empty actions in addAnimationEvent");
  advance();
}

void ActionAnimator::addAnimationEvents(const ActionRun& steps) {
  if (!_isRunning) return;
  for (const StepRef& step : steps)
    append(step, "Animator empty actions in addAnimationEvents");
  advance();
}

void ActionAnimator::push(std::function<void()> call) {
  if (!_isRunning) return;
  _calls.push_back(std::move(call));
  advance();
}

void ActionAnimator::lock(Locks& locks, const void* holder) {
  if (std::find(locks.begin(), locks.end(), holder) != locks.end())
    Match3Debug::warning(_events, "Animator Locked Twice By The Same Object");
  locks.push_back(holder);
}

void ActionAnimator::unlock(Locks& locks, const void* holder) {
  const auto place = std::find(locks.begin(), locks.end(), holder);
  if (place != locks.end()) locks.erase(place);
  advance();
}

void ActionAnimator::traceAll() const {
  for (std::size_t i = _nextStep; i < _steps.size(); ++i)
    for (const ActionData& record : _steps[i]->records())
      Match3Debug::log(_events, std::string("_actions ").append(nameOf(record.key)));
  Match3Debug::log(_events, "_stepLocks " + std::to_string(_stepLocks.size()));
  Match3Debug::log(_events, "_cascadeLocks " + std::to_string(_cascadeLocks.size()));
}

void ActionAnimator::advance() {
  if (_held > 0) return;  // whoever holds it goes on here
  const Hold hold(*this);
  while (true) {
    if (_stepLocks.empty() && hasStep()) {
      const StepRef step = std::move(_steps[_nextStep++]);
      if (!hasStep()) {
        _steps.clear();
        _nextStep = 0;
      }
      _processor->run(step);
    } else if (isEmptyAnimations() && !_calls.empty()) {
      const std::function<void()> call = std::move(_calls.back());
      _calls.pop_back();
      call();
      if (_calls.empty()) callsCleared.brodcaste();
    } else {
      return;
    }
  }
}

}  // namespace ravelo
