#include "platform/controls/Press.h"

#include "platform/controls/ScrollContainer.h"
#include "platform/display/Touch.h"

namespace ravelo {

bool Press::isOn(const Node& key, const Touch& touch) {
  return touch.isOnTarget && key.stage() && !ScrollContainer::isDragging(key);
}

// There is no touch on it any more when the system has taken the press away.
bool Press::isClick(Container& key, const Event& event, bool isEnabled) {
  const Touch* touch = TouchEvent::of(event).touchOn(key);
  const bool isHeld = isEnabled && touch && isOn(key, *touch);
  const bool isEnd = touch && touch->phase == TouchPhase::ENDED;
  const bool wasPressed = key.isPressed();
  key.setPressed(isHeld && !isEnd);
  return wasPressed && isHeld && isEnd;
}

}  // namespace ravelo
