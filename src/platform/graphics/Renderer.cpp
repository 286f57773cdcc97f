/*
 * Collects draw calls as batches of quads in plain memory and hands them to submit() whenever a
 * frame or a target ends. Drawing runs through drawQuad to addQuads, which lets slotFor choose the
 * batch and then grow make the room, before the corners are written. Open passes form a stack in
 * _open that shares the two lists _batches and _vertices: a target's quads lie behind those of the
 * frame and are cut off again when it ends. So drawing needs an open pass, and each beginTarget
 * its endTarget before the pass around it goes on.
 */
#include "platform/graphics/Renderer.h"

#include <algorithm>
#include <cmath>

namespace ravelo {
namespace {

constexpr std::uint8_t PLAIN = Renderer::TEXTURES_PER_BATCH;  // the slot of quads without a texture
// A flag above the slots, which reach from 0 to 8 and fit into four bits: a silhouette cut from
// slot 3 gets 0x13.
constexpr std::uint8_t SILHOUETTE = 0x10;

std::int8_t packSigned(float value) {
  // Clamped first, so -1 becomes -127 and the range stays even on both sides; 0.5 becomes 64.
  return static_cast<std::int8_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 127));
}

// Light is drawn like any picture, only that it covers nothing: so it shares a batch with the others.
BlendMode deviceMode(BlendMode blend) {
  // The difference lives on in the vertex, where vertexFor sets `light` to 255.
  return blend == BlendMode::ADD ? BlendMode::NORMAL : blend;
}

bool isTurned(const Matrix& matrix) {
  // Moving and scaling leave b and c at zero, and the sides then run along the pixel rows. A
  // quarter turn counts as turned.
  return matrix.b != 0 || matrix.c != 0;
}

Vertex vertexFor(const DrawState& state, std::uint8_t slot) {
  const Color tint = state.isSilhouette ? state.silhouette : state.tint;
  const float alpha = std::clamp(state.alpha, 0.0f, 1.0f);
  const auto channel = [&](std::uint32_t value) {
    // Adding a half rounds to the nearest: 255 at an alpha of 0.5 becomes 128.
    return static_cast<std::uint8_t>(static_cast<float>(value) * alpha + 0.5f);
  };
  Vertex vertex{};
  vertex.tint = {channel(redOf(tint)), channel(greenOf(tint)), channel(blueOf(tint)), channel(255)};
  vertex.slot = slot;
  vertex.light = state.blend == BlendMode::ADD ? 255 : 0;
  // A silhouette leaves saturation and brightness at zero, so its colour shows unchanged.
  if (state.isSilhouette) {
    vertex.slot |= SILHOUETTE;
  } else {
    vertex.saturation = packSigned(state.saturation);
    vertex.brightness = packSigned(state.brightness);
  }
  return vertex;
}

// Of a place so far inside the clip, where the border is so wide. Less than a pixel is no border.
double opacityAt(double inside, double border) {
  // 5 pixels inside a border of 20 give 0.25, and a place outside the clip gives 0. The test also
  // keeps a border of zero out of the division.
  return border < 1 ? 1 : std::clamp(inside / border, 0.0, 1.0);
}

// Lets a corner of a picture fade towards the edge of the clip.
void fade(Vertex& vertex, const Rectangle& clip, const Rectangle& solid) {
  // The four sides multiply: a corner halfway into two borders keeps a quarter of its opacity.
  const double opacity = opacityAt(vertex.x - clip.x, solid.x - clip.x) *
                         opacityAt(vertex.y - clip.y, solid.y - clip.y) *
                         opacityAt(clip.right() - vertex.x, clip.right() - solid.right()) *
                         opacityAt(clip.bottom() - vertex.y, clip.bottom() - solid.bottom());
  // The colours are already multiplied by the opacity, so all four channels must shrink together.
  for (std::uint8_t& channel : vertex.tint)
    channel = static_cast<std::uint8_t>(channel * opacity + 0.5);
}

}  // namespace

void DrawState::clipTo(const Rectangle& rectangle) {
  const Rectangle seen = matrix.boundsOf(rectangle);
  // The edges are rounded, not the size, so that neighbours with a common edge still meet. From
  // 10.4 to 20.6 becomes 10 to 21, a width of 11. A turned rectangle clips to the upright box
  // around it.
  const double left = std::round(seen.x);
  const double top = std::round(seen.y);
  clip = clip.intersection({left, top, std::round(seen.right()) - left, std::round(seen.bottom()) - top});
}

