#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/graphics/Gl.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

// Draws with OpenGL ES 3 or desktop OpenGL 3.3, whichever context is current. It must go before its context.
class GlRenderer : public Renderer {
 public:
  // Null if the driver cannot run the game; the reason is written to `error`. Without a display a frame is
  // drawn only when its pixels are read.
  static std::unique_ptr<GlRenderer> create(bool hasDisplay, std::string& error);
  ~GlRenderer() override;

  std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap, Detail detail = Detail::ANY_SIZE,
                                               Again again = {}) override;
  std::shared_ptr<TextureSource> createTarget(int width, int height) override;

  // Makes everything anew after the context was lost and another one has taken its place. Throws
  // std::runtime_error if that can't run the game.
  void restore();

 protected:
  void submit(const Pass& pass) override;
  Bitmap capture(const Pass& pass) override;

 private:
  class Source;

  GlRenderer() = default;
  std::shared_ptr<Source> addSource(const Bitmap& bitmap, Detail detail, Again again);
  bool buildProgram(std::string& error);
  void buildBuffers();
  void growIndexes(std::size_t quads);
  void draw(const Pass& pass, bool upsideDown);
  void bindTextures(const Batch& batch, bool intoTexture) const;

  // Textures may outlive the renderer, but not touch the driver then.
  std::shared_ptr<const Gl> _gl;
  GLuint _program = 0;
  GLint _toDevice = -1;
  GLuint _layout = 0;
  GLuint _vertices = 0;
  GLuint _indexes = 0;
  GLuint _targetBuffer = 0;
  // What frames are read from; it stays as long as they have this size.
  struct Captured {
    GLuint buffer = 0, store = 0;
    int width = 0, height = 0;
  } _captured;
  std::size_t _indexedQuads = 0;
  std::vector<std::weak_ptr<Source>> _sources;
  bool _isSoftware = false;
  bool _hasDisplay = true;
};

}  // namespace ravelo
