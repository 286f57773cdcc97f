#pragma once

#include <functional>
#include <utility>

#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

// Calls a function once, on the next frame, in the order in which these were made:
//
//   NextFrameEvent(alive([this] { showNextDialog(); }));
//
// It can't be taken back and nobody needs to hold it.
class NextFrameEvent {
 public:
  template <class Function, class... Arguments>
  explicit NextFrameEvent(Function function, Arguments... arguments) {
    Run::device().nextFrame().call(std::bind(std::move(function), std::move(arguments)...));
  }
};

}  // namespace ravelo
