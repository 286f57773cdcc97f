#include <gmock/gmock.h>

#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Kind = PointerInput::Kind;

constexpr std::int64_t FINGER = 7;

// A board of 100 x 100 with a drop in its left half and a hint that lets touches through, on the game layer;
// a box in the lower half of the top layer.
class Touches : public testing::Test, public Lifetime {
 protected:
  Touches() {
    for (Layer* layer : {&top, &game})
      layer->fit({0, 0, 200, 200}, 200, 200);
    router.setLayers({&top, &game});
    router.shield().activate(top.stage());
    router.shield().activate(game.stage());  // too late
    listen(game.stage(), "stage");
    listen(*board, "board");
    listen(*drop, "drop");
    listen(*hint, "hint");
    listen(*box, "box");
    hint->setTouchable(false);
    box->setPosition(0, 150);
  }

  std::shared_ptr<Quad> quad(Container& parent, double width, double height) {
    return parent.addChild(std::make_shared<Quad>(width, height));
  }
  void listen(Node& node, const std::string& name) {
    node.addEventListener(NodeEvent::TOUCH, node.listener([this, name, &node](const Event& event) {
      constexpr const char* PHASES[] = {"hover", "began", "moved", "ended"};
      const Touch* touch = TouchEvent::of(event).touchOn(node);
      heard.push_back(name + " " + (touch ? PHASES[int(touch->phase)] : "left"));
    }));
  }
  std::vector<std::string> after(std::initializer_list<PointerInput> inputs) {
    heard.clear();
    for (const PointerInput& input : inputs)
      router.push(input);
    router.deliver();
    return heard;
  }

  Layer top, game;
  TouchRouter router;
  std::shared_ptr<Container> board = game.stage().addChild(std::make_shared<Container>());
  std::shared_ptr<Quad> ground = quad(*board, 100, 100);
  std::shared_ptr<Quad> drop = quad(*board, 50, 100);
  std::shared_ptr<Quad> hint = quad(*board, 100, 100);
  std::shared_ptr<Quad> box = quad(top.stage(), 200, 50);
  std::vector<std::string> heard;
};

TEST_F(Touches, BubbleFromTheNodeThatWasHit) {
  EXPECT_THAT(after({{Kind::DOWN, {10, 10}}}), ElementsAre("drop began", "board began", "stage began"));
  // The press stays with the drop, wherever it goes.
  EXPECT_THAT(after({{Kind::MOVE, {180, 160}}}), ElementsAre("drop moved", "board moved", "stage moved"));
  drop->removeFromParent();
  EXPECT_THAT(after({{Kind::UP, {150, 50}}}),
              ElementsAre("drop ended", "board ended", "stage ended", "stage hover"));
}

TEST_F(Touches, TellANodeThatTheMouseHasLeft) {
  EXPECT_THAT(after({{Kind::MOVE, {10, 10}}}), ElementsAre("drop hover", "board hover", "stage hover"));
  EXPECT_THAT(after({{Kind::MOVE, {60, 10}}}), ElementsAre("drop left", "board hover", "stage hover"));
  EXPECT_THAT(after({{Kind::MOVE, {150, 10}}}), ElementsAre("board left", "stage hover"));
  EXPECT_THAT(after({{Kind::MOVE, {150, 160}}}), ElementsAre("stage left", "box hover"));
  EXPECT_THAT(after({{Kind::LEAVE, {}}}), ElementsAre("box left"));
}

TEST_F(Touches, HoverOverWhateverComesUnderTheMouse) {
  drop->setHandCursor(true);
  after({{Kind::MOVE, {60, 10}}});
  EXPECT_FALSE(router.wantsHandCursor());
  drop->setX(50);
  EXPECT_THAT(after({}), ElementsAre("board hover", "stage hover", "drop hover"));
  EXPECT_TRUE(router.wantsHandCursor());
  after({{Kind::LEAVE, {}}});
  EXPECT_FALSE(router.wantsHandCursor());
}

