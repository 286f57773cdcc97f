#include "ui/dialogs/UIContainerSB.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"

namespace ravelo {

namespace {

struct Breath {
  Property property;
  double scale;
  double times, plus;  // of the pace, and seconds
};
constexpr Breath BREATHS[] = {
    {Property::SCALE_X, 0.98, 1, 0},
    {Property::SCALE, 0.98, 1, -0.1},
    {Property::SCALE_X, 1.01, 2, 0},
    {Property::SCALE, 1, 1, 0.1},
};

void breathe(Node& button, double time, std::size_t step) {
  const Breath& breath = BREATHS[step];
  Framework::fStarling()
      ->clock()
      .tween(button, std::max(breath.times * time + breath.plus, 0.0))
      ->to(breath.property, breath.scale)
      .ownedBy(button)
      .onComplete(button.alive(
          [&button, time, next = (step + 1) % std::size(BREATHS)] { breathe(button, time, next); }));
}

}  // namespace

void UIContainerSB::animationButton(Node& button, double time) {
  breathe(button, time, 0);
}

}  // namespace ravelo
