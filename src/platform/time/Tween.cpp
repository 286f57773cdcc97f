#include "platform/time/Tween.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/display/Node.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

double readProperty(const Node& node, Property property) {
  switch (property) {
    case Property::X:
      return node.x();
    case Property::Y:
      return node.y();
    case Property::SCALE_X:
    case Property::SCALE:
      return node.scaleX();
    case Property::SCALE_Y:
      return node.scaleY();
    case Property::ROTATION:
      return node.rotation();
    case Property::ALPHA:
      return node.alpha();
    case Property::WIDTH:
      return node.width();
    case Property::HEIGHT:
      return node.height();
    case Property::BRIGHTNESS:
      return node.brightness();
  }
  return 0;
}

void writeProperty(Node& node, Property property, double value) {
  switch (property) {
    case Property::X:
      return node.setX(value);
    case Property::Y:
      return node.setY(value);
    case Property::SCALE_X:
      return node.setScaleX(value);
    case Property::SCALE_Y:
      return node.setScaleY(value);
    case Property::SCALE:
      return node.setScale(value);
    case Property::ROTATION:
      return node.setRotation(value);
    case Property::ALPHA:
      return node.setAlpha(value);
    case Property::WIDTH:
      return node.setWidth(value);
    case Property::HEIGHT:
      return node.setHeight(value);
    case Property::BRIGHTNESS:
      return node.setBrightness(value);
  }
}

}  // namespace

Tween::Tween(Node& target, double seconds, Ease curve)
    : Tween(static_cast<Lifetime&>(target), seconds, curve) {
  _node = &target;
}

Tween::Tween(Lifetime& target, double seconds, Ease curve)
    : _target(target), _life(target.life()), _curve(curve), _duration(std::max(seconds, 0.0)) {}

Tween& Tween::to(Property property, double end) {
  if (!_node) throw std::logic_error("Only a node has this property to move");
  _tracks.push_back({.property = property, .end = end});
  return *this;
}

Tween& Tween::to(double& field, double end) {
  return to([&field] { return field; }, [&field](double value) { field = value; }, end);
}

Tween& Tween::to(int& field, int end) {
  return to([&field] { return field; }, [&field](double value) { field = static_cast<int>(value); }, end);
}

Tween& Tween::to(std::function<double()> read, std::function<void(double)> write, double end) {
  _customs.push_back({std::move(read), std::move(write)});
  _tracks.push_back({.custom = static_cast<int>(_customs.size()) - 1, .end = end});
  return *this;
}

Tween& Tween::from(Property property, double start, double end) {
  to(property, end);
  _tracks.back().hasStart = true;
  _tracks.back().start = start;
  write(_tracks.back(), start);
  return *this;
}

Tween& Tween::delay(double seconds) {
  _elapsed = -std::max(seconds, 0.0);
  return *this;
}

Tween& Tween::repeat(int runs, bool reverse) {
  _runs = runs;
  _reverse = reverse;
  return *this;
}

Tween& Tween::ownedBy(const Lifetime& owner) {
  _owner = owner.life();
  _isOwned = true;
  return *this;
}

Tween& Tween::onStart(Callback callback) {
  _onStart = std::move(callback);
  return *this;
}

Tween& Tween::onUpdate(std::function<void(double)> callback) {
  _onUpdate = std::move(callback);
  return *this;
}

Tween& Tween::onComplete(Callback callback) {
  _onComplete = std::move(callback);
  return *this;
}

double Tween::read(const Track& track) const {
  return track.custom < 0 ? readProperty(*_node, track.property) : _customs[track.custom].read();
}

void Tween::write(const Track& track, double value) {
  track.custom < 0 ? writeProperty(*_node, track.property, value) : _customs[track.custom].write(value);
}

void Tween::start() {
  _isStarted = true;
  if (_onStart) clock()->guard().run(std::exchange(_onStart, {}));
  if (isTargetGone()) return;
  for (Track& track : _tracks)
    if (!track.hasStart) track.start = read(track);
}

void Tween::writeAll() {
  for (const Track& track : _tracks) {
    if (isTargetGone()) return;  // a setter may end its own object
    write(track, _progress == 1 ? track.end : track.start + (track.end - track.start) * _progress);
  }
}

void Tween::advanceTime(double seconds) {
  if (_isOwned && _owner.expired()) return removeFromClock();
  if (_runs == 0 && isTargetGone()) return removeFromClock();
  _elapsed += seconds;
  if (_elapsed < -DUE_TOLERANCE) return;

  const Guard& guard = clock()->guard();
  if (!_isStarted) start();
  if (!isOnClock()) return;

  const bool isLastStep = _runs > 0 && _elapsed >= _duration * _runs - DUE_TOLERANCE;
  if (isLastStep || _duration == 0) {
    _progress = _reverse && _runs % 2 == 0 ? 0 : 1;
  } else {
    const double runs = std::max(_elapsed, 0.0) / _duration;
    const double run = std::floor(runs);
    const bool isWayBack = _reverse && std::fmod(run, 2) == 1;
    _progress = ease(_curve, isWayBack ? 1 - (runs - run) : runs - run);
  }

  writeAll();
  if (_onUpdate) guard.run([this] { _onUpdate(_progress); });
  if (!isLastStep || !isOnClock()) return;
  removeFromClock();
  const Callback onComplete = std::exchange(_onComplete, {});
  if (onComplete) onComplete();
}

}  // namespace ravelo
