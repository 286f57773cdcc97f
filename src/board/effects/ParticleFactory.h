#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "platform/geometry/Point.h"

namespace ravelo {

class Container;
class ParticlePool;
class ParticleSystem;
struct ParticleConfig;

enum class ParticleKind : std::uint8_t {
  STAR_SPAKS,      // tail of a paint star, which gives it a colour
  ROPE_DESTROY,    // a rope that held a drop snaps
  TILE_DESTROY_1,  // the last ice breaks
  TILE_DESTROY_2,  // thick ice cracks
  BUBBLES,         // trail of a fire-fly
  BUBBLES_SPAWN,   // dust settles on a cell, or a fire-fly's bubble bursts
  CONFETTI,        // something was won
  COUNT
};

// Makes the sparks, splinters and bubbles of the board, and confetti. All of them take their particles from
// one pool.
class ParticleFactory {
 public:
  ParticleFactory();

  // Starts to emit on a layer, at a point of its space. The system goes by itself when its last particle is
  // out: a burst soon, a trail after its stop(). None without a description.
  static std::shared_ptr<ParticleSystem> start(ParticleKind kind, Container& layer, Point emitter);
  // Foil of four colours bursts from a point.
  static void throwConfetti(Container& layer, Point from);

 private:
  std::shared_ptr<const ParticleConfig> configOf(ParticleKind kind);

  std::shared_ptr<ParticlePool> _pool;
  std::array<std::shared_ptr<const ParticleConfig>, static_cast<std::size_t>(ParticleKind::COUNT)> _configs;
};

}  // namespace ravelo