Renderer::Renderer() : _textureBytes(std::make_shared<std::size_t>(0)) {}

Renderer::~Renderer() = default;

std::size_t Renderer::bytesOf(int width, int height, Detail detail) {
  const auto pixels = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
  if (detail == Detail::LETTERS) return pixels;
  std::size_t bytes = 0;
  // Each smaller copy takes a quarter of the one before. 256 by 256 pixels at ANY_SIZE make 262144
  // + 65536 + 16384 = 344064 bytes.
  for (int copy = 0; copy <= (detail == Detail::ANY_SIZE ? SMALLER_COPIES : 0); ++copy)
    bytes += pixels * 4 >> 2 * copy;
  return bytes;
}

void Renderer::beginFrame(int width, int height, Color background) {
  _width = width;
  _height = height;
  _background = background;
  _open.assign(1, {nullptr, 0, 0});
  _batches.clear();
  _vertexCount = 0;
  // Let go only now and not at the end of the frame: the batches hold bare pointers, and
  // readPixels may draw them once more.
  _inUse.clear();
  _drawCalls = 0;
  _quads = 0;
}

void Renderer::endFrame() {
  // Closing the frame empties _open, by which readPixels knows that it is finished. It also adds
  // the last counts, so the statistics are copied afterwards. They include the targets drawn
  // during the frame.
  submit(closePass());
  _finished.drawCalls = _drawCalls;
  _finished.quads = _quads;
}

DrawState Renderer::frameState() const {
  DrawState state;
  state.clip = {0, 0, double(_width), double(_height)};
  return state;
}

DrawState Renderer::beginTarget(const std::shared_ptr<TextureSource>& target) {
  // Marks where both lists stand now. slotFor compares with this mark and so never adds a target's
  // quads to a batch of the pass around it.
  _open.push_back({target, _batches.size(), _vertexCount});
  DrawState state;
  state.clip = {0, 0, double(target->width()), double(target->height())};
  return state;
}

void Renderer::endTarget() {
  // Read before closePass takes the entry away. The lists may shrink only after submit, because
  // the pass merely points into them.
  const std::size_t firstBatch = _open.back().firstBatch;
  const std::size_t firstVertex = _open.back().firstVertex;
  submit(closePass());
  _batches.resize(firstBatch);
  _vertexCount = firstVertex;
}

void Renderer::copyFrame(const std::shared_ptr<TextureSource>& target, const Rectangle& part,
                         double narrowest) {
  std::vector<Batch> batches;
  std::vector<Vertex> vertices;
  for (Batch batch : _batches) {
    const auto quads = std::span(_vertices).subspan(batch.firstVertex, batch.vertexCount);
    // Quads may be left out, so each batch is numbered anew for the shorter list. `batch` is a
    // copy, and the frame's own stays as it was.
    batch.firstVertex = vertices.size();
    for (auto quad = quads.begin(); quad != quads.end(); quad += 4) {
      // The width is that of the upright box around the four corners, whichever way the picture is
      // turned.
      const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
      if (right - left >= narrowest) vertices.insert(vertices.end(), quad, quad + 4);
    }
    batch.vertexCount = vertices.size() - batch.firstVertex;
    if (batch.vertexCount > 0) batches.push_back(batch);
  }
  // Both lists end with this call, so submit must be done with them when it returns. The copy
  // doesn't count in the statistics.
  submit({target, target->width(), target->height(), part, _background, batches, vertices});
}

// The last frame's lists stay until the next one begins: it can be drawn again.
Bitmap Renderer::readPixels() {
  // Before the first frame there is no size, and while a pass is open the lists are not complete:
  // both give an empty picture.
  if (_width <= 0 || _height <= 0 || !_open.empty()) return {};
  const Rectangle all{0, 0, double(_width), double(_height)};
  return capture({nullptr, _width, _height, all, _background, _batches, {_vertices.data(), _vertexCount}});
}

