#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/geometry/Color.h"
#include "platform/geometry/Matrix.h"
#include "platform/geometry/Rectangle.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Texture.h"

namespace ravelo {

// How a picture mixes with what lies beneath it.
enum class BlendMode : std::uint8_t {
  NORMAL,
  ADD,       // light: brightens what lies beneath; costs no draw call of its own
  MULTIPLY,  // darkens
  SCREEN,    // brightens softly
  ERASE,     // cuts a hole into a render texture
};

// All that a node inherits from the nodes above it, ready for drawing.
struct DrawState {
  Matrix matrix;   // from the node's own space to pixels of the target
  Rectangle clip;  // in pixels of the target: nothing shows outside it
  float alpha = 1;
  float saturation = 0;  // -1 grey .. 0 as it is
  float brightness = 0;  // added to each channel: -1 black .. 1 white
  Color tint = WHITE;
  BlendMode blend = BlendMode::NORMAL;
  bool silhouette = false;  // only the outline of what is drawn counts, filled with the tint

  // False if nothing of this rectangle (in the node's own space) can show: then skip the work.
  bool shows(const Rectangle& rectangle) const { return matrix.boundsOf(rectangle).intersects(clip); }
};

// The one vertex format. Colours are multiplied by the opacity.
struct Vertex {
  float x, y;  // pixels of the target
  float u, v;  // 0 to 1 across the texture source
  std::array<std::uint8_t, 4> tint;
  std::int8_t saturation;  // -127 to 127
  std::int8_t brightness;
  std::uint8_t slot;   // which of the batch's textures
  std::uint8_t light;  // 255: adds to what lies beneath
};

// Draws batches of textured quads.
//
// One vertex format and one shader serve the whole game. A batch binds up to eight textures at once, so
// pictures from several atlases, tinted, greyed, brightened and glowing ones share a draw call. Another clip
// or blend mode starts a new batch. All batches of a frame are built in plain memory and handed to the
// device at its end; CountingRenderer leaves that last step out.
class Renderer {
 public:
  static constexpr int TEXTURES_PER_BATCH = 8;

  struct Statistics {  // of the last finished frame; textures as of now
    int drawCalls = 0;
    int quads = 0;
    std::size_t textureBytes = 0;
  };

  virtual ~Renderer();
  Renderer(const Renderer&) = delete;
  Renderer& operator=(const Renderer&) = delete;

  virtual std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap) = 0;
  // A clear one, to be drawn into.
  virtual std::shared_ptr<TextureSource> createTarget(int width, int height) = 0;

  // A frame: begin, let the layers draw, end.
  void beginFrame(int width, int height, Color background = BLACK);
  void endFrame();

  // Draws into a texture made by createTarget, at any time, also in the middle of a frame. What it holds
  // stays. Returns the state to draw with: one unit a pixel.
  DrawState beginTarget(const std::shared_ptr<TextureSource>& target);
  void endTarget();

  // Makes room for quads and fills in everything but x, y, u and v. The caller writes these: four vertices a
  // quad, clockwise from its top left corner. Valid until the next call. No texture: plain colour.
  Vertex* addQuads(const TextureSource* texture, int count, const DrawState& state);
  // The common case: a whole picture or a colour, laid over a rectangle of the node's own space. Draws
  // nothing where nothing can show.
  void drawTexture(const Texture& texture, const Rectangle& place, const DrawState& state);
  void drawRectangle(const Rectangle& place, const DrawState& state);

  // The state that a frame's layers start from: the whole target.
  DrawState frameState() const;
  Statistics statistics() const;
  // The last finished frame. Empty if the renderer draws nothing.
  virtual Bitmap readPixels() = 0;

 protected:
  struct Batch {
    std::array<const TextureSource*, TEXTURES_PER_BATCH> textures;
    int textureCount;
    BlendMode blend;
    Rectangle clip;  // whole pixels
    std::size_t firstVertex;
    std::size_t vertexCount;
  };
  struct Pass {
    std::shared_ptr<TextureSource> target;  // none: the window
    int width;
    int height;
    Color background;
    std::size_t firstBatch;
    std::size_t firstVertex;
  };

  Renderer();
  // Hands everything that was added since the pass began to the device.
  virtual void submit(const Pass& pass, const Batch* batches, std::size_t batchCount, const Vertex* vertices,
                      std::size_t vertexCount) = 0;

  std::shared_ptr<std::size_t> _textureBytes;

 private:
  void endPass();
  Batch& batchFor(const TextureSource* texture, const DrawState& state, std::uint8_t& slot);

  std::vector<Pass> _passes;  // the frame, and render textures drawn in the middle of it
  std::vector<Batch> _batches;
  std::vector<Vertex> _vertices;
  std::size_t _vertexCount = 0;  // the memory stays from frame to frame
  Statistics _running;
  Statistics _finished;
};

}  // namespace ravelo
