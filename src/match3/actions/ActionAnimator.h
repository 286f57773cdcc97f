#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Signal.h"
#include "match3/actions/ActionData.h"

namespace ravelo {

class Match3EventDispatcher;

// Plays one step of records. The screen's processor makes an animation of each record and locks the
// animator until it is over; the plain one applies the records at once.
class IActionProcessor {
 public:
  virtual ~IActionProcessor() = default;
  virtual void run(const StepRef& step) = 0;
};

// The clock of a turn. The rules compute a whole run at once, hand over its steps, and leave what comes next
// as a call that waits until everything has been played.
//
// Steps play one after another. A step lock holds back the next step; a cascade lock (something flies to
// the goal panel) lets the steps go on but keeps the calls waiting. Waiting calls run newest first: the end
// of a level relies on it.
//
// All of this happens in one flat loop. What a step or a call asks for while it runs is played after it has
// returned, so a level without pictures takes the same order as one on the screen, and no long cascade
// piles up on the stack.
class ActionAnimator {
 public:
  explicit ActionAnimator(Match3EventDispatcher& events) : _events(events) {}

  void start(std::unique_ptr<IActionProcessor> processor);
  // Forgets all steps, locks and calls without running any. Whatever comes later is ignored.
  void stop();
  bool isRunning() const { return _isRunning; }

  void addAnimationEvent(StepRef step);
  void addAnimationEvents(const ActionRun& steps);
  // Runs at once when nothing plays.
  void push(std::function<void()> call);
  void clear() { _calls.clear(); }             // forgets the calls that wait
  Signal<ActionAnimator> callsCleared{*this};  // the last of them has run
  // For whoever comes in from outside with several things to do: plays only when all of it is said.
  template <class Function>
  void perform(Function function) {
    if (!_isRunning) return;
    {
      const Hold hold(*this);
      function();
    }
    advance();
  }

  // A holder that locks twice unlocks twice.
  void stepAnimationLock(const void* holder) { lock(_stepLocks, holder); }
  void stepAnimationUnlock(const void* holder) { unlock(_stepLocks, holder); }
  void cascadeAnimationLock(const void* holder) { lock(_cascadeLocks, holder); }
  void cascadeAnimationUnlock(const void* holder) { unlock(_cascadeLocks, holder); }

  // Nothing plays and nothing waits to be played: input may open.
  bool isEmptyAnimations() const { return _stepLocks.empty() && !hasStep() && _cascadeLocks.empty(); }
  void traceAll() const;  // what it waits for, as lines for the log

 private:
  struct Hold {
    explicit Hold(ActionAnimator& animator) : held(animator._held) { ++held; }
    ~Hold() { --held; }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;
    int& held;
  };
  using Locks = std::vector<const void*>;

  bool hasStep() const { return _nextStep < _steps.size(); }
  void append(StepRef step, std::string_view warning);
  void advance();
  void lock(Locks& locks, const void* holder);
  void unlock(Locks& locks, const void* holder);

  Match3EventDispatcher& _events;
  std::unique_ptr<IActionProcessor> _processor;
  bool _isRunning = false;
  ActionRun _steps;
  std::size_t _nextStep = 0;
  Locks _stepLocks, _cascadeLocks;
  std::vector<std::function<void()>> _calls;
  int _held = 0;
};

}  // namespace ravelo
