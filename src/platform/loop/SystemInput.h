#pragma once

#include <SDL_events.h>

namespace ravelo {

class Device;

// Hands on what the system reports of the window, the mouse, fingers and keys.
class SystemInput {
 public:
  explicit SystemInput(Device& device);

  void poll();

 private:
  void handle(const SDL_Event& event);
  void handleWindow(const SDL_WindowEvent& event);
  void handleKey(const SDL_KeyboardEvent& event);
  void handleMouse(const SDL_Event& event);
  void handleFinger(const SDL_TouchFingerEvent& event);

  Device& _device;
};

}  // namespace ravelo
