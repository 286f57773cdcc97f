#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

class Container;
class Node;

// The curtain before everything while one screen takes another's place.
//
//   ScreenLoader::show([this] { changeScreens(); ScreenLoader::hide(); });
//
// It falls in half a second, stays long enough to be looked at, and rises once everybody who has shown it
// has hidden it again.
class ScreenLoader : public Lifetime {
 public:
  // The callback comes when the curtain has been looked at. `whenCovered` comes before it, as soon as nothing
  // behind the curtain can be seen any more: the time for work that takes long.
  static void show(std::function<void()> callback = {}, std::function<void()> whenCovered = {});
  static void hide();
  // For work that comes later than the callback: does it, then hides the curtain, even if the work fails.
  static void hideAfter(const std::function<void()>& work);
  // Whether it covers the screen, or is about to. A dialog beneath it can't be read.
  static bool isDown();
  // Seconds that the curtain takes to rise; 0 while there is none.
  static double timeToRise();

 private:
  enum class State : std::uint8_t { HIDDEN, IN_SHOW, COVERS, SHOWED, IN_HIDE };

  void open();
  void fit();
  void onOpaque();
  void onShowed();
  void call(const std::function<void()>& callback);
  void riseIfFree();
  void moveDecor(bool isComing);
  void fade(double alpha, std::function<void()> whenDone);

  std::shared_ptr<Container> _curtain;  // none while it is hidden
  std::shared_ptr<Node> _stage, _backdrop;
  std::vector<std::function<void()>> _whenCovered, _callbacks;
  int _holds = 0;
  State _state = State::HIDDEN;
};

}  // namespace ravelo
