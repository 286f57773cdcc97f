#include <gmock/gmock.h>

#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "UiTest.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "platform/display/Quad.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/input/KeyboardManager.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Log = std::vector<std::string>;

Log told;  // what happened to the dialogs since the test looked last

Log news() {
  return std::exchange(told, {});
}

// A dialog that writes down what happens to it. Its letter stands for it.
class Probe : public UIContainerSB {
 public:
  Probe(Key key, std::string_view className, char sign)
      : UIContainerSB(key, className, "probe", MODAL), letter(1, sign) {}

  const std::string letter;
  bool fades = false;

 protected:
  void initialize() override {
    UIContainerSB::initialize();
    told.push_back(letter + " built with " + std::to_string(dialogData.level));
  }
  void addEventListeners() override { told.push_back(letter + " listens"); }
  void removeEventListeners() override { told.push_back(letter + " is deaf"); }
  bool isShowAnimation() const override { return fades; }
  void onShowCompleted() override { told.push_back(letter + " is open"); }
  void onHideCompleted() override { told.push_back(letter + (MC() ? " keeps its content" : " is empty")); }
};

struct A : Probe {
  static A& getInstance() { return instanceOf<A>(); }
  explicit A(Key key) : Probe(key, "MenuLevelStartSB", 'A') {}
};
struct B : Probe {
  static B& getInstance() { return instanceOf<B>(); }
  explicit B(Key key) : Probe(key, "MenuLevelWonSB", 'B') {}
};
struct C : Probe {
  static C& getInstance() { return instanceOf<C>(); }
  explicit C(Key key) : Probe(key, "MenuShopPacksSB", 'C') {}
};

class DialogTest : public UiTest {
 protected:
  DialogTest() {
    told.clear();
    addLayout("probe", R"({"children": [
        {"type": "rectangle", "size": [640, 360]},
        {"name": "title", "children": [{"type": "text", "name": "txt_title|a note", "size": [200, 40]}]}]})");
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
  static std::string shown() {
    std::string letters;
    for (const auto& node : SceneStarling::scene().children())
      for (const Probe* probe : probes())
        if (node == probe->dialog() && !probe->isClosing()) letters += probe->letter;
    return letters;
  }
  static std::vector<Probe*> probes() { return {&A::getInstance(), &B::getInstance(), &C::getInstance()}; }
  static Probe& probe(std::string_view letter) {
    return *probes()[static_cast<std::size_t>(letter[0] - 'A')];
  }

  struct : Lifetime {
  } ears;
};

TEST_F(DialogTest, OpensAndClosesInOrder) {
  auto& dialog = A::getInstance();
  EXPECT_EQ(&dialog, &A::getInstance());
  listenToBus();
  dialog.hide();
  EXPECT_THAT(news(), IsEmpty());

  dialog.fades = true;
  dialog.dialogData = {.level = 7, .callback = [] { told.push_back("called back"); }};
  dialog.show();
  EXPECT_THAT(news(), ElementsAre("DIALOG_SHOW_EVENT MenuLevelStartSB", "A built with 7", "A listens"));
  EXPECT_NEAR(dialog.MC()->alpha(), 0, 0.01);
  EXPECT_TRUE(dialog.getDialogElement<TextField>("title|txt_title"));
  EXPECT_FALSE(dialog.getDialogElement("txt_title"));
  seconds(0.6);
  EXPECT_THAT(news(), ElementsAre("A is open"));

  dialog.hide();
  dialog.hide();
  EXPECT_THAT(news(), ElementsAre("DIALOG_HIDE_EVENT A"));
  EXPECT_TRUE(dialog.isVisible());
  seconds(0.6);
  EXPECT_THAT(news(), ElementsAre("A is deaf", "A is empty", "DIALOG_HIDE_EVENT A", "called back"));
  EXPECT_FALSE(dialog.isVisible());

  dialog.show();
  dialog.hide();
  seconds(0.6);
  EXPECT_THAT(news(), testing::Not(testing::Contains("called back")));
}