TEST_F(Touches, LetFingersHoverOnTheStageAndGiveThemAFrame) {
  const auto quickTap = {PointerInput{Kind::DOWN, {10, 10}, FINGER}, {Kind::UP, {10, 10}, FINGER}};
  EXPECT_THAT(after(quickTap), ElementsAre("stage hover", "drop began", "board began", "stage began"));
  EXPECT_THAT(after({}), ElementsAre("drop ended", "board ended", "stage ended"));

  after({{Kind::DOWN, {10, 10}, FINGER}});
  EXPECT_THAT(
      after({{Kind::MOVE, {20, 10}, FINGER}, {Kind::MOVE, {30, 10}, FINGER}, {Kind::UP, {30, 10}, FINGER}}),
      ElementsAre("stage hover", "drop moved", "board moved", "stage moved"));
  EXPECT_THAT(after({}), ElementsAre("drop ended", "board ended", "stage ended"));
}

TEST_F(Touches, KnowOnePressAtATime) {
  after({{Kind::DOWN, {10, 10}, FINGER}});
  EXPECT_THAT(after({{Kind::DOWN, {60, 10}, FINGER + 1}, {Kind::MOVE, {70, 10}, FINGER + 1}}), IsEmpty());
  EXPECT_THAT(after({{Kind::UP, {70, 10}, FINGER + 1}}), IsEmpty());
  EXPECT_THAT(after({{Kind::CANCEL, {}, FINGER}}), ElementsAre("drop left", "board left", "stage left"));
}

// The window under the finger had its release, and ours never hears of it.
TEST_F(Touches, AreNotHeldUpByAPressWhoseEndWasLost) {
  after({{Kind::DOWN, {10, 10}}});
  EXPECT_THAT(after({{Kind::DOWN, {60, 10}}}),
              ElementsAre("drop left", "board left", "stage left", "board began", "stage began"));
  game.stop();
  EXPECT_THAT(after({{Kind::CANCEL, {}}}), ElementsAre("board left", "stage left"));
}

TEST_F(Touches, WaitOnlyForTheFingerThatPresses) {
  after({{Kind::DOWN, {10, 10}, FINGER}});
  EXPECT_THAT(after({{Kind::DOWN, {60, 10}, FINGER + 1},
                     {Kind::UP, {60, 10}, FINGER + 1},
                     {Kind::UP, {10, 10}, FINGER}}),
              ElementsAre("drop ended", "board ended", "stage ended"));
}

TEST_F(Touches, EndSoonAfterAStormOfClicks) {
  for (int click = 0; click < 1000; ++click)
    for (const Kind kind : {Kind::DOWN, Kind::UP})
      router.push({kind, {10, 10}});
  int clicks = 0;
  for (int turn = 0; turn < 1000; ++turn)
    clicks += std::ranges::count(after({}), "drop ended");
  EXPECT_GE(clicks, 3);
  EXPECT_LE(clicks, 6);
  EXPECT_THAT(after({{Kind::DOWN, {10, 10}}}), ElementsAre("drop began", "board began", "stage began"));
}

TEST_F(Touches, StopWhereAListenerSaysSo) {
  int others = 0;
  board->addEventListener(NodeEvent::TOUCH,
                          listener([](const Event& event) { TouchEvent::of(event).stopPropagation(); }), 1);
  board->addEventListener(NodeEvent::TOUCH, listener([&](const Event&) { ++others; }));
  EXPECT_THAT(after({{Kind::DOWN, {10, 10}}}), ElementsAre("drop began", "board began"));
  EXPECT_EQ(others, 1);
  drop->addEventListener(NodeEvent::TOUCH,
                         listener([](const Event& event) { event.stopImmediatePropagation(); }), 1);
  EXPECT_THAT(after({{Kind::UP, {10, 10}}}), IsEmpty());
}

TEST_F(Touches, ReachAListenerAddedToAnAncestorOnTheWay) {
  int moves = 0;
  const auto follow = listener([&](const Event&) { ++moves; });
  drop->addEventListener(NodeEvent::TOUCH, listener([&](const Event&) {
                           board->addEventListener(NodeEvent::TOUCH, follow);
                           drop->removeEventListeners(NodeEvent::TOUCH);
                         }));
  after({{Kind::DOWN, {10, 10}}});
  EXPECT_EQ(moves, 1);
  EXPECT_THAT(after({{Kind::MOVE, {11, 10}}}), ElementsAre("board moved", "stage moved"));
}

