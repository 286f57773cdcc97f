#include "platform/controls/Press.h"

#include "platform/controls/ScrollContainer.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"

namespace ravelo {

bool Press::isOn(const Node& key, const Touch& touch) {
  if (!key.stage() || ScrollContainer::isDragging(key)) return false;
  const Node* under = key.stage()->hitTest(touch.position);
  return under && under->isInside(key);
}

}  // namespace ravelo
