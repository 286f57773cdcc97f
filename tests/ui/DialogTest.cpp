#include <gmock/gmock.h>

#include <functional>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "UiTest.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "platform/assets/Pack.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"
#include "ui/dialogs/GamePreloader.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupDisplayList.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/input/KeyboardManager.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/scene/SceneStarling.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Log = std::vector<std::string>;

Log told;  // what happened to the dialogs since the test looked last

Log news() {
  return std::exchange(told, {});
}

constexpr const char* PLACE = R"("dialog": {"layer": "POPUPS", "size": [720, 720], "align": "center"})";

// A dialog that writes down what happens to it. Its letter stands for it.
class Probe : public UIContainerSB {
 public:
  Probe(char sign, int number) : UIContainerSB("probe", MODAL), letter(1, sign), _number(number) {}
  const std::string letter;

 protected:
  void initialize() override {
    told.push_back(letter + " built with " + std::to_string(_number));
    onClick("btn_ok", &Probe::onOk);
  }
  void onShowCompleted() override { told.push_back(letter + " is open"); }
  void onHideCompleted() override { told.push_back(letter + " is gone"); }
  void onOk() { told.push_back(letter + " is pressed"); }

 private:
  const int _number;
};

template <char LETTER>
struct Popup : Probe {
  explicit Popup(int number = 0) : Probe(LETTER, number) {}
};
using A = Popup<'A'>;
using B = Popup<'B'>;
using C = Popup<'C'>;
struct Note : Probe {
  static constexpr bool STANDS_ALONE = false;
  explicit Note(int number) : Probe('N', number) {}
};

class DialogTest : public UiTest {
 protected:
  DialogTest() {
    told.clear();
    addProbe();
  }
  static void addProbe() {
    addLayout("probe", std::string("{") + PLACE + R"(, "children": [
        {"type": "rectangle", "size": [640, 360]},
        {"name": "title", "children": [{"type": "text", "name": "txt_title|a note", "size": [200, 40]}]},
        {"name": "btn_ok", "children": [{"type": "rectangle", "size": [90, 60]}]},
        {"name": "btn_close", "x": 500, "children": [{"type": "rectangle", "size": [90, 60]}]}]})");
  }

  // Writes down what the bus tells, too.
  void listenToBus() {
    for (const auto type : {FwEventType::DIALOG_SHOW_EVENT, FwEventType::DIALOG_HIDE_EVENT,
                            FwEventType::POPUPS_LIST_IS_CLEAR, FwEventType::BACK_KEY_PRESSED})
      Framework::addEventListener(type, ears.listener([](const Event& event) {
        const auto dialog = event.data.native<UIContainer>();
        told.push_back(std::string(event.type.substr(13)) + " " +
                       (dialog ? static_cast<Probe&>(*dialog).letter : event.data.toText()));
      }));
  }
  // The OK of whichever is on top.
  void tap() {
    for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      device->touches().push({.kind = kind, .position = {300, 30}});
      turns(1);
    }
  }
  // What is on the scene and doesn't leave it.
  static std::string shown() {
    const auto dialog = std::dynamic_pointer_cast<Probe>(PopupManager::current());
    return dialog ? dialog->letter : "";
  }

  struct : Lifetime {
  } ears;
};

