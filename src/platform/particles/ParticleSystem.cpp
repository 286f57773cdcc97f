#include "platform/particles/ParticleSystem.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/graphics/Texture.h"

namespace ravelo {
namespace {

constexpr double DEGREES = std::numbers::pi / 180;
constexpr float SHORTEST_LIFE = 0.01f;

float away(float from, float to, float seconds) {
  return (to - from) / seconds;
}

std::uint8_t toByte(float channel) {
  return static_cast<std::uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f);
}

std::uint8_t multiplied(std::uint8_t left, std::uint8_t right) {
  return static_cast<std::uint8_t>((left * right + 127) / 255);
}

}  // namespace

ParticlePool::ParticlePool(int particles) : _random(0x9E3779B9) {
  for (int i = 0; i < particles; i += CHUNK_SIZE)
    giveBack(std::make_unique<Chunk>());
  _chunks = static_cast<int>(_free.size());
}

std::unique_ptr<ParticlePool::Chunk> ParticlePool::take() {
  if (_free.empty()) {
    ++_chunks;
    return std::make_unique<Chunk>();
  }
  auto chunk = std::move(_free.back());
  _free.pop_back();
  return chunk;
}

void ParticlePool::giveBack(std::unique_ptr<Chunk> chunk) {
  _free.push_back(std::move(chunk));
}

float ParticlePool::random() {
  _random ^= _random << 13;
  _random ^= _random >> 17;
  _random ^= _random << 5;
  return static_cast<float>(_random >> 8) * 0x1p-24f;
}

ParticleSystem::ParticleSystem(std::shared_ptr<ParticlePool> pool,
                               std::shared_ptr<const ParticleConfig> config,
                               std::shared_ptr<const Texture> texture)
    : _pool(std::move(pool)),
      _config(std::move(config)),
      _texture(std::move(texture)),
      _startColor(_config->startColor),
      _startColorVariance(_config->startColorVariance),
      _endColor(_config->endColor),
      _endColorVariance(_config->endColorVariance) {
  setTouchable(false);
}

ParticleSystem::~ParticleSystem() {
  clear();
}

void ParticleSystem::setEmitter(double x, double y) {
  _emitterX = x;
  _emitterY = y;
}

void ParticleSystem::setColor(Color color) {
  for (auto* changed : {&_startColor, &_endColor}) {
    changed->red = static_cast<float>(redOf(color)) / 255;
    changed->green = static_cast<float>(greenOf(color)) / 255;
    changed->blue = static_cast<float>(blueOf(color)) / 255;
  }
  for (auto* variance : {&_startColorVariance, &_endColorVariance})
    variance->red = variance->green = variance->blue = 0;
}

void ParticleSystem::start() {
  start(_config->duration);
}

void ParticleSystem::start(double seconds) {
  _emitting = _running = true;
  _isEndless = seconds < 0;
  _timeLeft = seconds;
  _untilNext = 0;
  _lastX = _emitterX;
  _lastY = _emitterY;
}

void ParticleSystem::stop() {
  _emitting = false;
}

void ParticleSystem::clear() {
  _count = 0;
  for (auto& chunk : _chunks)
    _pool->giveBack(std::move(chunk));
  _chunks.clear();
}

void ParticleSystem::advanceTime(double seconds) {
  const auto step = static_cast<float>(seconds);
  for (int i = 0; i < _count;) {
    auto& moved = particle(i);
    if (moved.timeLeft > step) {
      move(moved, step);
      ++i;
    } else {
      moved = particle(--_count);
    }
  }
  if (_emitting) emit(seconds);
  if (!_running || _emitting || _count > 0) return;
  _running = false;
  clear();
  dispatchEventWith(COMPLETE);
}

void ParticleSystem::emit(double seconds) {
  const double interval = std::max<double>(_config->lifespan.value, SHORTEST_LIFE) / _config->maxParticles;
  const double emission = _isEndless ? seconds : std::min(seconds, _timeLeft);
  for (; _untilNext < emission; _untilNext += interval) {
    if (_count == _config->maxParticles) continue;
    if (_count == static_cast<int>(_chunks.size()) * ParticlePool::CHUNK_SIZE)
      _chunks.push_back(_pool->take());
    // The emitter has moved since the last frame: particles are born all along its way, each at its time.
    const double way = _untilNext / seconds;
    auto& born = particle(_count);
    init(born, _lastX + (_emitterX - _lastX) * way, _lastY + (_emitterY - _lastY) * way);
    const auto age = static_cast<float>(seconds - _untilNext);
    if (born.timeLeft <= age) continue;
    move(born, age);
    ++_count;
  }
  _untilNext -= emission;
  _lastX = _emitterX;
  _lastY = _emitterY;
  _timeLeft -= seconds;
  if (!_isEndless && _timeLeft <= 0) _emitting = false;
}

