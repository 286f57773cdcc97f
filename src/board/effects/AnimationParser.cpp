#include "board/effects/AnimationParser.h"

#include <utility>

#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/clips/Clip.h"
#include "platform/display/Container.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

void destroyAtEnd(const std::shared_ptr<Clip>& clip, std::function<void()> onEnd) {
  auto end = [&node = *clip, onEnd = std::move(onEnd)] {
    const auto callback = onEnd;  // goes with the clip
    node.removeFromParent(true);
    if (callback) callback();
  };
  if (clip->frameCount() < 2)  // it would never complete
    frames().delayCall(0, clip->alive(std::move(end)));
  else
    clip->addEventListener(Clip::COMPLETE, clip->listener([end = std::move(end)](const Event&) { end(); }));
}

}  // namespace

std::shared_ptr<Clip> AnimationParser::get(const AnimationData& data, Container& layer, Point center,
                                           std::function<void()> onEnd) {
  const auto clip = layer.addChild(
      std::make_shared<Clip>(Framework::assetManager().getTextures(data.name), data.framesPerSecond));
  clip->alignPivot();
  clip->setPosition(center.x, center.y);
  clip->setTouchable(false);
  clip->setLoop(data.loop && data.delay <= 0 && !data.selfDestroy);
  clip->setReverse(data.reverse);
  if (data.selfDestroy) destroyAtEnd(clip, std::move(onEnd));
  if (clip->frameCount() < 2) return clip;

  frames().add(clip);
  if (data.delay > 0) {
    clip->addEventListener(Clip::COMPLETE, clip->listener([&node = *clip, delay = data.delay](const Event&) {
      playWithDelay(node, delay);
    }));
    playWithDelay(*clip, data.delay);
  }
  return clip;
}

void AnimationParser::playWithDelay(Clip& clip, double delay) {
  clip.pause();
  const double seconds = delay > 0 ? delay * (0.5 + MathUtils::random()) : 30 * MathUtils::random();
  frames().delayCall(seconds, clip.alive([&clip] { clip.goToAndPlay(0); }));
}

void AnimationParser::setNewContainer(const std::shared_ptr<Clip>& clip, Container& layer) {
  if (clip->parent()) layer.addChild(clip);
}

}  // namespace ravelo