TEST_F(DialogTest, OpensAndClosesInOrder) {
  listenToBus();
  const auto dialog = UIContainer::make<A>(7);
  dialog->hide();
  EXPECT_THAT(news(), IsEmpty());

  dialog->show();
  EXPECT_THAT(news(), ElementsAre("DIALOG_SHOW_EVENT Popup<'A'>", "A built with 7"));
  EXPECT_NEAR(dialog->MC()->alpha(), 0, 0.01);
  EXPECT_TRUE(dialog->getDialogElement<TextField>("title|txt_title"));
  EXPECT_FALSE(dialog->getDialogElement("txt_title"));
  seconds(0.4);
  EXPECT_THAT(news(), ElementsAre("A is open"));
  EXPECT_EQ(dialog->MC()->alpha(), 1);
  EXPECT_EQ(dialog->MC()->x(), (1280 - 720) / 2.0);

  dialog->hide();
  dialog->hide();
  EXPECT_THAT(news(), ElementsAre("DIALOG_HIDE_EVENT A"));
  EXPECT_TRUE(dialog->isVisible());
  seconds(0.2);
  EXPECT_THAT(news(), ElementsAre("A is gone", "DIALOG_HIDE_EVENT A"));
  EXPECT_FALSE(dialog->isVisible());

  dialog->show();  // a screen opens again, also while it goes out
  dialog->hide();
  dialog->show();
  seconds(0.5);
  EXPECT_TRUE(dialog->isVisible());
  EXPECT_EQ(dialog->MC()->alpha(), 1);
}

// What the list of popups looks like from outside after some requests: who is on the screen, and who opens
// as each of them is closed. However a request ends, it is told once.
TEST_F(DialogTest, PopupsTakeTurns) {
  struct Case {
    std::string requests, order;
  };
  const Case cases[] = {
      {"show:A", "A"},
      {"push:A", "A"},
      {"show:A show:B", "BA"},
      {"show:A push:B", "AB"},
      {"show:A show:B show:C", "CBA"},
      {"show:A push:B close", "B"},
      {"show:A push:B show:B", "BA"},
      {"show:A push:B push:C push:B", "ACB"},
      {"show:A show:A push:A", "A"},
      {"show:N show:N push:N", "NNN"},
      {"show:A push:B forget", ""},
      {"show:A push:B stop", ""},
      {"show:A push:B stop start", "B"},
      {"stop show:A push:B show:C start", "CAB"},
      {"walk push:A", ""},
  };
  for (const Case& test : cases) {
    run.reset();
    run = std::make_unique<Run>(*device);
    Framework::initialize();
    turns(3);
    addProbe();

    int asked = 0, ended = 0;
    std::istringstream requests(test.requests);
    for (std::string request; requests >> request;) {
      const auto whenClosed = [&] { ++ended; };
      const auto ask = [&](char letter, bool now) {
        ++asked;
        if (letter == 'A') return now ? PopupManager::showPopup<A>() : PopupManager::pushPopup<A>();
        if (letter == 'B') return now ? PopupManager::showPopup<B>() : PopupManager::pushPopup<B>();
        if (letter == 'C') return now ? PopupManager::showPopup<C>() : PopupManager::pushPopup<C>();
        return now ? PopupManager::showPopup<Note>(asked) : PopupManager::pushPopup<Note>(asked);
      };
      if (request.size() == 6) ask(request[5], request.starts_with("show")).whenClosed(whenClosed);
      if (request == "close") PopupManager::current()->hide();
      if (request == "forget") PopupManager::hideAllPopups();
      if (request == "stop") PopupManager::stop();
      if (request == "start") PopupManager::start();
      if (request == "walk") PopupManager::isMovedAvatarOnMapToTarget() = true;
    }
    std::string order;
    while (!shown().empty()) {
      order += shown();
      ASSERT_TRUE(PopupManager::isNowPopupDisplayed());
      PopupManager::current()->hide();
    }
    EXPECT_EQ(order, test.order) << test.requests;
    EXPECT_FALSE(PopupManager::isNowPopupDisplayed());
    seconds(0.6);
    EXPECT_EQ(SceneStarling::scene().childCount(), 0) << test.requests;
    PopupManager::start();
    while (!shown().empty())
      PopupManager::current()->hide();
    seconds(0.6);
    EXPECT_EQ(ended, asked) << test.requests;
  }
}