Renderer::Pass Renderer::closePass() {
  const OpenPass open = std::move(_open.back());
  _open.pop_back();
  Pass pass{open.target, _width, _height, {}, _background, {}, {}};
  if (open.target) {
    // Without a background the target keeps what it holds. Only the window's pass brings one.
    pass.background.reset();
    pass.width = open.target->width();
    pass.height = open.target->height();
  }
  pass.part = {0, 0, double(pass.width), double(pass.height)};
  pass.batches = std::span(_batches).subspan(open.firstBatch);
  // From the very start, not from the pass's own first vertex, since each batch counts its
  // firstVertex from there. The spans hold until the lists change, so a pass must be submitted
  // before anything more is drawn.
  pass.vertices = std::span(_vertices).subspan(0, _vertexCount);
  _drawCalls += static_cast<int>(pass.batches.size());
  _quads += static_cast<int>((_vertexCount - open.firstVertex) / 4);
  return pass;
}

Renderer::Statistics Renderer::statistics() const {
  Statistics statistics = _finished;
  statistics.textureBytes = *_textureBytes;
  return statistics;
}

Vertex* Renderer::addQuads(const TextureSource* texture, int count, const DrawState& state) {
  // slotFor has to run before grow: a new batch takes the present _vertexCount as its first
  // vertex.
  const Vertex vertex = vertexFor(state, slotFor(texture, deviceMode(state.blend), state.clip));
  const std::size_t vertexCount = std::size_t(count) * 4;
  Vertex* vertices = grow(vertexCount);
  std::fill_n(vertices, vertexCount, vertex);
  _batches.back().vertexCount += vertexCount;
  return vertices;
}

std::uint8_t Renderer::slotFor(const TextureSource* texture, BlendMode blend, const Rectangle& clip) {
  // The first test guards the others: as long as the pass has no batch, back() would be one of the
  // pass around it, or none at all.
  const bool isNew = _batches.size() == _open.back().firstBatch || _batches.back().blend != blend ||
                     _batches.back().clip != clip;
  if (!isNew) {
    // A plain quad binds nothing, so it fits even into a batch whose textures are full.
    if (!texture) return PLAIN;
    Batch& batch = _batches.back();
    const auto end = batch.textures.begin() + batch.textureCount;
    const auto found = std::find(batch.textures.begin(), end, texture);
    if (found != end) return static_cast<std::uint8_t>(found - batch.textures.begin());
    if (batch.textureCount < _texturesPerBatch) {
      batch.textures[std::size_t(batch.textureCount)] = texture;
      // The batch keeps only a bare pointer. This holds the source until the next frame begins,
      // even if its owner lets go of it earlier.
      _inUse.push_back(texture->shared_from_this());
      return static_cast<std::uint8_t>(batch.textureCount++);
    }
  }
  // Also reached when the last batch has no place left for another texture. The new batch starts
  // with this one in slot 0, or with none.
  _batches.push_back({{texture}, texture ? 1 : 0, blend, clip, _vertexCount, 0});
  if (!texture) return PLAIN;
  _inUse.push_back(texture->shared_from_this());
  return 0;
}

Vertex* Renderer::grow(std::size_t count) {
  // At least doubles, so that many small calls rarely copy: 4096 full vertices and 4 more make
  // room for 8192. The list may move, which is why pointers from earlier calls no longer hold.
  if (_vertexCount + count > _vertices.size())
    _vertices.resize(std::max(_vertexCount + count, std::max<std::size_t>(4096, _vertices.size() * 2)));
  _vertexCount += count;
  return &_vertices[_vertexCount - count];
}

void Renderer::drawTexture(const Texture& texture, const Rectangle& place, const DrawState& state) {
  if (!state.shows(place)) return;
  drawQuad(&texture.source(), place, state, texture.left(), texture.top(), texture.right(), texture.bottom());
}

void Renderer::drawRectangle(const Rectangle& place, const DrawState& state) {
  if (!state.shows(place)) return;
  drawQuad(nullptr, place, state, 0, 0, 0, 0);
  if (isTurned(state.matrix)) fadeEdges(state);
}

void Renderer::drawGradient(const Rectangle& place, const DrawState& top, const DrawState& bottom) {
  if (!top.shows(place)) return;
  drawQuad(nullptr, place, top, 0, 0, 0, 0);
  // drawQuad goes clockwise from the top left, so the last two vertices are the lower corners. Of
  // `bottom` only tint and alpha count; everything else comes from `top`.
  Vertex* lower = &_vertices[_vertexCount - 2];
  lower[0].tint = lower[1].tint = vertexFor(bottom, PLAIN).tint;
  if (isTurned(top.matrix)) fadeEdges(top);
}

