#include "board/boosters/BoosterCursor.h"

#include <algorithm>

#include "board/effects/Pictures.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

BoosterCursor::BoosterCursor(std::string_view booster) {
  constexpr double MOST_WIDTH = 80, BREATH = 0.9, BREATH_SECONDS = 0.6;
  const auto picture = Pictures::put(*this, Assets::getBoosterCursor(booster));
  const double scale = std::min(1.0, MOST_WIDTH / picture->ownBounds().width);
  picture->setScale(scale);
  frames().tween(*picture, BREATH_SECONDS)->to(Property::SCALE, BREATH * scale).repeat(0, true);
  setTouchable(false);
  setVisible(false);  // a finger is nowhere until it touches
}

void BoosterCursor::moveTo(Point stage) {
  setPosition(stage.x, stage.y);
  setVisible(true);
}

}  // namespace ravelo