// A second wish for it waits for the same end.
TEST_F(DialogTest, ADialogOnTheScreenKeepsItsContent) {
  int ends = 0;
  PopupManager::showPopup<A>(1).whenClosed([&ends] { ++ends; });
  news();
  PopupManager::showPopup<A>(2).whenClosed([&ends] { ++ends; });
  PopupManager::pushPopup<A>(3).whenClosed([&ends] { ++ends; });
  EXPECT_THAT(news(), IsEmpty());
  EXPECT_EQ(ends, 0);
  PopupManager::current()->hide();
  seconds(0.5);
  EXPECT_EQ(ends, 3);
  EXPECT_FALSE(PopupManager::current());
}

TEST_F(DialogTest, OfTwoAboveEachOtherOneShowsItsX) {
  PopupManager::showOverLevel<A>();
  const auto lower = std::static_pointer_cast<Probe>(PopupManager::onTop());
  const auto x = lower->getDialogElement("btn_close");
  EXPECT_TRUE(x->isVisible());
  const auto shop = PopupManager::showPopup<B>();
  EXPECT_FALSE(x->isVisible());
  shop.close();
  EXPECT_TRUE(x->isVisible());
}

TEST_F(DialogTest, TheNextPopupOpensWhileTheLastOneFades) {
  PopupManager::showPopup<A>();
  PopupManager::pushPopup<B>();
  seconds(0.5);
  news();
  listenToBus();
  PopupManager::current()->hide();
  EXPECT_THAT(news(), ElementsAre("DIALOG_SHOW_EVENT Popup<'B'>", "B built with 0", "DIALOG_HIDE_EVENT A"));
  EXPECT_EQ(SceneStarling::scene().childCount(), 2);
  seconds(0.6);
  PopupManager::current()->hide();
  news();
  turns(1);
  EXPECT_THAT(news(), ElementsAre("POPUPS_LIST_IS_CLEAR "));
}

TEST_F(DialogTest, ClosesWhateverItsListenersDo) {
  int reports = 0;
  device->setUncaughtHandler([&](const std::exception_ptr&) { ++reports; });
  Framework::addEventListener(FwEventType::DIALOG_HIDE_EVENT,
                              ears.listener([](const Event&) { throw std::runtime_error("a bug"); }));
  const auto request = PopupManager::showPopup<A>();
  request.close();
  seconds(0.5);
  EXPECT_TRUE(request.isOver());
  EXPECT_EQ(SceneStarling::scene().childCount(), 0);
  EXPECT_GT(reports, 0);
}

struct Broken : UIContainerSB {
  Broken() : UIContainerSB("probe", MODAL) {}
  void initialize() override { throw std::runtime_error("a bug"); }
};
struct Missing : UIContainerSB {
  Missing() : UIContainerSB("no such document", MODAL) {}
};

TEST_F(DialogTest, ABrokenDialogMakesWayForTheNextPopup) {
  int reports = 0, ends = 0;
  device->setUncaughtHandler([&](const std::exception_ptr&) { ++reports; });
  PopupManager::showPopup<A>();
  PopupManager::showPopup<Broken>().whenClosed([&] { ++ends; });
  PopupManager::showPopup<Missing>().whenClosed([&] { ++ends; });
  seconds(0.5);
  EXPECT_EQ(reports, 2);
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(shown(), "A");
  EXPECT_EQ(SceneStarling::scene().childCount(), 1);
}

TEST_F(DialogTest, TheKeyboardBelongsToThePopupOnTop) {
  KeyboardManager::catchKeyboard();
  struct : Lifetime {
    int keys = 0;
    void onKey() { ++keys; }
  } screen;
  auto& keyboard = device->keyboard();
  keyboard.addEventListener(Keyboard::DOWN, screen.listener(&decltype(screen)::onKey));
  PopupManager::showPopup<A>();
  PopupManager::showPopup<B>();
  seconds(0.6);
  news();

  for (const int code : {Key::ENTER, Key::SPACE, int{'A'}}) {
    keyboard.press({.keyCode = code});
    keyboard.release({.keyCode = code});
  }
  EXPECT_THAT(news(), ElementsAre("B is pressed", "B is pressed"));
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_EQ(shown(), "A");
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_EQ(shown(), "");
  EXPECT_EQ(screen.keys, 0);

  seconds(0.5);
  news();
  listenToBus();
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_TRUE(keyboard.press({.keyCode = 'A'}));
  EXPECT_THAT(news(), ElementsAre("BACK_KEY_PRESSED "));
  EXPECT_EQ(screen.keys, 1);
}

