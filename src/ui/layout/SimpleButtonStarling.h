#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "platform/display/Container.h"

namespace ravelo {

// A button with a picture for each of its states: at rest, under the mouse, pressed, and pressed while the
// finger moves. A layout document asks for it by the beginning of their names:
//
//   { "type": "fourStateButton", "name": "btn_mail", "picture": "map_btn_message" }
//
// shows map_btn_message_up, _over, _down and _dragged. On a phone nothing is ever under the mouse: the second
// one shows after a press. SBButton makes it click like any other.
class SimpleButtonStarling : public Container {
 public:
  // What happens to it, in this order. Their data is null.
  static constexpr std::string_view MOUSE_OVER = "SimpleButtonStarling::MOUSE_OVER";
  static constexpr std::string_view MOUSE_OUT = "SimpleButtonStarling::MOUSE_OUT";
  static constexpr std::string_view MOUSE_DOWN = "SimpleButtonStarling::MOUSE_DOWN";
  static constexpr std::string_view DRAG_STARTED = "SimpleButtonStarling::DRAG_STARTED";  // at each move
  static constexpr std::string_view MOUSE_UP = "SimpleButtonStarling::MOUSE_UP";
  static constexpr std::string_view DRAG_FINISHED = "SimpleButtonStarling::DRAG_FINISHED";
  static constexpr std::string_view CLICK = "SimpleButtonStarling::CLICK";  // released on it

  enum class State : std::uint8_t { UP, OVER, DOWN, DRAGGED };

  explicit SimpleButtonStarling(std::string_view pictures);

  State state() const { return _state; }
  // One that is hidden while it is pressed lets go.
  void show(bool visible);

 private:
  void onTouch(const Event& event);
  void changeState(State state);
  void leave();

  std::array<std::shared_ptr<Node>, 4> _pictures;  // by state
  State _state = State::UP;
};

}  // namespace ravelo
