#include "platform/clips/Clip.h"

#include <algorithm>

namespace ravelo {
namespace {

constexpr double USUAL_RATE = 20;

std::shared_ptr<const Texture> firstOf(const Clip::Frames& frames) {
  return frames.empty() ? nullptr : frames.front();
}

}  // namespace

Clip::Clip(Frames frames, double framesPerSecond) : Image(firstOf(frames)), _frames(std::move(frames)) {
  setFramesPerSecond(framesPerSecond);
}

void Clip::play() {
  if (_time >= length()) return goToAndPlay(0);
  _playing = true;
}

void Clip::pause() {
  _playing = false;
}

void Clip::stop() {
  goToAndStop(0);
}

void Clip::goToAndPlay(int frame) {
  goTo(frame);
  _playing = true;
}

void Clip::goToAndStop(int frame) {
  goTo(frame);
  _playing = false;
}

void Clip::goTo(int frame) {
  show(frame);
  _time = _current / _framesPerSecond;
  ++_jumps;
}

void Clip::setReverse(bool reverse) {
  if (reverse == _reverse) return;
  _reverse = reverse;
  std::ranges::reverse(_frames);
  if (!_frames.empty()) setTexture(_frames[static_cast<std::size_t>(_current)]);
}

void Clip::setFramesPerSecond(double framesPerSecond) {
  const double rate = framesPerSecond > 0 ? framesPerSecond : USUAL_RATE;
  _time *= _framesPerSecond / rate;
  _framesPerSecond = rate;
}

void Clip::advanceTime(double seconds) {
  if (!_playing || frameCount() < 2) return;
  _time += seconds;
  while (_time >= length() - DUE_TOLERANCE) {
    show(frameCount() - 1);
    if (_loop)
      _time -= length();
    else
      _playing = false;
    const auto jumps = _jumps;
    dispatchEventWith(COMPLETE);
    // A listener may have moved, stopped or disposed this clip.
    if (!_playing || _jumps != jumps) return;
  }
  show(static_cast<int>((_time + DUE_TOLERANCE) * _framesPerSecond));
}

void Clip::dispose() {
  _playing = false;
  removeFromClock();
  Image::dispose();
}

void Clip::show(int frame) {
  const int shown = std::clamp(frame, 0, std::max(0, frameCount() - 1));
  if (shown == _current) return;
  _current = shown;
  setTexture(_frames.empty() ? nullptr : _frames[static_cast<std::size_t>(shown)]);
}

}  // namespace ravelo