TEST_F(DialogTest, TellsOfKeysThatNoPopupGets) {
  KeyboardManager::catchKeyboard();
  for (const auto type :
       {KeyboardManager::EVENT_PRESSED, KeyboardManager::EVENT_DOWN, KeyboardManager::EVENT_UP})
    KeyboardManager::eventDispatcher().addEventListener(type, ears.listener([](const Event& event) {
      told.push_back(std::string(event.type.substr(17)) + " " + Json::write(event.data));
    }));
  auto& keyboard = device->keyboard();
  for (int time = 0; time < 2; ++time) {
    keyboard.press({.keyCode = 'A'});
    keyboard.press({.keyCode = 'A', .isRepeated = true});
    keyboard.release({.keyCode = 'A'});
    EXPECT_THAT(news(), ElementsAre("EVENT_PRESSED 65", R"(EVENT_DOWN {"keyCode":65,"count":1})",
                                    R"(EVENT_DOWN {"keyCode":65,"count":2})", "EVENT_UP 65"));
  }
  PopupManager::showPopup<A>();
  news();
  keyboard.press({.keyCode = 'A'});
  keyboard.release({.keyCode = 'A'});
  EXPECT_THAT(news(), IsEmpty());
}

struct Letter : UIContainerSB {
  static constexpr bool STANDS_ALONE = false;
  explicit Letter(int number) : UIContainerSB("probe", MODAL), _number(number) {}
  void initialize() override { onClick("btn_ok", &Letter::answer); }
  void answer() {
    told.push_back("answered " + std::to_string(_number));
    hide();
  }
  const int _number;
};

// The second one looks the same, and says something else.
TEST_F(DialogTest, ADoublePressAnswersOneOfTwoMessages) {
  KeyboardManager::catchKeyboard();
  const auto enter = [this](int held) {
    device->keyboard().press({.keyCode = Key::ENTER});
    turns(held);
    device->keyboard().release({.keyCode = Key::ENTER});
  };
  const std::function<void()> ways[] = {[&] { tap(), turns(6), tap(); },
                                        [&] { enter(0), turns(6), enter(0); },
                                        [&] { enter(0), turns(6), enter(TouchRouter::SIGHT); }};
  for (const auto& pressTwice : ways) {
    for (const int number : {1, 2})
      PopupManager::pushPopup<Letter>(number);
    seconds(1);
    pressTwice();
    EXPECT_THAT(news(), ElementsAre("answered 1"));
    seconds(1);
    pressTwice();
    EXPECT_THAT(news(), ElementsAre("answered 2"));
    seconds(1);
  }
}

TEST_F(DialogTest, WhatComesBackCanBePressedAtOnce) {
  KeyboardManager::catchKeyboard();
  PopupManager::showPopup<A>();
  PopupManager::showPopup<B>();
  seconds(2);
  device->keyboard().press({.keyCode = Key::BACK});
  seconds(0.4);
  news();
  tap();
  EXPECT_THAT(news(), ElementsAre("A is pressed"));
}

