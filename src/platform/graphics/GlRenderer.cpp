/*
 * Draws passes, which are lists of textured quads grouped in batches, through one shader program,
 * one vertex buffer and one index buffer. Creation loads the driver's functions, then builds the
 * program and the buffers; after that, frames for the window, for a texture and for reading back
 * all go through the same drawing method and differ in the framebuffer bound before it. The
 * renderer owns the function table and keeps weak pointers to its textures, so that it can fill
 * them again in a new context. The textures in turn hold the table weakly. All of this needs the
 * context to be current.
 */
#include "platform/graphics/GlRenderer.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <utility>
#include <vector>

namespace ravelo {
namespace {

// Takes the next larger copy of a picture a little earlier than usual. Not by half a step: then art shown at
// half its size, as in a window of 1280 x 720, would waver between two copies.
constexpr const char* SHARPER = "-0.4";

// The locations must match the field numbers in buildBuffers. toDevice holds a scale in xy and a
// shift in zw, set by draw for each pass. Tone, light and slot are flat, so they reach the
// fragments without being blended between corners.
constexpr const char* VERTEX_SHADER = R"(
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 texel;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 tone;
layout(location = 4) in uint slot;
layout(location = 5) in float light;
uniform vec4 toDevice;
out vec2 texelHere;
out vec4 tintHere;
flat out vec3 toneHere;
flat out uint slotHere;
void main() {
  gl_Position = vec4(place * toDevice.xy + toDevice.zw, 0.0, 1.0);
  texelHere = texel;
  tintHere = tint;
  toneHere = vec3(tone, light);
  slotHere = slot;
}
)";

// All four corners of a quad carry the same slot, so neighbouring pixels always take the same branch.
constexpr const char* FRAGMENT_SHADER = R"(
uniform sampler2D pictures[8];
in vec2 texelHere;
in vec4 tintHere;
flat in vec3 toneHere;
flat in uint slotHere;
out vec4 color;

vec4 look() {
#if TEXTURES == 1
  return slotHere % 16u == 0u ? texture(pictures[0], texelHere, SHARPER) : vec4(1.0);
#else
  switch (slotHere & 15u) {
    case 0u: return texture(pictures[0], texelHere, SHARPER);
    case 1u: return texture(pictures[1], texelHere, SHARPER);
    case 2u: return texture(pictures[2], texelHere, SHARPER);
    case 3u: return texture(pictures[3], texelHere, SHARPER);
    case 4u: return texture(pictures[4], texelHere, SHARPER);
    case 5u: return texture(pictures[5], texelHere, SHARPER);
    case 6u: return texture(pictures[6], texelHere, SHARPER);
    case 7u: return texture(pictures[7], texelHere, SHARPER);
  }
  return vec4(1.0);
#endif
}

void main() {
  vec4 seen = look();
  if (slotHere >= 16u) seen = vec4(seen.a);
  seen *= tintHere;
  float grey = dot(seen.rgb, vec3(0.299, 0.587, 0.114));
  seen.rgb = mix(seen.rgb, vec3(grey), -toneHere.x);
  seen.rgb = clamp(seen.rgb + toneHere.y * seen.a, 0.0, seen.a);
  color = vec4(seen.rgb, seen.a * (1.0 - toneHere.z));
}
)";

// With a buffer bound, OpenGL reads its pointer arguments as distances in bytes from the buffer's
// start.
const void* offset(std::size_t bytes) {
  return reinterpret_cast<const void*>(bytes);
}

}  // namespace

