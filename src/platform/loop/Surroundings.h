#pragma once

#include <functional>
#include <memory>

#include "platform/geometry/Rectangle.h"

namespace ravelo {

class Renderer;
class TextureSource;

// The scene stretches only so far. In windows of other shapes its ground goes on to the edges, out of focus:
// the sky above it, the meadow below.
class Surroundings {
 public:
  // `drawScene` draws the scene into its part of the window. It lets no exception out.
  void draw(Renderer& renderer, const Rectangle& scene, int width, int height,
            const std::function<void()>& drawScene);

 private:
  void takeColors(Renderer& renderer, const Rectangle& scene, bool isUpright);

  std::shared_ptr<TextureSource> _window;  // a small copy of it; none where the scene fills the window
  std::shared_ptr<TextureSource> _colors;  // of the scene's two sides
};

}  // namespace ravelo
