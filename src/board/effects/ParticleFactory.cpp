#include "board/effects/ParticleFactory.h"

#include <string>
#include <string_view>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/particles/ParticleSystem.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

struct Particles {
  std::string_view config, texture;
};
constexpr std::array<Particles, static_cast<std::size_t>(ParticleKind::COUNT)> PARTICLES{{
    {"StarSparksConfig", "four_pointed_star2"},
    {"RopeDestroyConfig", "broken_rope_px1"},
    {"TileDestroyConfig", "broken_tile_px1"},
    {"TileDestroyConfig", "broken_tile_px2"},
    {"BubblesConfig", "bubble_px"},
    {"BubblesSpawnConfig", "bubble_px"},
    {"ConfettiConfig", "foil_px"},
}};

constexpr Color FOILS[] = {0xffd23e, 0xff5f86, 0x5cdcff, 0x8fe24a};

const Particles& rowOf(ParticleKind kind) {
  return PARTICLES[static_cast<std::size_t>(kind)];
}

}  // namespace

ParticleFactory::ParticleFactory() : _pool(std::make_shared<ParticlePool>()) {}

std::shared_ptr<const ParticleConfig> ParticleFactory::configOf(ParticleKind kind) {
  auto& config = _configs[static_cast<std::size_t>(kind)];
  if (config) return config;
  const std::string name(rowOf(kind).config);
  std::string problem = "there is no such document";
  if (const auto document = Framework::assetManager().getXml(name))
    config = ParticleConfig::read(*document, problem);
  if (!config) Debug::error("Particles " + name + ": " + problem);
  return config;
}

std::shared_ptr<ParticleSystem> ParticleFactory::start(ParticleKind kind, Container& layer, Point emitter) {
  auto& factory = Run::get<ParticleFactory>();
  const auto config = factory.configOf(kind);
  if (!config) return nullptr;
  const auto particles = layer.addChild(std::make_shared<ParticleSystem>(
      factory._pool, config, Framework::assetManager().getTexture(rowOf(kind).texture)));
  particles->setTouchable(false);
  particles->setEmitter(emitter.x, emitter.y);
  auto& system = *particles;
  particles->addEventListener(ParticleSystem::COMPLETE, particles->listener([&system](const Event&) {
    system.removeFromParent(true);
  }));
  frames().add(particles);
  particles->start();
  return particles;
}

void ParticleFactory::throwConfetti(Container& layer, Point from) {
  for (const Color foil : FOILS)
    if (const auto particles = start(ParticleKind::CONFETTI, layer, from)) particles->setColor(foil);
}

}  // namespace ravelo