void ParticleSystem::init(Particle& born, double x, double y) {
  const auto& config = *_config;
  const auto draw = [this](const ParticleConfig::Range& range) {
    return static_cast<float>(range.value + range.variance * (2 * _pool->random() - 1));
  };
  const auto shade = [this](float value, float variance) {
    return std::clamp(value + variance * (2 * _pool->random() - 1), 0.0f, 1.0f);
  };

  const float life = std::max(draw(config.lifespan), SHORTEST_LIFE);
  born.timeLeft = life;
  born.originX = static_cast<float>(x);
  born.originY = static_cast<float>(y);
  born.x = born.originX + draw({0, config.sourceX.variance});
  born.y = born.originY + draw({0, config.sourceY.variance});

  born.angle = draw(config.angle) * static_cast<float>(DEGREES);
  const float speed = draw(config.speed);
  born.velocityX = speed * std::cos(born.angle);
  born.velocityY = speed * std::sin(born.angle);
  born.radialAcceleration = draw(config.radialAcceleration);
  born.tangentialAcceleration = draw(config.tangentialAcceleration);
  born.angleStep = draw(config.rotatePerSecond) * static_cast<float>(DEGREES);
  born.radius = draw(config.maxRadius);
  born.radiusStep = away(born.radius, draw(config.minRadius), life);

  born.size = std::max(draw(config.startSize), 0.0f);
  born.sizeStep = away(born.size, std::max(draw(config.endSize), 0.0f), life);
  born.rotation = draw(config.startRotation) * static_cast<float>(DEGREES);
  born.rotationStep = away(born.rotation, draw(config.endRotation) * static_cast<float>(DEGREES), life);

  const float start[] = {_startColor.red, _startColor.green, _startColor.blue, _startColor.alpha};
  const float startBy[] = {_startColorVariance.red, _startColorVariance.green, _startColorVariance.blue,
                           _startColorVariance.alpha};
  const float end[] = {_endColor.red, _endColor.green, _endColor.blue, _endColor.alpha};
  const float endBy[] = {_endColorVariance.red, _endColorVariance.green, _endColorVariance.blue,
                         _endColorVariance.alpha};
  for (std::size_t i = 0; i < 4; ++i) {
    born.color[i] = shade(start[i], startBy[i]);
    born.colorStep[i] = away(born.color[i], shade(end[i], endBy[i]), life);
  }
}

void ParticleSystem::move(Particle& moved, float seconds) const {
  moved.timeLeft -= seconds;
  if (_config->radial) {
    moved.angle += moved.angleStep * seconds;
    moved.radius += moved.radiusStep * seconds;
    moved.x = moved.originX + std::cos(moved.angle) * moved.radius;
    moved.y = moved.originY + std::sin(moved.angle) * moved.radius;
  } else {
    const float awayX = moved.x - moved.originX, awayY = moved.y - moved.originY;
    const float distance = std::max(std::hypot(awayX, awayY), 0.01f);
    const float outward = moved.radialAcceleration / distance,
                round = moved.tangentialAcceleration / distance;
    const auto gravityX = static_cast<float>(_config->gravityX),
               gravityY = static_cast<float>(_config->gravityY);
    moved.velocityX += (gravityX + awayX * outward - awayY * round) * seconds;
    moved.velocityY += (gravityY + awayY * outward + awayX * round) * seconds;
    moved.x += moved.velocityX * seconds;
    moved.y += moved.velocityY * seconds;
  }
  moved.size += moved.sizeStep * seconds;
  moved.rotation += moved.rotationStep * seconds;
  for (std::size_t i = 0; i < 4; ++i)
    moved.color[i] += moved.colorStep[i] * seconds;
}

void ParticleSystem::draw(Renderer& renderer, const DrawState& state) {
  if (_count == 0 || !_texture) return;
  DrawState own = state;
  own.blend = _config->blend;
  const auto& matrix = state.matrix;
  const auto& ink = _texture->ink();
  const auto toUnits = static_cast<float>(1 / std::max(_texture->width(), 1.0));
  const float middleX = static_cast<float>(_texture->width() / 2),
              middleY = static_cast<float>(_texture->height() / 2);
  // The picture's corners, seen from its centre, for a particle of size 1.
  const float left = (static_cast<float>(ink.x) - middleX) * toUnits;
  const float top = (static_cast<float>(ink.y) - middleY) * toUnits;
  const float right = (static_cast<float>(ink.right()) - middleX) * toUnits;
  const float bottom = (static_cast<float>(ink.bottom()) - middleY) * toUnits;
  const struct {
    float x, y, u, v;
  } corners[] = {{left, top, _texture->left(), _texture->top()},
                 {right, top, _texture->right(), _texture->top()},
                 {right, bottom, _texture->right(), _texture->bottom()},
                 {left, bottom, _texture->left(), _texture->bottom()}};
  const auto a = static_cast<float>(matrix.a), b = static_cast<float>(matrix.b),
             c = static_cast<float>(matrix.c), d = static_cast<float>(matrix.d),
             tx = static_cast<float>(matrix.tx), ty = static_cast<float>(matrix.ty);

  Vertex* vertex = renderer.addQuads(&_texture->source(), _count, own);
  for (int i = 0; i < _count; ++i) {
    const auto& drawn = particle(i);
    const float alpha = std::clamp(drawn.color[3], 0.0f, 1.0f);
    const std::uint8_t color[] = {toByte(drawn.color[0] * alpha), toByte(drawn.color[1] * alpha),
                                  toByte(drawn.color[2] * alpha), toByte(alpha)};
    const float across = drawn.size * std::cos(drawn.rotation), along = drawn.size * std::sin(drawn.rotation);
    for (const auto& corner : corners) {
      const float x = drawn.x + corner.x * across - corner.y * along;
      const float y = drawn.y + corner.x * along + corner.y * across;
      vertex->x = a * x + c * y + tx;
      vertex->y = b * x + d * y + ty;
      vertex->u = corner.u;
      vertex->v = corner.v;
      for (std::size_t channel = 0; channel < 4; ++channel)
        vertex->tint[channel] = multiplied(vertex->tint[channel], color[channel]);
      ++vertex;
    }
  }
}

void ParticleSystem::dispose() {
  _emitting = _running = false;
  clear();
  removeFromClock();
  Node::dispose();
}

}  // namespace ravelo
