#pragma once

#include "platform/display/Image.h"

namespace ravelo {

// A wheel of lamps that turns while something is awaited. It needs no asset pack.
class LoaderClip : public Image {
 public:
  LoaderClip();  // turns at once

  void play();
  void stop();

 private:
  void turn();
};

}  // namespace ravelo
