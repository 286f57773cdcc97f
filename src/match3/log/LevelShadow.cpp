#include "match3/log/LevelShadow.h"

#include <memory>
#include <utility>

#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionEventProcessor.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesReplay.h"
#include "match3/turn/EndGameController.h"

namespace ravelo {

// On the screen a step takes time, and what is asked for meanwhile waits. So it does here.
class LevelShadow::StepByStep final : public IActionProcessor {
 public:
  explicit StepByStep(Match3Logic& level) : _level(level), _events(level) {}

  void run(const StepRef& step) override {
    _step = step;
    _level.animator().stepAnimationLock(this);
  }
  void playToTheEnd() {
    while (const StepRef step = std::exchange(_step, {}))
      _level.animator().perform([&] {
        for (const ActionData& record : step->records())
          _events.dispatch(record);
        _level.animator().stepAnimationUnlock(this);
      });
  }

 private:
  Match3Logic& _level;
  ActionEventProcessor _events;
  StepRef _step;
};

LevelShadow::LevelShadow(const LevelConfig& config, const LevelInfo& info)
    : _level(std::make_unique<LevelConfig>(config), info, _events, _movesLog) {
  auto processor = std::make_unique<StepByStep>(_level);
  _processor = processor.get();
  _level.init(std::move(processor));
  _movesLog.pack();
  _level.startAutoFalling();
  _level.putStartBoosters([](const std::string&) {});
  _processor->playToTheEnd();
}

LevelShadow::~LevelShadow() = default;

void LevelShadow::play(const Value& actions) {
  for (const Value& action : actions.items()) {
    MovesReplay::play(_level, action);
    _processor->playToTheEnd();
  }
}

bool LevelShadow::isWon() const {
  return _level.endGame().typeEndGame() == EndGameType::END_GAME_WIN;
}

}  // namespace ravelo
