#include "ui/sound/SoundNames.h"

#include "base/MathUtils.h"

namespace ravelo::SoundNames {

namespace {

std::string oneOfThree(std::string_view stem) {
  return std::string(stem) + std::to_string(1 + static_cast<int>(MathUtils::random() * 3));
}

}  // namespace

std::string musicOfLevels(int world) {
  const std::string music(MUSIC_IN_GAME);
  return world >= 2 && world <= 4 ? music + "_" + std::to_string(world) : music;
}

std::string randomCat() {
  return oneOfThree(CAT);
}
std::string randomTargetFly() {
  return oneOfThree(TARGET_FLY);
}
std::string randomTargetAchieved() {
  return oneOfThree(TARGET_ACHIEVED);
}

}  // namespace ravelo::SoundNames
