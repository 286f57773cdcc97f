#pragma once

#include <memory>
#include <vector>

#include "match3/actions/ActionEventProcessor.h"

namespace ravelo {

class ActionBase;
class GameViewConfig;

// Plays the steps of a level on the screen. Every record of a step is locked before the first one starts, so
// a step ends only when all of it has been shown. Pictures never decide anything: a level comes out the same
// with the plain processor.
class ActionViewProcessor final : public IActionProcessor {
 public:
  // Both have to be there until stop().
  ActionViewProcessor(Match3Logic& level, GameViewConfig& views);
  ~ActionViewProcessor() override;

  void run(const StepRef& step) override;
  // All that is left to play counts at once, and the board shows what has come of it.
  void skip();
  bool isSkipping() const { return _isSkipping; }
  // With the scene: what still plays ends without a word and takes its pictures along. Comes before the
  // layers go.
  void stop();

  Match3Logic& level() const { return _level; }
  GameViewConfig& views() const { return _views; }

 private:
  friend class ActionBase;
  void finish(ActionBase& action);
  void apply(const ActionStep& step);
  int nextSoundChannel() { return ++_lastSoundChannel; }

  Match3Logic& _level;
  GameViewConfig& _views;
  ActionEventProcessor _events;
  std::vector<std::shared_ptr<ActionBase>> _playing;
  int _lastSoundChannel = 0;
  bool _isSkipping = false;
};

}  // namespace ravelo