// A texture in the driver. Its size and byte count are fixed in the base class, while _id changes
// when a new context makes it again.
class GlRenderer::Source : public TextureSource {
 public:
  Source(const std::shared_ptr<const Gl>& gl, const Bitmap& bitmap, Detail detail, bool isSoftware,
         std::shared_ptr<std::size_t> counter, Again again)
      : TextureSource(bitmap.width(), bitmap.height(), bytesOf(bitmap.width(), bitmap.height(), detail),
                      std::move(counter)),
        _gl(gl),
        _detail(detail),
        _isSoftware(isSoftware),
        _again(std::move(again)) {
    // Has to run in the body, once the members are set: make reads _detail and _isSoftware, and
    // for letters it calls update, which locks _gl.
    make(*gl, bitmap);
  }
  ~Source() override {
    // Once the renderer is gone the lock fails, and the name is left to vanish with its context.
    if (const auto gl = _gl.lock()) gl->deleteTextures(1, &_id);
  }

  // In a new context, which knows nothing of the old one's textures.
  void makeAgain(const Gl& gl) {
    // Without _again, or if it returns a picture of another size, the texture comes back clear in
    // its old size, since width() and height() cannot change. make overwrites _id without deleting
    // it, because the old name means nothing in the new context.
    const Bitmap bitmap = _again ? _again() : Bitmap();
    const bool fits = bitmap.width() == width() && bitmap.height() == height();
    make(gl, fits ? bitmap : Bitmap(width(), height()));
  }

  // Cuts the picture to the part that lies within the texture and sends only its opacities, the
  // one channel that a LETTERS texture stores. A picture 10 wide at x = -3 gives left = 3 and
  // width = 7, written from column 0; at x = 250 in a texture 256 wide, the first 6 columns
  // remain.
  void update(const Bitmap& bitmap, int x, int y) override {
    const auto gl = _gl.lock();
    const int left = std::max(0, -x);
    const int top = std::max(0, -y);
    const int width = std::min(bitmap.width(), this->width() - x) - left;
    const int height = std::min(bitmap.height(), this->height() - y) - top;
    if (!gl || width <= 0 || height <= 0) return;
    std::vector<std::uint8_t> opacities;
    for (int row = top; row < top + height; ++row)
      for (int column = left; column < left + width; ++column)
        opacities.push_back(bitmap.at(column, row)[3]);
    bind(*gl);
    // The rows are packed without gaps, but OpenGL expects each to start at a multiple of four
    // bytes. A row of 7 would be read as 8, which slants the picture and runs past the end of the
    // vector. The usual value is put back afterwards for the other uploads.
    gl->pixelStorei(GL_UNPACK_ALIGNMENT, 1);
    gl->texSubImage2D(GL_TEXTURE_2D, 0, x + left, y + top, width, height, GL_RED, GL_UNSIGNED_BYTE,
                      opacities.data());
    gl->pixelStorei(GL_UNPACK_ALIGNMENT, 4);
  }

  void bind(const Gl& gl) const { gl.bindTexture(GL_TEXTURE_2D, _id); }
  GLuint id() const { return _id; }

