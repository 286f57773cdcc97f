#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"

namespace ravelo {

class Container;
class ProgressBar;
class TextField;

// The loading screen: a picture over the whole window and how much of the start is done. It needs nothing
// that has to be loaded, and stays until the first screen of the game is there.
class MobilePreloader : public Lifetime {
 public:
  static void show();
  static void setProgress(int percent);        // more than 100 shows as 100
  static void setText(std::string_view text);  // a word in place of the number
  static void removePreloader();               // fades into what stands behind it

  // The indicator with its number. The callback runs at once.
  static void showProgressMc(const std::function<void()>& callback = {});
  static void hideProgressMc();
  // What stands on it is drawn for 1280 x 720 and goes with it. None once the game is there.
  static std::shared_ptr<Container> preloaderSprite();

 private:
  void build();
  void fit();
  void showValue(double done);  // 0 to 1
  void fadeAway();
  void clear();

  std::shared_ptr<Container> _preloader;
  std::shared_ptr<ProgressBar> _indicator;
  std::shared_ptr<TextField> _text;
  bool _isLeaving = false;
};

}  // namespace ravelo