TEST_F(DialogTest, KeysMoveTheMark) {
  struct Question : UIContainerSB {
    Question() : UIContainerSB("question", MODAL) {}
    void initialize() override {
      for (const char* name : {"yes", "no", "later", "hidden"})
        onClick(name, [name] { told.push_back(name); });
    }
  };
  const auto key = [](const char* name, int x, int y, const char* more = "") {
    return std::string(R"({"name": ")") + name + R"(", "x": )" + std::to_string(x) + R"(, "y": )" +
           std::to_string(y) + more + R"(, "children": [{"type": "rectangle", "size": [90, 60]}]})";
  };
  addLayout("question", std::string("{") + PLACE + R"(, "children": [)" + key("no", 0, 300) + "," +
                            key("yes", 200, 300) + "," + key("later", 100, 400) + "," +
                            key("hidden", 300, 300, R"(, "visible": false)") + "," +
                            key("btn_close", 400, 0) + "]}");
  KeyboardManager::catchKeyboard();
  PopupManager::showPopup<Question>();
  seconds(0.6);
  news();
  const auto type = [this](const KeyEvent& event) {
    device->keyboard().press(event);
    device->keyboard().release(event);
    device->keyboard().press({.keyCode = Key::ENTER});
    device->keyboard().release({.keyCode = Key::ENTER});
    return news();
  };
  EXPECT_THAT(type({}), ElementsAre("yes"));  // the main one
  EXPECT_THAT(type({.keyCode = Key::TAB}), ElementsAre("later"));
  EXPECT_THAT(type({.keyCode = Key::RIGHT}), ElementsAre("no"));
  EXPECT_THAT(type({.keyCode = Key::LEFT}), ElementsAre("later"));
  EXPECT_THAT(type({.keyCode = Key::TAB, .shiftKey = true}), ElementsAre("yes"));
}

// What is awaited can't be left. A message can be answered meanwhile.
TEST_F(DialogTest, ABusyGameHearsNoKeys) {
  MessageDialogs::install();
  KeyboardManager::catchKeyboard();
  Framework::applicationIsReady() = true;
  addLayout("dialog_message_ok", R"({"dialog": {"layer": "OVERALL", "index": 90}, "children": [
      {"name": "btn_ok", "children": [{"type": "rectangle", "size": [90, 60]}]}]})");
  PopupManager::showPopup<A>();
  GamePreloader::preloaderShowForAction("BILLING");
  const auto back = [this] { device->keyboard().press({.keyCode = Key::BACK}); };
  back();
  EXPECT_EQ(shown(), "A");
  Message::showMessage("still waiting");
  EXPECT_EQ(shown(), "");
  back();
  EXPECT_EQ(shown(), "A");
  back();
  EXPECT_EQ(shown(), "A");
  GamePreloader::preloaderHideForAction("BILLING");
  seconds(0.5);
  back();
  EXPECT_EQ(shown(), "");
}

TEST_F(DialogTest, MessagesAreSeenWhileOtherPopupsWait) {
  MessageDialogs::install();
  PopupManager::stop();
  bool isAnswered = false;
  Message::showConnectionProblem([&isAnswered] { isAnswered = true; });
  seconds(0.6);
  device->keyboard().press({.keyCode = Key::ENTER});
  EXPECT_TRUE(isAnswered);
}

TEST_F(DialogTest, AStrayKeyNeitherBuysNorDeclines) {
  struct Offer : UIContainerSB {
    Offer() : UIContainerSB("probe", MODAL) {}
    void initialize() override {
      onClick("title", [] { told.push_back("declined"); });
      onPurchase("btn_ok", [] { told.push_back("bought"); });
    }
  };
  KeyboardManager::catchKeyboard();
  PopupManager::showPopup<Offer>();
  seconds(2);
  for (const int code : {Key::ENTER, Key::SPACE}) {
    device->keyboard().press({.keyCode = code});
    device->keyboard().release({.keyCode = code});
  }
  EXPECT_THAT(news(), IsEmpty());
  EXPECT_TRUE(PopupManager::current());
}