TEST_F(Touches, BelongToTheTopLayerFirst) {
  EXPECT_THAT(after({{Kind::DOWN, {10, 160}}}), ElementsAre("box began"));
  after({{Kind::UP, {10, 160}}});
  game.stop();
  EXPECT_THAT(after({{Kind::DOWN, {10, 10}}}), IsEmpty());
}

TEST_F(Touches, PassByWhatCannotBeTouched) {
  struct Case {
    const char* what;
    std::function<void()> arrange;
    Point point;
    std::string first;  // who hears it first
  };
  const Case cases[] = {
      {"invisible", [&] { drop->setVisible(false); }, {10, 10}, "board began"},
      {"transparent nodes swallow touches", [&] { drop->setAlpha(0); }, {10, 10}, "drop began"},
      {"the whole subtree", [&] { board->setTouchable(false); }, {10, 10}, "stage began"},
      {"outside the clip",
       [&] {
         board->setClip(Rectangle{20, 0, 80, 100});
       },
       {10, 10},
       "stage began"},
      {"inside the clip", [] {}, {30, 10}, "drop began"},
      {"squeezed to nothing", [&] { drop->setScaleX(0); }, {30, 10}, "board began"},
      {"one target",
       [&] {
         drop->setScaleX(1);
         board->setOneTarget(true);
       },
       {30, 10},
       "board began"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    each.arrange();
    EXPECT_EQ(after({{Kind::DOWN, each.point}}).at(0), each.first);
    after({{Kind::UP, each.point}});
    drop->setVisible(true);
    drop->setAlpha(1);
    board->setTouchable(true);
  }
}

// Each time a key comes to lie above the board, and the player taps it some turns after another tap.
TEST_F(Touches, MeanWhatThePlayerHasSeen) {
  constexpr int SIGHT = TouchRouter::SIGHT;
  enum Way { UNCOVERED, COVERED, LATER, AWAITED, INTERRUPTED };
  const struct {
    const char* what;
    Point first, dragged;
    const char *under, *key;  // names of the keys that he taps first, and then; "" is no key
    Way way;
    int turns;
    bool isMeant;
  } cases[] = {
      {"at once", {10, 10}, {10, 10}, "collect", "buy", UNCOVERED, 2, false},
      {"and later", {10, 10}, {10, 10}, "collect", "buy", UNCOVERED, SIGHT - 1, false},
      {"now he has seen it", {10, 10}, {10, 10}, "collect", "buy", UNCOVERED, SIGHT, true},
      {"another row", {10, 10}, {10, 10}, "accept", "accept", UNCOVERED, 2, true},
      {"elsewhere", {90, 90}, {90, 90}, "collect", "buy", UNCOVERED, 2, true},
      {"after a drag", {10, 10}, {90, 10}, "collect", "buy", UNCOVERED, 2, true},
      {"the answer to a key", {90, 90}, {90, 90}, "play", "buy", COVERED, 2, true},
      {"long after a key", {90, 90}, {90, 90}, "play", "buy", LATER, SIGHT - 1, false},
      {"a question", {90, 90}, {90, 90}, "play", "buy", INTERRUPTED, SIGHT - 1, false},
      {"while he plays", {90, 90}, {90, 90}, "", "buy", COVERED, SIGHT - 1, false},
      {"while he plays, and he has seen it", {90, 90}, {90, 90}, "", "buy", COVERED, SIGHT, true},
      {"while he waits for it", {10, 10}, {10, 10}, "", "play", AWAITED, 2, true},
      {"after a tap on another key", {10, 10}, {10, 10}, "thanks", "play", AWAITED, 2, false},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const auto wait = [this](int turns) {
      while (turns-- > 0)
        router.deliver();
    };
    const auto put = [&](const char* name) {
      const auto key = quad(game.stage(), 100, 100);
      key->name = name;
      key->setHandCursor(*name != 0);
      return key;
    };
    wait(SIGHT);
    const auto under = put(each.under);
    after({{Kind::DOWN, each.first}, {Kind::MOVE, each.dragged}});
    after({{Kind::UP, each.dragged}});
    under->removeFromParent();
    const auto key = put(each.key);
    if (each.way == LATER) wait(3 * SIGHT);
    if (each.way != UNCOVERED) router.onCovered();
    if (each.way == AWAITED) router.onCovered(0);
    if (each.way == INTERRUPTED) router.onInterrupted();
    wait(each.turns - 1);
    bool isOnTarget = false;
    key->addEventListener(NodeEvent::TOUCH, listener([&](const Event& event) {
                            const Touch* touch = TouchEvent::of(event).touchOn(*key, TouchPhase::ENDED);
                            if (touch) isOnTarget = touch->isOnTarget;
                          }));
    after({{Kind::DOWN, {10, 10}}});
    after({{Kind::UP, {10, 10}}});
    EXPECT_EQ(isOnTarget, each.isMeant);
    key->removeFromParent(true);
  }
}

// The key's name changes under his finger.
TEST_F(Touches, InASeriesMeanTheFirstUntilThePlayerMustHaveSeenTheRest) {
  const auto key = quad(game.stage(), 100, 100);
  key->setHandCursor(true);
  std::vector<bool> isMeant;
  key->addEventListener(NodeEvent::TOUCH, listener([&](const Event& event) {
                          const Touch* touch = TouchEvent::of(event).touchOn(*key, TouchPhase::ENDED);
                          if (touch) isMeant.push_back(touch->isOnTarget);
                        }));
  const struct {
    const char* what;
    int turns;  // between two taps
    double seconds;
    std::vector<bool> isMeant;
  } cases[] = {
      {"a quick one", TouchRouter::SIGHT - 3, 0, {true, false, false, true}},
      {"a slow device", 6, 0.1, {true, true, true, true}},
      {"one that hangs", 1, 0.9, {true, false, false, false}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    for (int turn = 0; turn < 2 * TouchRouter::SIGHT; ++turn)
      router.deliver();
    isMeant.clear();
    for (const char* name : {"collect", "buy", "accept", "close"}) {
      key->name = name;
      after({{Kind::DOWN, {10, 10}}});
      after({{Kind::UP, {10, 10}}});
      for (int turn = 0; turn < each.turns; ++turn)
        router.deliver(each.seconds);
    }
    EXPECT_EQ(isMeant, each.isMeant);
  }
}

TEST_F(Touches, MeanTheNextKeyThatWasThereBefore) {
  int pressed = 0;
  for (const double x : {0, 50}) {
    const auto key = quad(game.stage(), 50, 100);
    key->setX(x);
    key->name = x == 0 ? "music" : "sound";
    key->setHandCursor(true);
    key->addEventListener(NodeEvent::TOUCH, listener([&pressed, &key = *key](const Event& event) {
                            const Touch* touch = TouchEvent::of(event).touchOn(key, TouchPhase::ENDED);
                            if (touch && touch->isOnTarget) ++pressed;
                          }));
  }
  for (const double x : {45, 55}) {
    after({{Kind::DOWN, {x, 10}}});
    after({{Kind::UP, {x, 10}}});
  }
  EXPECT_EQ(pressed, 2);
}

TEST_F(Touches, TurnTheWheelUnderTheMouse) {
  std::vector<double> turned;
  const auto note = [&](const Event& event) {
    turned.push_back(event.data.toNumber());
    event.stopImmediatePropagation();
  };
  board->addEventListener(NodeEvent::MOUSE_WHEEL, listener(note));
  game.stage().addEventListener(NodeEvent::MOUSE_WHEEL, listener(note));
  after({{Kind::WHEEL, {10, 10}, PointerInput::MOUSE, -2}, {Kind::WHEEL, {150, 10}, PointerInput::MOUSE, 1}});
  EXPECT_THAT(turned, ElementsAre(-2, 1));
}

}  // namespace
}  // namespace ravelo
