/*
 * Runs particle systems on a hand-driven FrameClock and checks when they complete, how many
 * particles live and what they draw. make() parses an XML config, gives the system a texture and
 * the pool shared by the fixture, and puts it on the clock; nothing is emitted until start().
 * Completion comes after the last particle has died, not when emission ends.
 */
#include <gtest/gtest.h>

#include "platform/graphics/CountingRenderer.h"
#include "platform/particles/ParticleSystem.h"
#include "platform/time/FrameClock.h"

namespace ravelo {
namespace {

constexpr std::string_view BURST = R"(<particleEmitterConfig>
  <maxParticles value="90"/><duration value="0.3"/>
  <particleLifespan value="0.5"/><particleLifespanVariance value="0.1"/>
  <speed value="100"/><angleVariance value="180"/><startParticleSize value="16"/><finishParticleSize value="0"/>
</particleEmitterConfig>)";

class ParticleSystemTest : public testing::Test {
 protected:
  std::shared_ptr<ParticleSystem> make(std::string_view document) {
    std::string problem;
    const auto config = ParticleConfig::parse(document, problem);
    EXPECT_TRUE(config) << problem;
    const auto texture = std::make_shared<Texture>(renderer.createTexture(Bitmap(8, 8)));
    auto system = std::make_shared<ParticleSystem>(pool, config, texture);
    system->addEventListener(ParticleSystem::COMPLETE, owner.listener([this](const Event&) { ++completed; }));
    clock.add(system);
    return system;
  }
  // Moves in steps of 0.025, so 0.25 takes ten. The 1e-9 swallows what rounding leaves over, which
  // would otherwise add a step.
  void advance(double seconds) {
    for (; seconds > 1e-9; seconds -= 0.025)
      clock.advanceTime(0.025);
  }
  Renderer::Statistics draw(Node& node) {
    renderer.beginFrame(100, 100);
    node.render(renderer, renderer.frameState());
    renderer.endFrame();
    return renderer.statistics();
  }

  struct Owner : Lifetime {
  } owner;
  std::shared_ptr<ParticlePool> pool = std::make_shared<ParticlePool>();
  CountingRenderer renderer;
  FrameClock clock;
  int completed = 0;
};

TEST_F(ParticleSystemTest, ABurstCompletesWithItsLastParticle) {
  const auto burst = make(BURST);
  advance(1);
  EXPECT_EQ(completed, 0);  // not started
  burst->start();
  // Emission lasts 0.3 and a life 0.4 to 0.6. At 0.55 nothing new comes but late particles still
  // live; by 0.9 the last is gone, well before 1.55.
  advance(0.25);
  EXPECT_GT(burst->particleCount(), 40);
  const auto drawn = draw(*burst);
  EXPECT_EQ(drawn.quads, burst->particleCount());
  EXPECT_EQ(drawn.drawCalls, 1);
  advance(0.3);
  EXPECT_FALSE(burst->isEmitting());
  EXPECT_GT(burst->particleCount(), 0);
  EXPECT_EQ(completed, 0);
  advance(1);
  EXPECT_EQ(completed, 1);
  burst->start();
  advance(1);
  EXPECT_EQ(completed, 2);
  EXPECT_EQ(pool->size(), 4096);
}

TEST_F(ParticleSystemTest, ATrailGoesOnUntilItIsStopped) {
  // Without a duration it emits until stop(). The 0.3 after that outlasts a life of 0.2.
  const auto trail = make(R"(<particleEmitterConfig><maxParticles value="50"/><particleLifespan value="0.2"/>
    <finishParticleSize value="32"/></particleEmitterConfig>)");
  trail->setEmitter(0, 0);
  trail->start();
  advance(5);
  EXPECT_EQ(completed, 0);
  EXPECT_NEAR(trail->particleCount(), 50, 8);
  trail->stop();
  EXPECT_EQ(completed, 0);
  advance(0.3);
  EXPECT_EQ(completed, 1);
}

TEST_F(ParticleSystemTest, ThePoolGrowsForManyAndTakesAllBack) {
  const auto config = R"(<particleEmitterConfig><maxParticles value="3000"/></particleEmitterConfig>)";
  // Two systems of 3000 need more than the 4096 the pool has after a small burst. If dispose()
  // didn't give particles back, three rounds would need about 18000, far above the limit below.
  for (int round = 0; round < 3; ++round) {
    const auto first = make(config), second = make(config);
    first->start();
    second->start();
    advance(1);
    EXPECT_GT(first->particleCount() + second->particleCount(), 5000);
    first->dispose();
    second->dispose();
    EXPECT_FALSE(first->isOnClock());
  }
  EXPECT_LE(pool->size(), 3100 * 2);
}

TEST_F(ParticleSystemTest, HostileDocumentsDoNoHarm) {
  std::string problem;
  for (const auto* text : {"", "<", "<a/>", "<particleEmitterConfig", "{}"}) {
    // Cleared so that the message must come from this document.
    problem.clear();
    EXPECT_FALSE(ParticleConfig::parse(text, problem));
    EXPECT_NE(problem, "");
  }
  // Absurd numbers are accepted by parse(), unlike broken XML; the system must still draw and
  // complete once.
  const auto wild = make(R"(<particleEmitterConfig><maxParticles value="1e99"/><particleLifespan value="-5"/>
    <duration value="nan"/><startParticleSize value="inf"/><speed value="1e300"/><startColor red="9" alpha="-3"/>
    <emitterType value="7"/></particleEmitterConfig>)");
  wild->start(0.1);
  advance(0.1);
  draw(*wild);
  advance(1);
  EXPECT_EQ(completed, 1);
}

}  // namespace
}  // namespace ravelo
