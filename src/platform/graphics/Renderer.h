#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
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
  ADD,    // light: brightens what lies beneath; costs no draw call of its own
  ERASE,  // cuts a hole into a render texture
};

// All that a node inherits from the nodes above it, ready for drawing.
struct DrawState {
  Matrix matrix;   // from the node's own space to pixels of the target
  Rectangle clip;  // in pixels of the target: nothing shows outside it
  // In pixels of the target. From here to the edge of the clip pictures fade out; each corner of a picture
  // has its own opacity, so large ones fade early.
  std::optional<Rectangle> solid;
  float alpha = 1;
  float saturation = 0;  // -1 grey .. 0 as it is
  float brightness = 0;  // added to each channel: -1 black .. 1 white
  Color tint = WHITE;
  BlendMode blend = BlendMode::NORMAL;
  // Shadows: whatever is drawn fills its outline with one colour.
  bool isSilhouette = false;
  Color silhouette = 0x000000;

  // False if nothing of this rectangle (in the node's own space) can show: then skip the work.
  bool shows(const Rectangle& rectangle) const { return matrix.boundsOf(rectangle).intersects(clip); }
  // Lets no more show than this rectangle of the node's own space, on whole pixels.
  void clipTo(const Rectangle& rectangle);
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

  enum class Detail : std::uint8_t {
    ANY_SIZE,  // art that may be drawn much smaller than it is: keeps smaller copies of itself
    ONE_SIZE,  // made for about the size at which it shows
    LETTERS,   // white alone, of which only the opacity is kept
  };
  // Gives the pixels of a picture once more. Phones may take all pictures from a game in the background.
  using Again = std::function<Bitmap()>;
  // Large pictures should bring an `again`; without it a copy of their pixels is kept. Only letters are drawn
  // again by whoever needs them.
  virtual std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap, Detail detail = Detail::ANY_SIZE,
                                                       Again again = {}) = 0;
  // Whether anybody will ever see pictures. If not, their size will do.
  virtual bool showsPictures() const { return true; }
  // Counts how often letters, and what was drawn into targets, have been lost.
  unsigned losses() const { return _losses; }
  // A clear one, to be drawn into.
  virtual std::shared_ptr<TextureSource> createTarget(int width, int height) = 0;

  // A frame: begin, let the layers draw, end.
  void beginFrame(int width, int height, Color background = 0x000000);
  void endFrame();

  // Draws into a texture made by createTarget, at any time, also in the middle of a frame. What it holds
  // stays. Returns the state to draw with: one unit a pixel.
  DrawState beginTarget(const std::shared_ptr<TextureSource>& target);
  void endTarget();
  // Draws what the open frame holds so far once more, a part of it, over a whole texture made by
  // createTarget. Pictures that are narrower than `narrowest` pixels are left out.
  void copyFrame(const std::shared_ptr<TextureSource>& target, const Rectangle& part, double narrowest = 0);

  // Makes room for quads and fills in everything but x, y, u and v. The caller writes these: four vertices a
  // quad, clockwise from its top left corner. Valid until the next call. No texture: plain colour.
  Vertex* addQuads(const TextureSource* texture, int count, const DrawState& state);
  // The common case: a whole picture or a colour, laid over a rectangle of the node's own space. Draws
  // nothing where nothing can show.
  void drawTexture(const Texture& texture, const Rectangle& place, const DrawState& state);
  void drawRectangle(const Rectangle& place, const DrawState& state);
  // From one look at the top to the other at the bottom.
  void drawGradient(const Rectangle& place, const DrawState& top, const DrawState& bottom);
  // A part of a picture, given in layout units of the picture; its cut-off margins count.
  void drawPart(const Texture& texture, const Rectangle& part, const Rectangle& place,
                const DrawState& state);

  // The state that a frame's layers start from: the whole target.
  DrawState frameState() const;
  Statistics statistics() const;
  // Draws the last finished frame once more and gives its pixels; empty if this renderer draws nothing.
  Bitmap readPixels();

 protected:
  struct Batch {
    std::array<const TextureSource*, TEXTURES_PER_BATCH> textures;
    int textureCount;
    BlendMode blend;
    Rectangle clip;  // whole pixels
    std::size_t firstVertex;
    std::size_t vertexCount;
  };
  // What is drawn into one target: the window if none is given.
  struct Pass {
    std::shared_ptr<TextureSource> target;
    int width = 0;
    int height = 0;
    Rectangle part;                   // of all that is drawn: this fills the target
    std::optional<Color> background;  // none: what the target holds stays
    std::span<const Batch> batches;
    std::span<const Vertex> vertices;
  };

  static constexpr int SMALLER_COPIES = 2;  // down to a quarter of the size
  // What a texture takes, whichever renderer makes it.
  static std::size_t bytesOf(int width, int height, Detail detail);

  Renderer();
  virtual void submit(const Pass& pass) = 0;
  // The same, into memory.
  virtual Bitmap capture(const Pass& pass) = 0;

  std::shared_ptr<std::size_t> _textureBytes;
  unsigned _losses = 0;
  int _texturesPerBatch = TEXTURES_PER_BATCH;  // fewer where that is faster

 private:
  // Where a pass begins in the lists below. The frame is the first; a render texture that is drawn in the
  // middle of it comes and goes behind it.
  struct OpenPass {
    std::shared_ptr<TextureSource> target;
    std::size_t firstBatch;
    std::size_t firstVertex;
  };

  Pass closePass();
  std::uint8_t slotFor(const TextureSource* texture, BlendMode blend, const Rectangle& clip);
  Vertex* grow(std::size_t count);
  void fadeEdges(const DrawState& state);
  void drawQuad(const TextureSource* texture, const Rectangle& place, const DrawState& state, float left,
                float top, float right, float bottom);

  int _width = 0;
  int _height = 0;
  Color _background = 0x000000;
  std::vector<OpenPass> _open;
  std::vector<Batch> _batches;
  std::vector<Vertex> _vertices;  // keeps its size from frame to frame
  std::size_t _vertexCount = 0;
  std::vector<std::shared_ptr<const TextureSource>> _inUse;  // until the next frame begins
  int _drawCalls = 0;                                        // of the running frame
  int _quads = 0;
  Statistics _finished;
};

}  // namespace ravelo