// What the list of popups looks like from outside after some requests: who is on the screen, and who opens
// as each of them is closed.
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
      {"show:A push:B forget", ""},
      {"show:A push:B stop", ""},
      {"show:A push:B stop start", "B"},
      {"stop show:A push:B show:C start", "CAB"},
      {"walk push:A", ""},
  };
  for (const bool fades : {false, true})
    for (const Case& test : cases) {
      run.reset();
      run = std::make_unique<Run>(*device);
      Framework::initialize();
      turns(3);
      addLayout("probe", R"({"children": [{"type": "rectangle", "size": [640, 360]}]})");
      for (Probe* popup : probes()) {
        popup->fades = fades;
        PopupManager::addPopup(*popup);
      }

      std::istringstream requests(test.requests);
      for (std::string request; requests >> request;) {
        if (request.starts_with("show:")) PopupManager::showPopup(probe(request.substr(5)));
        if (request.starts_with("push:")) PopupManager::pushPopup(probe(request.substr(5)));
        if (request == "close") probe(shown()).hide();
        if (request == "forget") PopupManager::hideAllPopups();
        if (request == "stop") PopupManager::stop();
        if (request == "start") PopupManager::start();
        if (request == "walk") PopupManager::isMovedAvatarOnMapToTarget() = true;
      }
      std::string order;
      while (!shown().empty()) {
        ASSERT_EQ(shown().size(), 1u) << test.requests;
        order += shown();
        ASSERT_TRUE(PopupManager::isNowPopupDisplayed());
        probe(shown()).hide();
      }
      EXPECT_EQ(order, test.order) << test.requests;
      EXPECT_FALSE(PopupManager::isNowPopupDisplayed());
      seconds(0.6);
      EXPECT_EQ(SceneStarling::scene().childCount(), 0) << test.requests;
    }
}

TEST_F(DialogTest, TheNextPopupOpensWhileTheLastOneFades) {
  for (Probe* popup : probes())
    PopupManager::addPopup(*popup);
  A::getInstance().fades = true;
  PopupManager::showPopup(A::getInstance());
  PopupManager::pushPopup(B::getInstance());
  news();
  listenToBus();
  A::getInstance().hide();
  EXPECT_THAT(news(), ElementsAre("DIALOG_SHOW_EVENT MenuLevelWonSB", "B built with 0", "B listens",
                                  "B is open", "DIALOG_HIDE_EVENT A"));
  EXPECT_EQ(SceneStarling::scene().childCount(), 2);
  seconds(0.6);
  news();
  B::getInstance().hide();
  news();
  turns(1);
  EXPECT_THAT(news(), ElementsAre("POPUPS_LIST_IS_CLEAR "));
}

// The old request ends with its own callback, the new one stands, in whatever way it was made.
TEST_F(DialogTest, OpensAgainWhileItFadesOut) {
  const auto calls = [](std::string word) { return [word] { told.push_back(word); }; };
  for (const bool isPopup : {false, true}) {
    auto& dialog = A::getInstance();
    dialog.fades = true;
    if (isPopup) PopupManager::addPopup(dialog);
    dialog.dialogData = {.level = 1, .callback = calls("first")};
    dialog.show();
    seconds(0.6);
    dialog.hide();
    seconds(0.2);
    news();
    dialog.dialogData = {.level = 2, .callback = calls("second")};
    dialog.show();
    EXPECT_THAT(news(), testing::UnorderedElementsAre("A is deaf", "A is empty", "first", "A built with 2",
                                                      "A listens"));
    seconds(1);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(dialog.MC()->alpha(), 1);
    EXPECT_EQ(PopupManager::isNowPopupDisplayed(), isPopup);
    news();
    dialog.hide();
    seconds(0.6);
    EXPECT_THAT(news(), ElementsAre("A is deaf", "A is empty", "second"));
  }
}

