#include <cmath>
#include <cstdint>
#include <numbers>
#include <string>

#include "../../ui/UiTest.h"
#include "match3/random/SeededRand.h"
#include "platform/display/Container.h"
#include "screens/wheel/WheelView.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

constexpr double PI = std::numbers::pi, SECTOR = PI / 4;
constexpr int SECTORS = 8, STOPS = 5;

// A seed whose first draw chooses this place within a sector.
std::uint32_t seedFor(std::uint32_t stop) {
  std::uint32_t seed = 1;
  while (SeededRand(seed).nextInt(STOPS) != stop)
    ++seed;
  return seed;
}

// The wheel as the layout draws it. Where it stands is measured on the picture.
TEST_F(UiTest, TheWheelStopsOnTheSectorThatHasWon) {
  addLayout("dialog_wheel_of_fortune",
            Folder(SOURCE_DIR "/content/layouts").read("dialog_wheel_of_fortune.json").value_or(""));
  constexpr int PRESSED_AT[] = {0, 1, 25, 79, 81, 140, 200}, ANSWERED_AFTER[] = {0, 3, 60};
  double longest = 0, shortest = 1000;
  for (int sector = 0; sector < SECTORS; ++sector)
    for (std::uint32_t stop = 0; stop < STOPS; ++stop)
      for (const int pressedAt : PRESSED_AT)
        for (const int answeredAfter : ANSWERED_AFTER) {
          const auto picture = SBuilder::build("dialog_wheel_of_fortune");
          const auto wheel = elementOf(picture, "wheel"),
                     prize = elementOf(picture, "wheel|target_" + std::to_string(sector + 1));
          WheelView view(picture, seedFor(stop));
          const bool isSlow = stop % 2;  // the device: the wheel leaps further with each frame
          const auto frames = [&wheel, isSlow](int count) {
            while (count-- > 0)
              wheel->dispatchEventWith(NodeEvent::ENTER_FRAME,
                                       isSlow ? 0.2 : 1.0 / Device::FRAMES_PER_SECOND);
          };
          frames(pressedAt);
          view.spin();
          frames(answeredAfter);
          int stops = 0, frame = 0;
          view.setWinSlot(sector, [&stops] { ++stops; });
          for (; stops == 0 && frame < 1000; ++frame)
            frames(1);
          const double fromMiddle = std::remainder(wheel->rotation() + prize->rotation(), 2 * PI) / SECTOR;
          EXPECT_LT(std::abs(fromMiddle), 0.4)
              << sector << " at " << stop << ", pressed at " << pressedAt << ", answered " << answeredAfter;
          const double resting = wheel->rotation();
          frames(30);
          EXPECT_EQ(wheel->rotation(), resting);
          EXPECT_EQ(stops, 1);
          if (isSlow) continue;
          longest = std::max(longest, double(frame) / Device::FRAMES_PER_SECOND);
          shortest = std::min(shortest, double(frame) / Device::FRAMES_PER_SECOND);
        }
  EXPECT_GT(shortest, 2.5);
  EXPECT_LT(longest, 5);
}

}  // namespace
}  // namespace ravelo
