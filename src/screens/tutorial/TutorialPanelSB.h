#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "ui/layout/UISpriteSB.h"

namespace ravelo {

struct TutorialStep;

// The clown says what to do next. She purrs as long as she is there.
class TutorialPanelSB : public UISpriteSB {
 public:
  // Steps that wait for a move have no button to go on.
  TutorialPanelSB(const TutorialStep& step, std::function<void()> onNext);

  // Where its step wants it, in a room of this size. Where it would hide what the player is to look at, it
  // steps aside.
  Point placeBeside(const std::vector<Rectangle>& holes, double roomWidth, double roomHeight) const;
  void fallSilent();
  void dispose() override;

 private:
  void setText(std::string_view token);
  void addIcon(std::string_view texture);
  void stretch();
  double hiddenArea(const std::vector<Rectangle>& places, Point place) const;

  const TutorialStep& _step;
  const std::function<void()> _onNext;
  bool _isPurring = false;
};

}  // namespace ravelo