TEST_F(DialogTest, ClosesWhateverItsListenersDo) {
  int reports = 0;
  device->setUncaughtHandler([&](const std::exception_ptr&) { ++reports; });
  Framework::addEventListener(FwEventType::DIALOG_HIDE_EVENT,
                              ears.listener([](const Event&) { throw std::runtime_error("a bug"); }));
  A::getInstance().show();
  A::getInstance().hide();
  EXPECT_FALSE(A::getInstance().isVisible());
  EXPECT_GT(reports, 0);
}

// One that can't be built, nor taken apart.
struct Broken : UIContainerSB {
  static Broken& getInstance() { return instanceOf<Broken>(); }
  explicit Broken(Key key) : UIContainerSB(key, "MenuGetLifeSB", "probe", MODAL) {}
  void initialize() override {
    UIContainerSB::initialize();
    throw std::runtime_error("a bug");
  }
  void removeEventListeners() override { throw std::runtime_error("another one"); }
};

TEST_F(DialogTest, ABrokenDialogMakesWayForTheNextPopup) {
  int reports = 0;
  device->setUncaughtHandler([&](const std::exception_ptr&) { ++reports; });
  PopupManager::addPopup(A::getInstance());
  PopupManager::addPopup(Broken::getInstance());
  PopupManager::showPopup(A::getInstance());
  news();
  Broken::getInstance().dialogData.callback = [] { told.push_back("called back"); };
  PopupManager::showPopup(Broken::getInstance());
  EXPECT_EQ(reports, 2);
  EXPECT_FALSE(Broken::getInstance().isVisible());
  EXPECT_EQ(shown(), "A");
  EXPECT_THAT(news(), testing::Contains("called back"));
}

TEST_F(DialogTest, TheKeyboardBelongsToThePopupOnTop) {
  KeyboardManager::catchKeyboard();
  struct : Lifetime {
    int keys = 0;
    void onKey() { ++keys; }
  } screen;
  auto& keyboard = device->keyboard();
  keyboard.addEventListener(Keyboard::DOWN, screen.listener(&decltype(screen)::onKey));
  for (Probe* popup : probes())
    PopupManager::addPopup(*popup);
  PopupManager::showPopup(A::getInstance());
  PopupManager::showPopup(B::getInstance());
  int answers = 0;
  B::getInstance().defaultAction = [&] { ++answers; };

  for (const int code : {Key::ENTER, Key::SPACE, int{'A'}}) {
    keyboard.press({.keyCode = code});
    keyboard.release({.keyCode = code});
  }
  EXPECT_EQ(answers, 2);
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_EQ(shown(), "A");
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_EQ(shown(), "");
  EXPECT_EQ(screen.keys, 0);

  news();
  listenToBus();
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_TRUE(keyboard.press({.keyCode = 'A'}));
  EXPECT_THAT(news(), ElementsAre("BACK_KEY_PRESSED "));
  EXPECT_EQ(screen.keys, 1);
}

TEST_F(DialogTest, StandsInItsLayerWhereItBelongs) {
  const auto element = [](std::string name, SceneLayer layer, int index) {
    return std::make_shared<SceneElementStarling>(std::move(name), layer, index);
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
}

TEST_F(DialogTest, FitsTheSceneAlsoWhenTheWindowChanges) {
  Probe &dialog = A::getInstance(), &tall = C::getInstance();
  dialog.show();
  tall.show();
  for (const auto& [width, height] : {std::pair{1280, 720}, std::pair{960, 720}, std::pair{2000, 1000}}) {
    device->resize(width, height);
    const double sceneWidth = Settings::SCENE_WIDTH(), sceneHeight = Settings::SCENE_HEIGHT();
    EXPECT_EQ(dialog.MC()->x(), (sceneWidth - 720) / 2);
    EXPECT_EQ(dialog.MC()->y(), (sceneHeight - 720) / 2);
    EXPECT_EQ(dialog.dialog()->modalFon()->width(), sceneWidth);
    EXPECT_EQ(dialog.dialog()->modalFon()->height(), sceneHeight);
    EXPECT_NEAR(tall.MC()->height(), sceneHeight, 1e-9);
  }
}

}  // namespace
}  // namespace ravelo