TEST_F(DialogTest, StandsInItsLayerWhereItBelongs) {
  const auto element = [](std::string_view name, SceneLayer layer, int index) {
    auto made = std::make_shared<SceneElementStarling>(layer, index);
    made->name = name;
    return made;
  };
  const auto message = element("message", SceneLayer::OVERALL, 90),
             game = element("game", SceneLayer::PRIMARY, 10),
             popup = element("popup", SceneLayer::POPUPS, 100),
             other = element("other", SceneLayer::POPUPS, 100);
  const auto order = [] {
    std::string names;
    for (const auto& child : SceneStarling::scene().children())
      names += child->name + " ";
    return names;
  };
  for (const auto& one : {message, game, popup, other})
    SceneStarling::showChild(one);
  EXPECT_EQ(order(), "game other popup message ");
  SceneStarling::showChild(popup);  // of two equals, the one shown last lies beneath
  EXPECT_EQ(order(), "game popup other message ");
  SceneStarling::hideChild(*other);
  SceneStarling::hideChild(*other);
  EXPECT_EQ(order(), "game popup message ");
  SceneStarling::moveElementToLayer(game, SceneLayer::POPUPS_OVER, 0);
  SceneStarling::moveElementToLayer(other, SceneLayer::PRIMARY, 0);
  EXPECT_EQ(order(), "popup game message ");
  SceneStarling::unregisterChild("game");
  EXPECT_EQ(order(), "popup message ");
}

TEST_F(DialogTest, OneThatCannotBePressedKeepsTouchesFromWhatLiesBeneath) {
  const auto dialog = UIContainer::make<A>(), other = UIContainer::make<A>();
  dialog->show();
  other->show();
  seconds(0.5);
  const auto hit = [place = dialog->getDialogElement("btn_ok")->toStage({45, 30})] {
    return Framework::stageStarling()->hitTest(place);
  };
  dialog->bringOnTop();
  EXPECT_TRUE(hit()->isInside(*dialog->MC()));
  dialog->interactionTurnOff();
  EXPECT_EQ(hit(), dialog->dialog()->modalFon().get());
  dialog->interactionTurnOn();
  EXPECT_TRUE(hit()->isInside(*dialog->MC()));
}

// A panel that somebody has closed meanwhile opens for the next one who wants it.
TEST_F(DialogTest, StaysOpenWhileSomebodyHoldsIt) {
  const auto panel = UIContainer::make<A>();
  auto one = panel->hold(), other = panel->hold();
  one.reset();
  EXPECT_FALSE(panel->isClosing());
  panel->hide();
  seconds(0.5);
  one = panel->hold();
  EXPECT_TRUE(panel->isVisible());
  one.reset();
  other.reset();
  EXPECT_TRUE(panel->isClosing());
}

// Content that has moved away from its place keeps that distance.
TEST_F(DialogTest, FitsTheSceneAlsoWhenTheWindowChanges) {
  addLayout("tall", R"({"dialog": {"size": [720, 720], "align": "center", "scale": "height"},
                        "children": [{"type": "rectangle", "size": [720, 720]}]})");
  struct Tall : UIContainerSB {
    Tall() : UIContainerSB("tall") {}
  };
  const auto dialog = UIContainer::make<A>();
  const auto tall = UIContainer::make<Tall>();
  dialog->show();
  tall->show();
  seconds(0.5);
  dialog->MC()->setX(dialog->MC()->x() + 100);
  for (const auto& [width, height] : {std::pair{1280, 720}, std::pair{960, 720}, std::pair{2000, 1000}}) {
    device->resize(width, height);
    const double sceneWidth = Settings::SCENE_WIDTH(), sceneHeight = Settings::SCENE_HEIGHT();
    EXPECT_NEAR(dialog->MC()->x(), (sceneWidth - 720) / 2 + 100, 1e-9);
    EXPECT_NEAR(dialog->MC()->y(), (sceneHeight - 720) / 2, 1e-9);
    EXPECT_EQ(dialog->dialog()->modalFon()->width(), sceneWidth);
    EXPECT_EQ(dialog->dialog()->modalFon()->height(), sceneHeight);
    EXPECT_NEAR(tall->MC()->height(), sceneHeight, 1e-9);
  }
}

