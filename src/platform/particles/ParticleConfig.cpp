#include <algorithm>
#include <cctype>
#include <cmath>
#include <pugixml.hpp>

#include "platform/particles/ParticleSystem.h"

namespace ravelo {
namespace {

constexpr int MOST_PARTICLES = 4096;
constexpr int LIGHT = 1;  // the number by which a document asks for an adding blend

// Editors don't agree on capitals: "finishParticleSize", "FinishParticleSizeVariance".
bool isSameName(std::string_view left, std::string_view right) {
  return std::ranges::equal(
      left, right, [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

class Reader {
 public:
  explicit Reader(pugi::xml_node root) : _root(root) {}

  double number(std::string_view name, double fallback, const char* attribute = "value") const {
    for (const auto& child : _root.children())
      if (isSameName(child.name(), name)) {
        const double value = child.attribute(attribute).as_double(fallback);
        return std::isfinite(value) ? std::clamp(value, -1e6, 1e6) : fallback;
      }
    return fallback;
  }

  ParticleConfig::Range range(const std::string& name, double fallback = 0) const {
    return {number(name, fallback), number(name + "Variance", 0)};
  }

  ParticleConfig::Rgba color(std::string_view name, float fallback) const {
    const auto channel = [&](const char* attribute) {
      return std::clamp(static_cast<float>(number(name, fallback, attribute)), 0.0f, 1.0f);
    };
    return {channel("red"), channel("green"), channel("blue"), channel("alpha")};
  }

 private:
  pugi::xml_node _root;
};

}  // namespace

std::shared_ptr<const ParticleConfig> ParticleConfig::read(const pugi::xml_document& document,
                                                           std::string& problem) {
  const auto root = document.child("particleEmitterConfig");
  if (!root) {
    problem = "the document describes no particles";
    return nullptr;
  }
  const Reader in(root);
  auto config = std::make_shared<ParticleConfig>();
  config->maxParticles = std::clamp(static_cast<int>(in.number("maxParticles", 32)), 1, MOST_PARTICLES);
  config->duration = in.number("duration", -1);
  config->lifespan = in.range("particleLifespan", 1);
  config->lifespan.value = std::max(config->lifespan.value, 0.01);
  config->sourceX.variance = in.number("sourcePositionVariance", 0, "x");
  config->sourceY.variance = in.number("sourcePositionVariance", 0, "y");
  config->startSize = in.range("startParticleSize", 32);
  config->endSize = in.range("finishParticleSize", 32);
  config->startRotation = in.range("rotationStart");
  config->endRotation = in.range("rotationEnd");
  config->startColor = in.color("startColor", 1);
  config->startColorVariance = in.color("startColorVariance", 0);
  config->endColor = in.color("finishColor", 1);
  config->endColorVariance = in.color("finishColorVariance", 0);
  if (in.number("blendFuncDestination", 0) == LIGHT) config->blend = BlendMode::ADD;

  config->radial = in.number("emitterType", 0) == 1;
  config->angle = in.range("angle");
  config->speed = in.range("speed");
  config->gravityX = in.number("gravity", 0, "x");
  config->gravityY = in.number("gravity", 0, "y");
  config->radialAcceleration = {in.number("radialAcceleration", 0), in.number("radialAccelVariance", 0)};
  config->tangentialAcceleration = {in.number("tangentialAcceleration", 0),
                                    in.number("tangentialAccelVariance", 0)};
  config->maxRadius = in.range("maxRadius");
  config->minRadius = in.range("minRadius");
  config->rotatePerSecond = in.range("rotatePerSecond");
  return config;
}

std::shared_ptr<const ParticleConfig> ParticleConfig::parse(std::string_view text, std::string& problem) {
  pugi::xml_document document;
  const auto result = document.load_buffer(text.data(), text.size());
  if (result) return read(document, problem);
  problem = result.description();
  return nullptr;
}

}  // namespace ravelo
