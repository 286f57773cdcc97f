#include "board/actions/ActionBase.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "board/actions/ActionViewProcessor.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/actions/PhysicsConfig.h"
#include "match3/turn/Match3Logic.h"
#include "platform/loop/Device.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

struct AnimationSpeed {
  double factor = 1;
};

// Whatever fails in a part of an action, the level goes on.
void run(const ActionBase::Callback& callback) {
  try {
    if (callback) callback();
  } catch (...) {
    Framework::uncaughtErrorHandler(std::current_exception());
  }
}

}  // namespace

double& ActionBase::speedFactor() {
  return Run::get<AnimationSpeed>().factor;
}

ActionBase::ActionBase(ActionViewProcessor& player, StepRef step, const ActionData& played)
    : record(played), _player(player), _step(std::move(step)), _traits(ActionFactories::find(played)) {}

Match3Logic& ActionBase::level() const {
  return _player.level();
}
GameViewConfig& ActionBase::views() const {
  return _player.views();
}
FieldView& ActionBase::field() const {
  return views().field();
}
std::shared_ptr<ItemView> ActionBase::dropAt(FieldCoord cell) const {
  return field().getItemFromCell(cell.x, cell.y);
}
BoardEffects& ActionBase::effects() const {
  return views().effects();
}

// In whole frames: a drop that falls over several cells, a step for each, must not stutter where they meet.
// The nearest ones, and of two the fewer, so that a long cascade takes no longer than its steps together.
double ActionBase::duration() const {
  constexpr int RATE = Device::FRAMES_PER_SECOND;
  const double seconds = PhysicsConfig::STEP_DURATION / speedFactor() / record.speedFactor;
  return std::max(std::ceil(seconds * RATE - 0.501), 1.0) / RATE;
}

void ActionBase::lock() {
  ActionAnimator& animator = level().animator();
  _traits.isFlight ? animator.cascadeAnimationLock(this) : animator.stepAnimationLock(this);
}

void ActionBase::unlock() {
  ActionAnimator& animator = level().animator();
  _traits.isFlight ? animator.cascadeAnimationUnlock(this) : animator.stepAnimationUnlock(this);
}

void ActionBase::start() {
  // Waits for the end of this call, lest it be over before everything has begun.
  waitFor([this] {
    if (!_traits.sound.empty()) playSound(_traits.sound);
    _traits.play(*this);
  })();
}

void ActionBase::stop() {
  _isStopped = true;
  silence();
  clean();
}

std::shared_ptr<Tween> ActionBase::tween(Node& node, double seconds, Ease curve) const {
  return frames().tween(node, seconds, curve);
}

void ActionBase::after(double seconds, Callback then) {
  frames().delayCall(seconds, waitFor(std::move(then)));
}

ActionBase::Callback ActionBase::waitFor(Callback then) {
  ++_waiting;
  return alive([this, then = std::move(then)] {
    const auto self = shared_from_this();
    run(then);
    onPartComplete();
  });
}

void ActionBase::whenDone(Callback then) {
  _whenDone.push_back(std::move(then));
}
void ActionBase::atEnd(Callback clean) {
  _atEnd.push_back(std::move(clean));
}

void ActionBase::onPartComplete() {
  if (_isStopped || --_waiting > 0) return;
  for (const Callback& then : std::exchange(_whenDone, {}))
    run(then);
  clean();
  _player.finish(*this);
}

void ActionBase::clean() {
  for (const Callback& callback : std::exchange(_atEnd, {}))
    run(callback);
}

std::vector<FieldObjectData> ActionBase::targetsByDistance() const {
  const auto listed = record.targets();
  std::vector<FieldObjectData> targets(listed.begin(), listed.end());
  const auto distance = [this](const FieldObjectData& target) {
    const int x = target.x - record.toX, y = target.y - record.toY;
    return x * x + y * y;
  };
  std::ranges::stable_sort(targets, {}, distance);
  return targets;
}

bool ActionBase::isFirstOfItsKind() const {
  return &record == &*std::ranges::find(_step->records(), record.key, &ActionData::key);
}

void ActionBase::showScore(Point place, ItemColor color) const {
  views().floatingWords().score(record.score, color, views().inWindow(place));
}

void ActionBase::playSound(std::string_view name, int maxParallelSounds) const {
  if (record.forced) return;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, name,
                     {.instance = "parallel", .restart = false, .maxParallelSounds = maxParallelSounds});
}

void ActionBase::playSoundSoon(std::string_view name, int maxParallelSounds) const {
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, name,
                     {.instance = "parallel",
                      .restart = false,
                      .maxParallelSounds = maxParallelSounds,
                      .maxDelay = SoundNames::SOUND_DELAY * 1000});
}

void ActionBase::playSoundUntilEnd(std::string_view name, int loop) {
  const std::string sound(name), channel = std::to_string(_player.nextSoundChannel()) + "_parallel";
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, sound,
                     {.instance = channel, .loop = loop, .restart = false});
  atEnd([sound, channel] { SoundManager::stop(SoundManager::COLLECTION_SOUNDS, sound, channel); });
}

}  // namespace ravelo