// Where the content stands and how large it is: when it begins, half-way, and when the way is over.
TEST_F(DialogTest, ComesAndGoesAsItsDocumentSays) {
  constexpr double HOME = 60;
  struct Look {
    double y, scaleX, scaleY, alpha;
  };
  const struct {
    const char *show, *hide;
    double showTime, hideTime;
    Look coming, halfGone;
  } cases[] = {
      {"SIMPLE_FADE_IN", "SIMPLE_FADE_OUT", 0.3, 0.05, {HOME, 1, 1, 0}, {}},
      {"FADE_IN_WITH_MOVE", "FADE_OUT_WITH_MOVE", 0.3, 0.3, {HOME - 20, 1, 1, 1}, {HOME - 10, 1, 1, 1}},
      {"FADE_IN_WITH_ZOOM", "FADE_OUT_WITH_ZOOM", 0.3, 0.3, {HOME + 297, 0.01, 0.01, 1}, {}},
      {"FADE_IN_WITH_MOVE_FROM_DOWN_TO_UP",
       "FADE_OUT_WITH_MOVE_FROM_UP_TO_DOWN",
       0.4,
       0.4,
       {720, 1, 1, 1},
       {HOME + 330, 1, 1, 1}},
      {"MOVE_FROM_DOWN_TO_UP", "MOVE_FROM_UP_TO_DOWN", 0.5, 0.5, {720, 1, 1, 1}, {}},
      {"FADE_IN_ELASTIC", "FADE_OUT_ELASTIC", 0.4, 0.4, {HOME + 120, 1, 0.6, 1}, {HOME, 1, 1, 0.5}},
  };
  struct Sheet : UIContainerSB {
    Sheet() : UIContainerSB("sheet") {}
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.show);
    addLayout("sheet", std::string(R"({"dialog": {"size": [600, 600], "align": "center", "show": ")") +
                           test.show + R"(", "hide": ")" + test.hide + R"("},
                           "children": [{"type": "rectangle", "size": [600, 600]}]})");
    const auto sheet = UIContainer::make<Sheet>();
    const auto expectLook = [&sheet](const Look& look, double share = 0.001) {
      EXPECT_NEAR(sheet->MC()->y(), look.y, 100 * share);
      EXPECT_NEAR(sheet->MC()->scaleX(), look.scaleX, share);
      EXPECT_NEAR(sheet->MC()->scaleY(), look.scaleY, share);
      EXPECT_NEAR(sheet->MC()->alpha(), look.alpha, share);
    };
    sheet->show();
    expectLook(test.coming);
    EXPECT_FALSE(sheet->MC()->isTouchable());
    seconds(test.showTime + 0.04);
    expectLook({HOME, 1, 1, 1});
    EXPECT_TRUE(sheet->MC()->isTouchable());

    sheet->hide();
    if (test.halfGone.scaleX > 0) {
      seconds(test.hideTime / 2);
      expectLook(test.halfGone, 0.1);  // frames come a little early or late
      seconds(test.hideTime / 2);
    } else {
      seconds(test.hideTime);
    }
    turns(1);
    EXPECT_FALSE(sheet->isVisible());
  }
}

TEST_F(DialogTest, APopupFetchesItsPicturesWhenItFirstOpens) {
  static int opened;
  opened = 0;
  struct Fetched : PopupDisplayList {
    Fetched() : PopupDisplayList("probe", "fetched") {}
    void initialize() override { ++opened; }
  };
  MessageDialogs::install();
  addLayout("dialog_message_error", R"({"dialog": {"layer": "OVERALL", "index": 90}})");
  int ends = 0;
  const auto ask = [&] { PopupManager::showPopup<Fetched>().whenClosed([&ends] { ++ends; }); };
  PopupManager::pushPopup<A>();
  for (int tries = 1; tries <= 7; ++tries) {
    ask();
    EXPECT_FALSE(PopupManager::current());
    ASSERT_TRUE(happens([&] { return ends == tries; }));
    ASSERT_TRUE(PopupManager::current());
    EXPECT_EQ(PopupManager::current()->className(), "MenuMessageErrorSB");
    PopupManager::current()->hide();
    seconds(0.5);
    EXPECT_EQ(shown(), "A") << "the next one has its turn";
  }
  const Folder packs(device->files().installed.path() / "packs");
  Pack pack;
  pack.documents.push_back({"picture", Pack::DocumentKind::JSON, "{}"});
  ASSERT_TRUE(packs.write("fetched.pack", pack.write()));
  ask();
  ask();
  ASSERT_TRUE(happens([] { return PopupManager::current() != nullptr; }));
  EXPECT_EQ(opened, 1);
  PopupManager::current()->hide();
  PopupManager::showPopup<Fetched>();
  EXPECT_EQ(opened, 2) << "its pictures are there";
}