 private:
  void make(const Gl& gl, const Bitmap& bitmap) {
    gl.genTextures(1, &_id);
    bind(gl);
    gl.texParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.texParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    gl.texParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Told beforehand that smaller copies will follow, drivers make room for all at once. Else they move the
    // picture each time that one comes.
    const bool hasCopies = _detail == Detail::ANY_SIZE;
    // The mipmap filters below need the levels up to this one, so the loop at the end has to load
    // just as many.
    gl.texParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, hasCopies ? SMALLER_COPIES : 0);
    // In software only the nearest copy is read, which spares mixing two of them for every pixel.
    gl.texParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                     !hasCopies    ? GL_LINEAR
                     : _isSoftware ? GL_LINEAR_MIPMAP_NEAREST
                                   : GL_LINEAR_MIPMAP_LINEAR);
    if (_detail == Detail::LETTERS) {
      // Reading any channel gives the stored opacity, so a letter looks like a white picture
      // multiplied by its opacity, and the tint can colour it.
      for (const GLenum channel :
           {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
        gl.texParameteri(GL_TEXTURE_2D, channel, GL_RED);
      // The null pointer only reserves room. The bitmap is as large as the texture here, so update
      // then fills the whole of it.
      gl.texImage2D(GL_TEXTURE_2D, 0, GL_R8, width(), height(), 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
      return update(bitmap, 0, 0);
    }
    load(gl, 0, bitmap);
    if (!hasCopies) return;
    // Each level is halved from the one before: a picture 512 wide puts a copy 256 wide in level
    // 1.
    Bitmap copy = bitmap.halved();
    for (int level = 1; level <= SMALLER_COPIES; ++level, copy = copy.halved())
      load(gl, level, copy);
  }
  static void load(const Gl& gl, int level, const Bitmap& bitmap) {
    gl.texImage2D(GL_TEXTURE_2D, level, GL_RGBA8, bitmap.width(), bitmap.height(), 0, GL_RGBA,
                  GL_UNSIGNED_BYTE, bitmap.pixels());
  }

  std::weak_ptr<const Gl> _gl;
  const Detail _detail;
  const bool _isSoftware;
  const Again _again;  // none for what is clear in a new context
  GLuint _id = 0;
};

// The order matters: the shader text contains _texturesPerBatch, so the kind of device must be
// known before buildProgram. On failure the half-built renderer is destroyed on return, which its
// destructor allows for.
std::unique_ptr<GlRenderer> GlRenderer::create(bool hasDisplay, std::string& error) {
  std::unique_ptr<GlRenderer> renderer(new GlRenderer);
  renderer->_hasDisplay = hasDisplay;
  const auto gl = std::make_shared<Gl>();
  if (!gl->load()) {
    error = "The graphics driver is older than OpenGL ES 3";
    return nullptr;
  }
  // Set only after loading has worked, so that the destructor never calls through an incomplete
  // table.
  renderer->_gl = gl;
  // A processor that stands in for a graphics device looks at every texture of a batch for every pixel.
  const std::string device = reinterpret_cast<const char*>(gl->getString(GL_RENDERER));
  for (const char* name : {"llvmpipe", "softpipe", "SwiftShader"})
    if (device.find(name) != std::string::npos) renderer->_isSoftware = true;
  if (renderer->_isSoftware) renderer->_texturesPerBatch = 1;
  if (!renderer->buildProgram(error)) return nullptr;
  renderer->buildBuffers();
  return renderer;
}

GlRenderer::~GlRenderer() {
  // There is no table if loading failed. If the shader failed, the names not yet made are 0, which
  // the delete functions ignore.
  if (!_gl) return;
  _gl->deleteProgram(_program);
  _gl->deleteVertexArrays(1, &_layout);
  for (const GLuint buffer : {_vertices, _indexes})
    _gl->deleteBuffers(1, &buffer);
  _gl->deleteFramebuffers(1, &_targetBuffer);
  _gl->deleteFramebuffers(1, &_captured.buffer);
  _gl->deleteRenderbuffers(1, &_captured.store);
}

bool GlRenderer::buildProgram(std::string& error) {
  const Gl& gl = *_gl;
  const std::string version = reinterpret_cast<const char*>(gl.getString(GL_VERSION));
  const bool isEs = version.find("OpenGL ES") != std::string::npos;
  // The version has to be the first line of a shader, so this text goes before both bodies. OpenGL
  // ES also demands a precision for floats in the fragment shader, which has no default there.
  const std::string head =
      std::string(isEs ? "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                       : "#version 330 core\n") +
      "#define SHARPER " + SHARPER + "\n#define TEXTURES " + std::to_string(_texturesPerBatch) + "\n";
  _program = gl.createProgram();
  for (const auto& [kind, body] :
       {std::pair{GL_VERTEX_SHADER, VERTEX_SHADER}, {GL_FRAGMENT_SHADER, FRAGMENT_SHADER}}) {
    const std::string text = head + body;
    const char* source = text.c_str();
    const GLuint shader = gl.createShader(static_cast<GLenum>(kind));
    gl.shaderSource(shader, 1, &source, nullptr);
    gl.compileShader(shader);
    GLint works = 0;
    gl.getShaderiv(shader, GL_COMPILE_STATUS, &works);
    if (!works) {
      char log[1024] = "";
      gl.getShaderInfoLog(shader, sizeof log, nullptr, log);
      error = std::string("The graphics driver refuses the shader: ") + log;
      gl.deleteShader(shader);
      return false;
    }
    gl.attachShader(_program, shader);
    // Only marks the shader: it lives on while it is attached and goes with the program.
    gl.deleteShader(shader);
  }
  gl.linkProgram(_program);
  GLint works = 0;
  gl.getProgramiv(_program, GL_LINK_STATUS, &works);
  if (!works) {
    char log[1024] = "";
    gl.getProgramInfoLog(_program, sizeof log, nullptr, log);
    error = std::string("The graphics driver refuses the shader: ") + log;
    return false;
  }
  // Uniforms are set on the program in use, so this comes before uniform1iv.
  gl.useProgram(_program);
  _toDevice = gl.getUniformLocation(_program, "toDevice");
  // Ties pictures[n] to texture unit n, the order in which bindTextures fills the units.
  const GLint units[TEXTURES_PER_BATCH] = {0, 1, 2, 3, 4, 5, 6, 7};
  gl.uniform1iv(gl.getUniformLocation(_program, "pictures"), TEXTURES_PER_BATCH, units);
  return true;
}

// The vertex array object remembers the index buffer and the source of each field, so both buffers
// are bound after it and before the fields are described. It does not remember the GL_ARRAY_BUFFER
// binding itself, which is why draw binds _vertices again before uploading.
void GlRenderer::buildBuffers() {
  const Gl& gl = *_gl;
  gl.genVertexArrays(1, &_layout);
  gl.genBuffers(1, &_vertices);
  gl.genBuffers(1, &_indexes);
  gl.genFramebuffers(1, &_targetBuffer);
  gl.bindVertexArray(_layout);
  gl.bindBuffer(GL_ARRAY_BUFFER, _vertices);
  gl.bindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexes);
  const auto field = [&](GLuint index, int count, GLenum type, std::size_t at) {
    gl.enableVertexAttribArray(index);
    // Whatever is not a float is scaled: an unsigned byte of 255 arrives as 1.0, a signed one of
    // -127 as -1.0. A saturation of -127 therefore turns the colour fully grey.
    gl.vertexAttribPointer(index, count, type, type != GL_FLOAT, sizeof(Vertex), offset(at));
  };
  field(0, 2, GL_FLOAT, offsetof(Vertex, x));
  field(1, 2, GL_FLOAT, offsetof(Vertex, u));
  field(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, tint));
  field(3, 2, GL_BYTE, offsetof(Vertex, saturation));
  gl.enableVertexAttribArray(4);
  // The slot stays a whole number, because the shader takes it apart: the low four bits choose the
  // picture, and from 16 on only its opacity is used. With eight textures a batch, slot 18 is the
  // opacity of picture 2, while slot 8 names no picture and gives plain white to tint.
  gl.vertexAttribIPointer(4, 1, GL_UNSIGNED_BYTE, sizeof(Vertex), offset(offsetof(Vertex, slot)));
  // A light of 255 makes the written alpha 0. Blending then keeps all that was there and adds the
  // colour to it.
  field(5, 1, GL_UNSIGNED_BYTE, offsetof(Vertex, light));
}

