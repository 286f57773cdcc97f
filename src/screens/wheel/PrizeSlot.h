#pragma once

#include <memory>

#include "base/Lifetime.h"
#include "ui/layout/WrapperSB.h"

namespace ravelo {

class Image;
struct WheelReward;

// Where a prize goes when the player takes it: a slot beside the wheel that says for a moment how much of it
// he has now.
class PrizeSlot : public WrapperSB, public Lifetime {
 public:
  using WrapperSB::WrapperSB;

  // The picture flies from where it was shown. Comes before the prize is on the player's record.
  void take(const WheelReward& reward, const Image& picture);

 private:
  void onTaken(const WheelReward& reward);
  void showCount(const WheelReward& reward);
};

}  // namespace ravelo
