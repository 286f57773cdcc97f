#include "board/scene/DropsHelper.h"

#include "board/scene/BubbleMain.h"
#include "board/view/DropsCellSelector.h"
#include "engine/core/Framework.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelInfo.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr int LAST_JUNIOR_LEVEL = 10;
constexpr double JUNIOR_SECONDS = 3, EXPERT_SECONDS = 5;

}  // namespace

void DropsHelper::timerStart() {
  timerStop();
  const bool isJunior = _scene.level().info().level <= LAST_JUNIOR_LEVEL;
  _timer = frames().delayCall(isJunior ? JUNIOR_SECONDS : EXPERT_SECONDS, alive([this] { showHint(); }));
}

void DropsHelper::timerStop() {
  if (_timer) frames().remove(_timer);
  _timer.reset();
  _scene.views().selector().clearHint();
}

void DropsHelper::showHint() {
  if (const auto move = _scene.level().moveHelper().getBestPossibleMove())
    _scene.views().selector().selectHint(*move);
}

}  // namespace ravelo