TEST_F(DialogTest, OneBeforeACastStandsBeforeAStillPicture) {
  struct Reading : UIContainerSB {
    Reading() : UIContainerSB("probe", CAST) {}
  };
  const auto screen = std::make_shared<SceneElementStarling>(SceneLayer::PRIMARY, 10),
             panel = std::make_shared<SceneElementStarling>(SceneLayer::POPUPS, 2);
  screen->addChild(std::make_shared<Quad>(10, 10));
  SceneStarling::showChild(screen);
  SceneStarling::showChild(panel);
  PopupManager::showPopup<Reading>();
  turns(2);
  EXPECT_TRUE(SceneStarling::inCast());
  EXPECT_FALSE(screen->isVisible());
  EXPECT_TRUE(SceneStarling::checkChildVisibility(*screen));
  EXPECT_TRUE(panel->isVisible());
  EXPECT_EQ(SoundManager::volumeLevel(), 0.5);
  EXPECT_EQ(SceneStarling::scene().childAt(0)->name, "castBitmap");

  const auto late = std::make_shared<SceneElementStarling>(SceneLayer::PRIMARY_OVER, 1);
  SceneStarling::showChild(late);
  EXPECT_FALSE(late->isVisible()) << "it joins the cast";
  PopupManager::current()->hide();
  seconds(0.5);
  EXPECT_FALSE(SceneStarling::inCast());
  EXPECT_TRUE(screen->isVisible() && late->isVisible());
  EXPECT_EQ(SoundManager::volumeLevel(), 1);
  EXPECT_EQ(SceneStarling::scene().childCount(), 3);
}

TEST_F(DialogTest, WithoutAStillPictureItStandsBeforeTheScreenItself) {
  struct Reading : UIContainerSB {
    Reading() : UIContainerSB("probe", CAST) {}
  };
  struct Undrawable : Quad {
    Undrawable() : Quad(10, 10) {}
    void draw(Renderer&, const DrawState&) override { throw std::runtime_error("a bug"); }
  };
  const auto screen = std::make_shared<SceneElementStarling>(SceneLayer::PRIMARY, 10);
  screen->addChild(std::make_shared<Undrawable>());
  SceneStarling::showChild(screen);
  PopupManager::showPopup<Reading>();
  EXPECT_TRUE(PopupManager::current());
  EXPECT_FALSE(SceneStarling::inCast());
  EXPECT_TRUE(screen->isVisible());
  screen->removeChildren(true);
  turns(2);
}

TEST_F(DialogTest, TheCurtainRisesWhenTheScreenBehindItCannotBeBuilt) {
  device->setUncaughtHandler([](const std::exception_ptr&) {});
  const auto& stage = *Framework::stageStarling();
  const int before = stage.childCount();
  ScreenLoader::show([] { throw std::runtime_error("a bug"); });
  ScreenLoader::show([] {
    ScreenLoader::show([] { throw std::runtime_error("a second journey begins while it is down"); });
    ScreenLoader::hideAfter([] { throw std::runtime_error("a late bug"); });
  });
  seconds(1);
  EXPECT_EQ(stage.childCount(), before + 1);
  seconds(5);
  EXPECT_EQ(stage.childCount(), before);
}

}  // namespace
}  // namespace ravelo
