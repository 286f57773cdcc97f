#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/display/Node.h"
#include "platform/graphics/Renderer.h"
#include "platform/time/Animatable.h"

namespace pugi {
class xml_document;
}

namespace ravelo {

class Texture;

// What a particle effect looks like: the settings of one .pex document. Every "variance" is the most by
// which a particle differs from the value, to both sides.
struct ParticleConfig {
  struct Range {
    double value = 0, variance = 0;
  };
  struct Rgba {
    float red = 1, green = 1, blue = 1, alpha = 1;
  };

  int maxParticles = 32;
  double duration = -1;  // seconds of emission; below 0: until it is stopped
  Range lifespan{1, 0};
  Range sourceX, sourceY;  // their values are ignored: callers place the emitter
  Range startSize{32, 0}, endSize{32, 0};
  Range startRotation, endRotation;  // degrees
  Rgba startColor, startColorVariance{0, 0, 0, 0};
  Rgba endColor, endColorVariance{0, 0, 0, 0};
  BlendMode blend = BlendMode::NORMAL;

  // Particles fly off, or circle round the emitter on a radius that changes.
  bool radial = false;
  Range angle;  // degrees, clockwise from the right
  Range speed;
  double gravityX = 0, gravityY = 0;
  Range radialAcceleration, tangentialAcceleration;
  Range maxRadius, minRadius;
  Range rotatePerSecond;  // degrees

  // None when the document describes no particles; the problem then says why. Values that make no sense
  // are brought into range.
  static std::shared_ptr<const ParticleConfig> read(const pugi::xml_document& document, std::string& problem);
  static std::shared_ptr<const ParticleConfig> parse(std::string_view text, std::string& problem);
};

// The particles of all effects, so that making and ending effects in play allocates nothing. Holds 4096 and
// grows when effects need more at once. One for the run.
class ParticlePool {
 public:
  struct Particle {
    float x, y;              // in the system's own space
    float originX, originY;  // where the emitter was
    float velocityX, velocityY;
    float radialAcceleration, tangentialAcceleration;
    float angle, angleStep, radius, radiusStep;
    float size, sizeStep, rotation, rotationStep;
    float color[4], colorStep[4];
    float timeLeft;
  };
  static constexpr int CHUNK_SIZE = 64;
  struct Chunk {
    Particle particles[CHUNK_SIZE];
  };

  explicit ParticlePool(int particles = 4096);
  std::unique_ptr<Chunk> take();
  void giveBack(std::unique_ptr<Chunk> chunk);
  int size() const { return _chunks * CHUNK_SIZE; }  // particles, free or in use
  float random();                                    // in [0, 1), for show only

 private:
  std::vector<std::unique_ptr<Chunk>> _free;
  int _chunks = 0;
  std::uint32_t _random;
};

// Sparks, dust, bubbles: many small pictures that fly off an emitter and fade.
//
//   auto tail = std::make_shared<ParticleSystem>(pool, sparks, assets.getTexture("four_pointed_star2"));
//   layer->addChild(tail);
//   clock.add(tail);                       // it moves only while it is on a frame clock
//   tail->setEmitter(x, y);                // each frame; particles that fly stay on their way
//   tail->start();
//
// Raises "complete" once after each start: when the emission has ended and no particle is left.
class ParticleSystem : public Node, public Animatable {
 public:
  static constexpr std::string_view COMPLETE = "complete";

  ParticleSystem(std::shared_ptr<ParticlePool> pool, std::shared_ptr<const ParticleConfig> config,
                 std::shared_ptr<const Texture> texture);
  ~ParticleSystem() override;

  void setEmitter(double x, double y);
  // Every particle born from now on has exactly this colour, 0xRRGGBB; it fades as configured.
  void setColor(Color color);

  void start();                // for as long as configured
  void start(double seconds);  // below 0: until it is stopped
  void stop();                 // particles that fly finish their way
  void clear();                // they vanish

  bool isEmitting() const { return _emitting; }
  int particleCount() const { return _count; }

  void advanceTime(double seconds) override;
  void draw(Renderer& renderer, const DrawState& state) override;
  void dispose() override;  // also takes it off its clock

 private:
  using Particle = ParticlePool::Particle;

  Particle& particle(int index) {
    return _chunks[static_cast<std::size_t>(index / ParticlePool::CHUNK_SIZE)]
        ->particles[index % ParticlePool::CHUNK_SIZE];
  }
  void emit(double seconds);
  void init(Particle& born, double x, double y);
  void move(Particle& moved, float seconds) const;

  std::shared_ptr<ParticlePool> _pool;
  std::shared_ptr<const ParticleConfig> _config;
  std::shared_ptr<const Texture> _texture;
  ParticleConfig::Rgba _startColor, _startColorVariance, _endColor, _endColorVariance;
  double _emitterX = 0, _emitterY = 0;
  double _lastX = 0, _lastY = 0;  // where the emitter was in the last frame

  std::vector<std::unique_ptr<ParticlePool::Chunk>> _chunks;
  int _count = 0;
  double _timeLeft = 0;   // of the emission
  double _untilNext = 0;  // seconds until the next particle is due
  bool _isEndless = false;
  bool _emitting = false;
  bool _running = false;  // "complete" is still to come
};

}  // namespace ravelo
