#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/display/Image.h"
#include "platform/time/Animatable.h"

namespace ravelo {

// A picture that moves: textures shown one after the other, as an explosion or an animal's idle play does.
//
//   auto boom = std::make_shared<Clip>(assets.getTextures("Boom"), 25);
//   boom->setLoop(false);
//   layer->addChild(boom);
//   clock.add(boom);                       // a clip moves only while it is on a frame clock
//
// Raises "complete" each time its last frame has been shown: once, or after every pass of a looping clip. A
// clip of one frame or none never moves and never completes.
class Clip : public Image, public Animatable {
 public:
  using Frames = std::vector<std::shared_ptr<const Texture>>;
  static constexpr std::string_view COMPLETE = "complete";

  explicit Clip(Frames frames, double framesPerSecond = 20);

  // A new clip plays, from its first frame and for ever.
  void play();   // goes on; a clip that has ended begins anew
  void pause();  // stays where it is
  void stop();   // goes back to the first frame
  void goToAndPlay(int frame);
  void goToAndStop(int frame);
  bool isPlaying() const { return _playing; }

  int frameCount() const { return static_cast<int>(_frames.size()); }
  int currentFrame() const { return _current; }
  const Frames& frames() const { return _frames; }

  bool loop() const { return _loop; }
  void setLoop(bool loop) { _loop = loop; }
  bool reverse() const { return _reverse; }
  void setReverse(bool reverse);  // the frames in the opposite order
  double framesPerSecond() const { return _framesPerSecond; }
  void setFramesPerSecond(double framesPerSecond);

  void advanceTime(double seconds) override;
  void dispose() override;  // also takes it off its clock

 private:
  void goTo(int frame);
  void show(int frame);
  double length() const { return frameCount() / _framesPerSecond; }

  Frames _frames;
  double _framesPerSecond = 20;
  double _time = 0;  // since the beginning of this pass
  int _current = 0;
  int _jumps = 0;  // tells that a listener has moved the clip
  bool _playing = true;
  bool _loop = true;
  bool _reverse = false;
};

}  // namespace ravelo
