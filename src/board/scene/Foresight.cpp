#include "board/scene/Foresight.h"

#include <utility>

#include "engine/core/Run.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/LevelShadow.h"
#include "match3/log/MovesLog.h"
#include "platform/loop/Device.h"

namespace ravelo {

struct Foresight::Start {
  LevelConfig config;
  LevelInfo info;

  std::unique_ptr<LevelShadow> makeShadow() const { return std::make_unique<LevelShadow>(config, info); }
};

Foresight::Foresight(const Match3Logic& level, WhenWon whenWon)
    : _level(level),
      _start([&] {
        LevelInfo info = level.info();
        info.levelData = info.levelData.clone();  // others write to it
        return std::make_shared<const Start>(Start{level.config(), std::move(info)});
      }()),
      _whenWon(std::move(whenWon)) {
  lend(Value::list());
}

Foresight::~Foresight() = default;

void Foresight::follow() {
  if (!_shadow) return;
  const Value actions = _level.movesLog().actions(_played);
  if (actions.size() > 0) lend(actions);
}

void Foresight::lend(const Value& actions) {
  _played += actions.size();
  Run::device().worker().run(
      [start = _start, shadow = std::move(_shadow), actions]() mutable {
        if (!shadow) shadow = start->makeShadow();
        shadow->play(actions);
        return std::move(shadow);
      },
      alive([this](std::unique_ptr<LevelShadow> shadow) {
        _shadow = std::move(shadow);
        if (_shadow->isWon()) return _whenWon(*_shadow);
        follow();
      }));
}

LevelShadow& Foresight::shadow() {
  if (!_shadow) {
    silence();  // whatever the worker brings comes too late
    _shadow = _start->makeShadow();
    _played = 0;
  }
  const Value actions = _level.movesLog().actions(_played);
  _played += actions.size();
  _shadow->play(actions);
  return *_shadow;
}

}  // namespace ravelo