std::shared_ptr<TextureSource> GlRenderer::createTexture(const Bitmap& bitmap, Detail detail, Again again) {
  // Unless the caller can supply the picture again, a copy of it is kept as long as the texture
  // lives, for restore. Letters get no such copy and come back clear.
  if (!again && detail != Detail::LETTERS) again = [bitmap] { return bitmap; };
  return addSource(bitmap, detail, std::move(again));
}

std::shared_ptr<TextureSource> GlRenderer::createTarget(int width, int height) {
  return addSource(Bitmap(width, height), Detail::ONE_SIZE, {});
}

std::shared_ptr<GlRenderer::Source> GlRenderer::addSource(const Bitmap& bitmap, Detail detail, Again again) {
  auto source = std::make_shared<Source>(_gl, bitmap, detail, _isSoftware, _textureBytes, std::move(again));
  // Entries of textures that are gone are dropped whenever a new one comes, so the list does not
  // grow with every texture ever made.
  std::erase_if(_sources, [](const auto& earlier) { return earlier.expired(); });
  _sources.push_back(source);
  return source;
}

// The old names died with their context, so they are replaced without being deleted. The function
// table and the choice made for software devices stay as they are.
void GlRenderer::restore() {
  ++_losses;
  std::string problem;
  if (!buildProgram(problem)) throw std::runtime_error(problem);
  buildBuffers();
  // Both lines forget what the old context held. With the old count, growIndexes would take the
  // new, empty index buffer for a filled one; with the old names, capture would bind a framebuffer
  // that no longer exists.
  _captured = {};
  _indexedQuads = 0;
  for (const auto& living : _sources)
    if (const auto source = living.lock()) source->makeAgain(*_gl);
}

