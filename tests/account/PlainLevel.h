#pragma once

#include "account/levels/Userlevels.h"
#include "engine/level/GameModelConfig.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

// The run's level, without pictures, and the same each time.
inline Match3Logic& beginPlainLevel(int number) {
  GameModelConfig::strongRandomSeed() = 1;
  auto& level =
      GameModelConfig::startLevel(Userlevels::getLevelConfig(number), *Userlevels::getLevelInfo(number));
  level.init();
  level.startAutoFalling();
  return level;
}

}  // namespace ravelo
