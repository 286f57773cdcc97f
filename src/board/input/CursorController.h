#pragma once

#include <memory>
#include <utility>

namespace ravelo {

// What the player's finger does on the board while no booster is in hand: ToolSwapper swaps drops.
class ICursorTool {
 public:
  virtual ~ICursorTool() = default;
  virtual void start() = 0;  // listens to the board
  virtual void stop() = 0;
  virtual void reset() = 0;  // lets go of what was chosen
};

// Has one tool in hand at a time.
class CursorController {
 public:
  // Puts the last tool away. The one that is in hand already starts anew.
  void setTool(std::shared_ptr<ICursorTool> tool) {
    if (!tool) return;
    stop();
    _tool = std::move(tool);
    start();
  }
  const std::shared_ptr<ICursorTool>& tool() const { return _tool; }
  void start() {
    if (_tool) _tool->start();
  }
  void stop() {
    if (_tool) _tool->stop();
  }
  void dispose() {  // puts the tool away for good
    stop();
    _tool.reset();
  }

 private:
  std::shared_ptr<ICursorTool> _tool;
};

}  // namespace ravelo