// Pictures fade out at their edges by themselves. A plain quad gets a seam, one pixel wide, around it.
void Renderer::fadeEdges(const DrawState& state) {
  // Works on the last quad in the list, so it must follow drawQuad directly.
  std::array<Vertex, 4> inner;
  std::copy_n(&_vertices[_vertexCount - 4], 4, inner.begin());
  const auto halfPixel = [&](const Vertex& to) {
    const float x = to.x - inner[0].x;
    const float y = to.y - inner[0].y;
    // At least 1, so that a side without length divides by one and a short side doesn't turn
    // inside out: 0.5 pixels long, it moves by 0.25 at each end and just closes.
    const float length = std::max(1.0f, std::hypot(x, y));
    return std::pair(x / length / 2, y / length / 2);
  };
  const auto [acrossX, acrossY] = halfPixel(inner[1]);
  const auto [downX, downY] = halfPixel(inner[3]);
  std::array<Vertex, 4> outer = inner;
  for (std::size_t corner = 0; corner < 4; ++corner) {
    const float right = corner == 1 || corner == 2 ? 1 : -1;
    const float lower = corner >= 2 ? 1 : -1;
    const float x = right * acrossX + lower * downX;
    const float y = right * acrossY + lower * downY;
    inner[corner].x -= x;
    inner[corner].y -= y;
    outer[corner].x += x;
    outer[corner].y += y;
    // No colour and no opacity: across the seam the quad fades from full to nothing.
    outer[corner].tint = {};
  }
  // Before addQuads, after which the last four vertices are the seam's.
  std::copy(inner.begin(), inner.end(), &_vertices[_vertexCount - 4]);
  Vertex* seam = addQuads(nullptr, 4, state);
  for (std::size_t corner = 0; corner < 4; ++corner, seam += 4) {
    // After corner 3 comes corner 0 again, which closes the ring.
    const std::size_t next = (corner + 1) % 4;
    seam[0] = inner[corner];
    seam[1] = outer[corner];
    seam[2] = outer[next];
    seam[3] = inner[next];
  }
}

void Renderer::drawPart(const Texture& texture, const Rectangle& part, const Rectangle& place,
                        const DrawState& state) {
  const Rectangle& ink = texture.ink();
  // Only the inked part has pixels. If the part starts at 0, the ink at 20 and the place is twice
  // as large, the quad starts 40 units into the place.
  const Rectangle seen = part.intersection(ink);
  if (seen.isEmpty() || place.isEmpty()) return;
  const double scaleX = place.width / part.width;
  const double scaleY = place.height / part.height;
  const Rectangle at{place.x + (seen.x - part.x) * scaleX, place.y + (seen.y - part.y) * scaleY,
                     seen.width * scaleX, seen.height * scaleY};
  if (!state.shows(at)) return;
  // From layout units to the source's 0 to 1. A region from 0.25 to 0.75 with ink 100 units wide
  // has 0.005 a unit, so 10 units into the ink lie at 0.3.
  const double across = (texture.right() - texture.left()) / ink.width;
  const double down = (texture.bottom() - texture.top()) / ink.height;
  drawQuad(&texture.source(), at, state, static_cast<float>(texture.left() + (seen.x - ink.x) * across),
           static_cast<float>(texture.top() + (seen.y - ink.y) * down),
           static_cast<float>(texture.left() + (seen.right() - ink.x) * across),
           static_cast<float>(texture.top() + (seen.bottom() - ink.y) * down));
}

void Renderer::drawQuad(const TextureSource* texture, const Rectangle& place, const DrawState& state,
                        float left, float top, float right, float bottom) {
  const Matrix& matrix = state.matrix;
  const Point corner = matrix * Point{place.x, place.y};
  // The sides as the matrix turns and scales them, without its shift, which is already in the
  // corner.
  const Point across{matrix.a * place.width, matrix.b * place.width};
  const Point down{matrix.c * place.height, matrix.d * place.height};
  Vertex* vertex = addQuads(texture, 1, state);
  const auto put = [&](Point at, float u, float v) {
    vertex->x = static_cast<float>(at.x);
    vertex->y = static_cast<float>(at.y);
    vertex->u = u;
    vertex->v = v;
    // Needs x and y of this vertex, and the tint that addQuads has filled in.
    if (state.solid) fade(*vertex, state.clip, *state.solid);
    ++vertex;
  };
  put(corner, left, top);
  put(corner + across, right, top);
  put(corner + across + down, right, bottom);
  put(corner + down, left, bottom);
}

}  // namespace ravelo
