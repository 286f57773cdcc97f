#pragma once

#include <functional>
#include <memory>

#include "platform/geometry/Rectangle.h"

namespace ravelo {

class Renderer;
class TextureSource;

// The scene stretches only so far. In windows of other shapes its outermost colours go on to the edges: the
// sky above it, the meadow below.
class Surroundings {
 public:
  // `drawScene` draws the scene into its part of the window. It lets no exception out.
  void draw(Renderer& renderer, const Rectangle& scene, int width, int height,
            const std::function<void()>& drawScene);

 private:
  void takeColors(Renderer& renderer, const Rectangle& scene, bool isUpright);

  std::shared_ptr<TextureSource> _window;  // with the scene in it; none where the scene fills the window
  std::shared_ptr<TextureSource> _colors;  // of the scene's two edges, a line each
};

}  // namespace ravelo