// Writes the indexes for quads as two triangles each: 0 1 2 and 0 2 3, then 4 5 6 and 4 6 7. They
// are the same for every pass, so the buffer is refilled only when it is too short, and at least
// doubles: after 4096 quads, a pass of 4097 makes room for 8192. _layout must be bound, as it
// holds the index buffer.
void GlRenderer::growIndexes(std::size_t quads) {
  if (quads <= _indexedQuads) return;
  _indexedQuads = std::max(quads, std::max<std::size_t>(4096, _indexedQuads * 2));
  std::vector<std::uint32_t> indexes;
  indexes.reserve(_indexedQuads * 6);
  for (std::uint32_t first = 0; first < _indexedQuads * 4; first += 4)
    indexes.insert(indexes.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
  _gl->bufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexes.size() * sizeof indexes[0]),
                  indexes.data(), GL_STATIC_DRAW);
}

void GlRenderer::submit(const Pass& pass) {
  const Gl& gl = *_gl;
  if (!pass.target) {
    // Drivers put off frames that are never shown, until hundreds of them are drawn at once.
    if (!_hasDisplay) return;
    gl.bindFramebuffer(GL_FRAMEBUFFER, 0);
    draw(pass, true);
    return;
  }
  // One framebuffer serves all targets, each attached in its turn. The cast relies on the target
  // having been made by this renderer.
  gl.bindFramebuffer(GL_FRAMEBUFFER, _targetBuffer);
  gl.framebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                          static_cast<const Source&>(*pass.target).id(), 0);
  draw(pass, false);
}

