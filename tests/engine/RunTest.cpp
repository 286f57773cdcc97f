#include <string>
#include <vector>

#include "TestRun.h"
#include "base/Lifetime.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/EventDispatcherFW.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

struct Hearer : Lifetime {
  void hear(const Event& event) { heard.push_back(event.data); }
  std::vector<Value> heard;
};

using RunTest = TestRun;

TEST_F(RunTest, AFreshRunKnowsNothingOfTheLastOne) {
  Hearer hearer;
  Framework::addEventListener("news", hearer.listener(&Hearer::hear));
  Settings::setSetting("NETWORK", "fb");
  Settings::MOBILE() = true;
  Debug::log("a line");

  run.reset();
  run = std::make_unique<Run>(*device);
  EXPECT_FALSE(Framework::hasEventListener("news"));
  EXPECT_EQ(Settings::NETWORK(), "gst");
  EXPECT_FALSE(Settings::MOBILE());
  EXPECT_EQ(Debug::getAllLog(), "");
}

TEST_F(RunTest, AnswersAndEventsCanBeToldApart) {
  EXPECT_TRUE(EventDispatcherFW::isEvent(Value::native(std::make_shared<Event>("news"))));
  EXPECT_FALSE(EventDispatcherFW::isEvent(Value::map({{"type", "news"}})));
}

TEST_F(RunTest, NextFrameCallsComeInOrderAndAChainTakesAFrameAStep) {
  std::vector<int> calls;
  const auto note = [&](int number) { calls.push_back(number); };
  NextFrameEvent(note, 1);
  NextFrameEvent([&] {
    note(2);
    NextFrameEvent(note, 4);
  });
  NextFrameEvent(note, 3);
  EXPECT_TRUE(calls.empty());
  turns(1);
  EXPECT_EQ(calls, (std::vector{1, 2, 3}));
  turns(2);
  EXPECT_EQ(calls, (std::vector{1, 2, 3, 4}));
}

TEST_F(RunTest, TheMapAsksForNewVersionsOnlyWhenThePlayerComesBackToIt) {
  Hearer versions;
  std::vector<std::string> places;
  Framework::addEventListener(FwEventType::CHECK_VERSION, versions.listener(&Hearer::hear));
  GameFacade::initialize();
  GameFacade::setPlaceListener([&](std::string_view place) { places.emplace_back(place); });

  auto& model = *GameFacade::model();
  model.setState(GameState::LOBBY);
  Framework::applicationIsReady() = true;
  for (const auto state : {GameState::GAME, GameState::LOBBY, GameState::LOBBY})
    model.setState(state);
  EXPECT_EQ(versions.heard.size(), 1U);
  EXPECT_EQ(places, (std::vector<std::string>{"Lobby", "Game", "Lobby", "Lobby"}));
}

}  // namespace

}  // namespace ravelo
