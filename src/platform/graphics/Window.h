#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/geometry/Point.h"

struct SDL_Window;

namespace ravelo {

class GlRenderer;
class Renderer;

// The game's window, or the whole screen of a phone, with the renderer that draws into it.
//
// With SDL_VIDEODRIVER=offscreen it works without any display: a frame is then drawn when somebody reads it.
class Window {
 public:
  struct Options {
    std::string title = "Ravelo";
    int width = 1280;  // less on a smaller screen
    int height = 720;
  };

  // Null if there is no display or no usable graphics driver; the reason is written to `error`.
  static std::unique_ptr<Window> open(const Options& options, std::string* error = nullptr);
  ~Window();
  Window(const Window&) = delete;
  Window& operator=(const Window&) = delete;

  Renderer& renderer() const;

  // Phones may take the graphics context from a game in the background and give it another one. Makes all
  // pictures anew, but for those that the game has drawn itself, such as a RenderTexture: the device raises
  // PICTURES_LOST for them, before the next frame is drawn. Throws std::runtime_error if the driver can't.
  void restoreContext();
  static constexpr std::string_view PICTURES_LOST = "picturesLost";

  // In pixels; on dense screens more than the system's own units.
  int width() const;
  int height() const;
  // From the units in which the system reports the mouse.
  Point toPixels(Point systemPoint) const;
  void resize(int width, int height);  // in system units
  bool isFullScreen() const;
  void setFullScreen(bool fullScreen);  // the system may refuse

  // Begins a frame of the window's present size. Between the two calls the layers draw.
  void beginFrame();
  // Ends it and shows it.
  void endFrame();

  SDL_Window* handle() const { return _window; }

 private:
  Window() = default;
  bool create(const Options& options, std::string& problem);

  SDL_Window* _window = nullptr;
  void* _context = nullptr;
  std::unique_ptr<GlRenderer> _renderer;
};

}  // namespace ravelo