// Textures begin with their top row, the window with its bottom row.
void GlRenderer::draw(const Pass& pass, bool upsideDown) {
  const Gl& gl = *_gl;
  gl.viewport(0, 0, pass.width, pass.height);
  // Clearing respects the scissor, which an earlier pass left switched on with its last clip.
  gl.disable(GL_SCISSOR_TEST);
  if (pass.background) {
    const auto channel = [](std::uint32_t value) { return static_cast<float>(value) / 255; };
    gl.clearColor(channel(redOf(*pass.background)), channel(greenOf(*pass.background)),
                  channel(blueOf(*pass.background)), 1);
    gl.clear(GL_COLOR_BUFFER_BIT);
  }
  if (pass.batches.empty()) return;

  gl.useProgram(_program);
  gl.bindVertexArray(_layout);
  gl.bindBuffer(GL_ARRAY_BUFFER, _vertices);
  growIndexes(pass.vertices.size() / 4);
  gl.bufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(pass.vertices.size_bytes()), pass.vertices.data(),
                GL_STREAM_DRAW);
  const Rectangle& part = pass.part;
  // Maps the part of the scene onto the range from -1 to 1. For a part at 0, 0 of 1280 x 720 in
  // the window, y is -2/720 and the shift 1: place 0 lands on 1, the upper edge, and 720 on -1.
  const double x = 2 / part.width, y = (upsideDown ? -2 : 2) / part.height;
  gl.uniform4f(_toDevice, static_cast<float>(x), static_cast<float>(y), static_cast<float>(-1 - part.x * x),
               static_cast<float>((upsideDown ? 1 : -1) - part.y * y));
  gl.enable(GL_SCISSOR_TEST);
  gl.enable(GL_BLEND);

  // The order of the batches counts, as each blends with what the earlier ones left. ERASE drops
  // its own colour and only fades what is there by its opacity.
  for (const Batch& batch : pass.batches) {
    bindTextures(batch, pass.target != nullptr);
    // Colours come multiplied by their alpha.
    gl.blendFunc(batch.blend == BlendMode::ERASE ? GL_ZERO : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Edges are rounded, not widths, so clips that share an edge also share it in pixels. With
    // 1280 units on 1920 pixels, a clip from 101 to 200 runs from 152 to 300.
    const auto across = [&](double place) {
      return static_cast<int>(std::lround((place - part.x) * pass.width / part.width));
    };
    const auto down = [&](double place) {
      return static_cast<int>(std::lround((place - part.y) * pass.height / part.height));
    };
    const int left = across(batch.clip.x);
    const int top = down(batch.clip.y);
    const int width = across(batch.clip.right()) - left;
    const int height = down(batch.clip.bottom()) - top;
    // The window counts its rows from the bottom: with 720 rows, a clip 50 high at 100 from the
    // top starts at 570.
    gl.scissor(left, upsideDown ? pass.height - top - height : top, width, height);
    // Four vertices stand for six indexes, so a batch has to begin at a multiple of four. First
    // vertex 8 is quad 2, index 12, byte 48.
    gl.drawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.vertexCount / 4 * 6), GL_UNSIGNED_INT,
                    offset(batch.firstVertex / 4 * 6 * sizeof(std::uint32_t)));
  }
  // Textures made or updated later are then bound to unit 0, not to the last one visited.
  gl.activeTexture(GL_TEXTURE0);
}

// The casts need textures made by this renderer.
void GlRenderer::bindTextures(const Batch& batch, bool intoTexture) const {
  for (int unit = 0; unit < TEXTURES_PER_BATCH; ++unit) {
    _gl->activeTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    if (unit < batch.textureCount)
      static_cast<const Source*>(batch.textures[std::size_t(unit)])->bind(*_gl);
    else if (intoTexture)
      _gl->bindTexture(GL_TEXTURE_2D, 0);  // it may be the target itself, left from an earlier batch
  }
}

// Draws into a buffer of its own, so it works without a display. The top row goes first, as in a
// Bitmap, and readPixels returns the rows in that order, so nothing has to be flipped.
Bitmap GlRenderer::capture(const Pass& pass) {
  const Gl& gl = *_gl;
  if (!_captured.buffer) {
    gl.genFramebuffers(1, &_captured.buffer);
    gl.genRenderbuffers(1, &_captured.store);
  }
  gl.bindFramebuffer(GL_FRAMEBUFFER, _captured.buffer);
  // Storage is made anew only when the size changes; the zeros of a fresh _captured force it the
  // first time.
  if (_captured.width != pass.width || _captured.height != pass.height) {
    gl.bindRenderbuffer(GL_RENDERBUFFER, _captured.store);
    gl.renderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, pass.width, pass.height);
    gl.framebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _captured.store);
    _captured.width = pass.width;
    _captured.height = pass.height;
  }
  draw(pass, false);
  Bitmap bitmap(pass.width, pass.height);
  gl.readPixels(0, 0, pass.width, pass.height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels());
  gl.bindFramebuffer(GL_FRAMEBUFFER, 0);
  return bitmap;
}

}  // namespace ravelo
