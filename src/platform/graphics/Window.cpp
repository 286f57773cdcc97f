#include "platform/graphics/Window.h"

#include <SDL.h>

#include <algorithm>
#include <string_view>

#include "platform/graphics/GlRenderer.h"

namespace ravelo {
namespace {

struct Context {
  int profile, major, minor;
};

constexpr int TITLE_BAR = 40;  // about as high as it is anywhere

// As large as wanted, but no larger than the screen, and of the wanted shape.
SDL_Point fittingSize(const Window::Options& options) {
  SDL_Rect screen;
  if (SDL_GetDisplayUsableBounds(0, &screen) != 0) return {options.width, options.height};
  const double fit = std::min({1.0, static_cast<double>(screen.w) / options.width,
                               static_cast<double>(screen.h - TITLE_BAR) / options.height});
  return {static_cast<int>(options.width * fit), static_cast<int>(options.height * fit)};
}

constexpr Context CONTEXTS[] = {{SDL_GL_CONTEXT_PROFILE_ES, 3, 0}, {SDL_GL_CONTEXT_PROFILE_CORE, 3, 3}};

}  // namespace

std::unique_ptr<Window> Window::open(const Options& options, std::string* error) {
  std::string problem;
  std::unique_ptr<Window> window(new Window);
  if (window->create(options, problem)) return window;
  if (error) *error = problem;
  return nullptr;
}

// The driver stays loaded until the program ends, ready for the next window.
bool Window::create(const Options& options, std::string& problem) {
  // Some drivers keep shaders in a file that they map into memory, and a full disk then ends the program. The
  // game's one small shader needs no such help.
  SDL_setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    problem = SDL_GetError();
    return false;
  }
  // Without a display the system draws for nobody. That is only for those who have asked for it.
  const bool hasDisplay = SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
  if (!hasDisplay && !SDL_getenv("SDL_VIDEODRIVER")) {
    problem = "no screen found";
    return false;
  }
  const SDL_Point size = hasDisplay ? fittingSize(options) : SDL_Point{options.width, options.height};
  for (const Context& wanted : CONTEXTS) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, wanted.profile);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, wanted.major);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, wanted.minor);
    _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x,
                               size.y, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (_window) _context = SDL_GL_CreateContext(_window);
    if (_context) break;
    problem = SDL_GetError();
    if (_window) SDL_DestroyWindow(_window);
    _window = nullptr;
  }
  if (!_context) return false;
  SDL_GL_LoadLibrary(nullptr);  // counts its users: one that never leaves
  SDL_GL_SetSwapInterval(1);    // a frame is never shown half
  _renderer = GlRenderer::create(hasDisplay, problem);
  return _renderer != nullptr;
}

Window::~Window() {
  _renderer.reset();
  if (_context) SDL_GL_DeleteContext(_context);
  if (_window) SDL_DestroyWindow(_window);
}

Renderer& Window::renderer() const {
  return *_renderer;
}

void Window::restoreContext() {
  _context = SDL_GL_GetCurrentContext();
  SDL_GL_SetSwapInterval(1);
  _renderer->restore();
}

int Window::width() const {
  int width = 0;
  SDL_GL_GetDrawableSize(_window, &width, nullptr);
  return width;
}

int Window::height() const {
  int height = 0;
  SDL_GL_GetDrawableSize(_window, nullptr, &height);
  return height;
}

Point Window::toPixels(Point systemPoint) const {
  int across = 0;
  int down = 0;
  SDL_GetWindowSize(_window, &across, &down);
  if (across <= 0 || down <= 0) return systemPoint;
  return {systemPoint.x * width() / across, systemPoint.y * height() / down};
}

void Window::resize(int width, int height) {
  SDL_SetWindowSize(_window, width, height);
}

bool Window::isFullScreen() const {
  return SDL_GetWindowFlags(_window) & SDL_WINDOW_FULLSCREEN;
}

void Window::setFullScreen(bool fullScreen) {
  SDL_SetWindowFullscreen(_window, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Window::beginFrame() {
  _renderer->beginFrame(width(), height());
}

void Window::endFrame() {
  _renderer->endFrame();
  SDL_GL_SwapWindow(_window);
}

}  // namespace ravelo
