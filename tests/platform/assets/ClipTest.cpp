/*
 * Checks how a Clip turns elapsed time into frames and COMPLETE events. The fixture puts each clip
 * it makes on one FrameClock, so time moves solely through advanceTime(), and one counter sums the
 * completions of the clips in a test.
 */
#include <gtest/gtest.h>

#include "platform/clips/Clip.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/time/FrameClock.h"

namespace ravelo {
namespace {

class ClipTest : public testing::Test {
 protected:
  std::shared_ptr<Clip> make(int frames, double rate = 10) {
    Clip::Frames textures;
    for (int i = 0; i < frames; ++i)
      textures.push_back(std::make_shared<Texture>(renderer.createTexture(Bitmap(2, 2))));
    auto clip = std::make_shared<Clip>(textures, rate);
    clip->addEventListener(Clip::COMPLETE, owner.listener([this](const Event&) { ++completed; }));
    clock.add(clip);
    return clip;
  }

  struct Owner : Lifetime {
  } owner;
  CountingRenderer renderer;
  FrameClock clock;
  int completed = 0;
};

TEST_F(ClipTest, CompletesAfterItsLastFrameHasBeenSeen) {
  const auto clip = make(3);
  clip->setLoop(false);
  // At 10 frames a second each lasts 0.1: the times 0.058, 0.116, 0.174, 0.232 and 0.29 give the
  // frames 0, 1, 1, 2 and 2, and 0.31 ends the clip.
  for (const int frame : {0, 1, 1, 2, 2}) {
    clock.advanceTime(0.058);
    EXPECT_EQ(clip->currentFrame(), frame);
    EXPECT_EQ(completed, 0);
  }
  EXPECT_EQ(clip->texture(), clip->frames()[2]);
  clock.advanceTime(0.02);
  EXPECT_EQ(completed, 1);
  EXPECT_FALSE(clip->isPlaying());
  clock.advanceTime(5);
  EXPECT_EQ(clip->currentFrame(), 2);
  EXPECT_EQ(completed, 1);

  clip->play();
  EXPECT_EQ(clip->currentFrame(), 0);
  clock.advanceTime(0.31);
  EXPECT_EQ(completed, 2);
}

TEST_F(ClipTest, LoopsCompleteOnceAPass) {
  const auto clip = make(4);
  // A pass of 4 frames takes 0.4, so 0.95 holds two whole passes and 0.15 of a third, which is
  // frame 1.
  clock.advanceTime(0.95);
  EXPECT_EQ(completed, 2);
  EXPECT_EQ(clip->currentFrame(), 1);
  clip->stop();
  clock.advanceTime(1);
  EXPECT_EQ(clip->currentFrame(), 0);
  clip->goToAndPlay(3);
  clock.advanceTime(0.101);
  EXPECT_EQ(completed, 3);

  const auto last = clip->frames().back();
  clip->setReverse(true);
  clip->goToAndStop(0);
  EXPECT_EQ(clip->texture(), last);
}

TEST_F(ClipTest, AStillPictureNeverCompletes) {
  for (const int frames : {0, 1}) {
    const auto clip = make(frames);
    clip->setLoop(false);
    clip->play();
    clip->goToAndPlay(5);
    clock.advanceTime(10);
    EXPECT_EQ(clip->currentFrame(), 0);
  }
  EXPECT_EQ(completed, 0);
}

TEST_F(ClipTest, MayEndItselfWhenItCompletes) {
  // Just the clock keeps this clip alive, so expired() shows that dispose() made the clock let go.
  // 7 seconds would hold 35 passes of 0.2, yet none may follow the first.
  const std::weak_ptr<Clip> clip = make(2);
  clip.lock()->addEventListener(Clip::COMPLETE,
                                owner.listener([&](const Event&) { clip.lock()->dispose(); }));
  clock.advanceTime(7);
  EXPECT_EQ(completed, 1);
  clock.advanceTime(0.1);
  EXPECT_TRUE(clip.expired());
}

}  // namespace
}  // namespace ravelo
