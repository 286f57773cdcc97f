#include <SDL.h>
#include <gmock/gmock.h>

#include <thread>

#include "platform/device/TestFolder.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class DeviceTest : public testing::Test, public Lifetime {
 protected:
  DeviceTest() { device->resize(1280, 720); }

  auto note(std::string text) {
    return [this, text = std::move(text)] { heard.push_back(text); };
  }
  std::vector<std::string> take() { return std::exchange(heard, {}); }
  Layer& startGameLayer() {
    Layer& layer = device->createGameLayer();
    layer.start();
    return layer;
  }

  TestFolder folder;
  std::unique_ptr<Device> device = Device::headless(folder.path);
  std::vector<std::string> heard;
};

// Tells when it is drawn.
class Witness : public Quad {
 public:
  explicit Witness(std::function<void()> onDraw) : Quad(10, 10), _onDraw(std::move(onDraw)) {}
  void draw(Renderer&, const DrawState&) override { _onDraw(); }

 private:
  std::function<void()> _onDraw;
};

TEST_F(DeviceTest, ATurnHasAFixedOrder) {
  Layer& game = startGameLayer();
  Layer& top = device->topLayer();
  device->turn();

  // The other way round than it has to come.
  for (Layer* layer : {&top, &game}) {
    const std::string name = layer == &top ? "top" : "game";
    const auto witness = layer->stage().addChild(std::make_shared<Witness>(note(name + " drawn")));
    layer->clock().delayCall(0, note(name + " clock"));
    witness->addEventListener(NodeEvent::ENTER_FRAME, listener([this, name](const Event&) {
                                heard.push_back(name + " frame event");
                              }));
  }
  device->nextFrame().call(note("next frame"));
  device->notices().post(note("notice"));
  device->timers().callAfter(0, note("timer"));
  device->callWhenActive(note("input"));
  EXPECT_THAT(take(), IsEmpty());

  device->turn();
  EXPECT_THAT(take(), ElementsAre("input", "timer", "notice", "next frame", "game frame event", "game clock",
                                  "top frame event", "top clock", "game drawn", "top drawn"));
}

TEST_F(DeviceTest, WhatEscapesFromACallbackIsReportedOnceAndTheTurnGoesOn) {
  Layer& game = startGameLayer();
  device->turn();
  std::vector<std::string> reports;
  device->setUncaughtHandler([&](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const std::exception& exception) {
      reports.push_back(exception.what());
    }
  });
  const auto fail = [](const char* where) { return [where] { throw std::runtime_error(where); }; };

  device->keyboard().addEventListener(Keyboard::DOWN,
                                      listener([](const Event&) { throw std::runtime_error("key"); }));
  EXPECT_FALSE(device->keyboard().press({.keyCode = Key::BACK}));  // which else ends the game
  device->callWhenActive(fail("input"));
  device->timers().callAfter(0, fail("timer"));
  device->timers().callAfter(0, note("timer"));
  device->notices().post(fail("notice"));
  device->notices().post(note("notice"));
  device->nextFrame().call(fail("next frame"));
  device->nextFrame().call(note("next frame"));
  const Listener broken = listener([](const Event&) { throw std::runtime_error("frame event"); });
  game.stage().addEventListener(NodeEvent::ENTER_FRAME, broken);
  game.clock().delayCall(0, fail("clock"));
  game.clock().delayCall(0, note("clock"));
  game.stage().addChild(std::make_shared<Witness>(fail("drawing")));
  device->turn();

  EXPECT_THAT(reports, ElementsAre("key", "input", "timer", "notice", "next frame", "frame event", "clock",
                                   "drawing"));
  EXPECT_THAT(take(), ElementsAre("timer", "notice", "next frame", "clock"));
}

TEST_F(DeviceTest, AStoppedLayerStandsStillAndTimeDoesNotRunUpForIt) {
  Layer& game = device->createGameLayer();
  device->addEventListener(Device::GAME_LAYER_READY, listener([this](const Event&) {
                             heard.push_back("ready");
                             device->setGameLayerRunning(true);
                           }));
  EXPECT_FALSE(device->isGameLayerRunning());
  device->turn();
  EXPECT_THAT(take(), ElementsAre("ready"));

  game.clock().delayCall(0.5, note("game"));
  device->topLayer().clock().delayCall(2, note("top"));
  device->setGameLayerRunning(false);
  for (int turn = 0; turn < 60; ++turn)
    device->turn();
  EXPECT_THAT(take(), ElementsAre("top"));
  device->setGameLayerRunning(true);
  for (int turn = 0; turn < 14; ++turn)
    device->turn();
  EXPECT_THAT(take(), IsEmpty());
  device->turn();
  EXPECT_THAT(take(), ElementsAre("game"));

  // Nor does it for a device that slept.
  game.clock().delayCall(0.5, note("game"));
  device->handClock()->advance(3'600'000);
  device->turn();
  EXPECT_THAT(take(), IsEmpty());
}

TEST_F(DeviceTest, TheSceneFitsEveryWindow) {
  struct Case {
    double width, height;
    double sceneWidth, sceneHeight;
    Rectangle viewport;
  };
  const Case cases[] = {
      {1920, 1080, 1280, 720, {0, 0, 1920, 1080}},
      {2400, 1080, 1562.4, 720, {28.2, 0, 2343.6, 1080}},
      {2048, 1536, 1280, 960, {0, 0, 2048, 1536}},
      {1080, 1920, 1280, 1280 / 1.33, {0, (1920 - 1080 / 1.33) / 2, 1080, 1080 / 1.33}},
      {0, 0, 1280, 720, {}},
  };
  for (const Case& expected : cases) {
    const SceneFit fit = SceneFit::of(expected.width, expected.height);
    EXPECT_NEAR(fit.width, expected.sceneWidth, 1e-9) << expected.width;
    EXPECT_NEAR(fit.height, expected.sceneHeight, 1e-9) << expected.width;
    EXPECT_NEAR(fit.viewport.x, expected.viewport.x, 1e-9) << expected.width;
    EXPECT_NEAR(fit.viewport.y, expected.viewport.y, 1e-9) << expected.width;
    EXPECT_NEAR(fit.viewport.width, expected.viewport.width, 1e-9) << expected.width;
    EXPECT_NEAR(fit.viewport.height, expected.viewport.height, 1e-9) << expected.width;
  }

  Layer& game = device->createGameLayer();
  device->addEventListener(Device::RESIZE, listener([&](const Event&) {
                             heard.push_back(std::to_string(static_cast<int>(game.stage().height())));
                           }));
  device->resize(2048, 1536);
  device->resize(2048, 1536);
  EXPECT_THAT(take(), ElementsAre("960"));
  EXPECT_EQ(device->topLayer().stage().width(), 2048);
}

TEST_F(DeviceTest, TheSystemsNewsReachTheGame) {
  device->addEventListener(Device::ACTIVATE, listener([this](const Event&) { heard.push_back("here"); }));
  device->addEventListener(Device::DEACTIVATE, listener([this](const Event&) { heard.push_back("away"); }));
  device->addEventListener(Device::INVOKE, listener([this](const Event& event) {
                             heard.push_back("invoke " + event.data.toText());
                           }));
  device->turn();
  device->setActive(false);
  device->setActive(false);
  device->callWhenActive(note("at last"));
  device->turn();
  device->setActive(true);
  device->turn();
  device->invoke({"ravelo://open?level=3"});
  EXPECT_THAT(take(), ElementsAre("invoke ", "away", "here", "at last", "invoke ravelo://open?level=3"));

  const Listener stay =
      listener([](const Event& event) { event.data.native<ExitNotice>()->isPrevented = true; });
  device->addEventListener(Device::EXITING, stay);
  device->exit();
  EXPECT_FALSE(device->isOver());
  device->removeEventListener(Device::EXITING, stay);
  device->exit();
  EXPECT_TRUE(device->isOver());
}

TEST_F(DeviceTest, KeysHaveTheGamesNumbers) {
  const std::pair<int, int> cases[] = {
      {SDLK_RETURN, 13}, {SDLK_SPACE, 32},        {SDLK_LEFT, 37},          {SDLK_DOWN, 40}, {SDLK_1, 49},
      {SDLK_t, 84},      {SDLK_ESCAPE, 16777238}, {SDLK_AC_BACK, 16777238}, {SDLK_F5, 0}};
  for (const auto& [systemKey, code] : cases)
    EXPECT_EQ(Keyboard::codeOf(systemKey), code) << systemKey;

  // Attached in two places, a handler still hears a press once; it may keep the system and others from it.
  const Listener handler = listener([this](const Event& event) {
    heard.push_back("handler");
    KeyEvent::of(event).preventDefault();
    event.stopImmediatePropagation();
  });
  Keyboard& keyboard = device->keyboard();
  keyboard.addEventListener(Keyboard::DOWN, handler);
  keyboard.addEventListener(Keyboard::DOWN, handler);
  keyboard.addEventListener(Keyboard::DOWN, listener([this](const Event&) { heard.push_back("later"); }));
  EXPECT_FALSE(keyboard.press({.keyCode = Key::BACK}));
  EXPECT_TRUE(keyboard.release({.keyCode = Key::BACK}));
  EXPECT_THAT(take(), ElementsAre("handler"));
}

TEST_F(DeviceTest, AWorkerHandsItsResultsBackBetweenFrames) {
  const auto gameThread = std::this_thread::get_id();
  int errors = 0, result = 0;
  device->setUncaughtHandler([&](std::exception_ptr) { ++errors; });
  device->worker().run([]() -> int { throw std::runtime_error("damaged"); }, [&](int) { result = -1; });
  device->worker().run(
      [gameThread] {
        EXPECT_NE(std::this_thread::get_id(), gameThread);
        return 42;
      },
      [&](int answer) {
        EXPECT_EQ(std::this_thread::get_id(), gameThread);
        result = answer;
      });
  device->turn();
  EXPECT_EQ(result, 42);
  EXPECT_EQ(errors, 1);
}

// A window that needs no display, fed with the system's own events.
TEST(RealDeviceTest, WindowEventsBecomeInput) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  std::unique_ptr<Device> device;
  try {
    device = Device::open("Ravelo");
  } catch (const std::runtime_error& error) {
    GTEST_SKIP() << error.what();
  }
  struct : Lifetime {
  } owner;
  std::vector<std::string> heard;
  device->topLayer().stage().addEventListener(NodeEvent::TOUCH, owner.listener([&](const Event& event) {
    if (const Touch* touch = TouchEvent::of(event).touchOn(device->topLayer().stage(), TouchPhase::BEGAN))
      heard.push_back("touch " + std::to_string(static_cast<int>(touch->position.x)));
  }));
  device->keyboard().addEventListener(Keyboard::DOWN, owner.listener([&](const Event& event) {
    heard.push_back("key " + std::to_string(KeyEvent::of(event).keyCode));
  }));
  struct Page : TextReceiver {
    bool takesKey(const KeyEvent&) override { return false; }
    void onText(std::string_view written) override { text = written; }
    void onComposition(std::string_view) override {}
    void onFocusLost() override {}
    std::string text;
  };
  const auto page = std::make_shared<Page>();
  device->keyboard().writeTo(page);
  device->turn();

  SDL_Event press{};
  press.type = SDL_MOUSEBUTTONDOWN;
  press.button.button = SDL_BUTTON_LEFT;
  press.button.x = 100;
  press.button.y = 50;
  SDL_PushEvent(&press);
  SDL_Event text{};
  text.type = SDL_TEXTINPUT;
  std::snprintf(text.text.text, sizeof text.text.text, "é");
  SDL_PushEvent(&text);
  SDL_Event back{};
  back.type = SDL_KEYDOWN;
  back.key.keysym.sym = SDLK_ESCAPE;
  SDL_PushEvent(&back);
  back.key.repeat = 1;  // it is held, which is still one press
  SDL_PushEvent(&back);
  device->turn();
  EXPECT_THAT(heard, testing::ElementsAre("touch 100", "key 16777238"));
  EXPECT_EQ(page->text, "é");
  SDL_PushEvent(&text);  // right after the player has gone on to the next field
  const auto next = std::make_shared<Page>();
  device->keyboard().writeTo(next);
  device->turn();
  EXPECT_EQ(next->text, "é");
  EXPECT_TRUE(device->isOver());  // nobody kept the back key from leaving
}

// The scene stretches only so far; its sky and its meadow go on to the edges of the window. Above and below
// they do so alone, whatever stands before them.
TEST(RealDeviceTest, WindowsOfEveryShapeAreFull) {
  const TestFolder folder;
  DeviceParts parts;
  parts.files = Files::below(folder.path);
  parts.identity = std::make_unique<SimulatorIdentity>();
  parts.window = Window::open({.width = 300, .height = 600});
  if (!parts.window) GTEST_SKIP() << "no graphics driver";
  Device device(std::move(parts));
  Layer& layer = device.createGameLayer();
  layer.start();
  const Stage& stage = layer.stage();
  const auto sky = layer.stage().addChild(std::make_shared<Quad>(2000, 2000, 0x3060F0));
  const auto meadow = layer.stage().addChild(std::make_shared<Quad>(2000, 2000, 0x20C040));
  const auto dialog = layer.stage().addChild(std::make_shared<Quad>(800, 2000, 0xFF0000));
  for (const auto& size : {std::pair{300, 600}, {900, 300}}) {
    const int width = size.first, height = size.second;
    device.resize(width, height);
    device.window()->resize(width, height);
    const bool isUpright = height > width;
    meadow->setPosition(isUpright ? 0 : stage.width() / 2, isUpright ? stage.height() / 2 : 0);
    dialog->setPosition(isUpright ? 0 : -800, 0);
    device.turn();
    const Bitmap frame = device.renderer().readPixels();
    ASSERT_EQ(frame.width(), width);
    const auto colorAt = [&](double along) {
      return isUpright ? frame.colorAt(width - 10, static_cast<int>(along * (height - 1)))
                       : frame.colorAt(static_cast<int>(along * (width - 1)), height / 2);
    };
    EXPECT_EQ(colorAt(0.4), 0x3060F0u);
    EXPECT_EQ(colorAt(0.6), 0x20C040u);
    EXPECT_LT(redOf(colorAt(0.02)), 0x31);
    EXPECT_GT(blueOf(colorAt(0.02)), 100);
    EXPECT_GT(blueOf(colorAt(0.02)), 2 * greenOf(colorAt(0.02)));
    EXPECT_GT(greenOf(colorAt(0.98)), 80);
    EXPECT_GT(greenOf(colorAt(0.98)), 2 * blueOf(colorAt(0.98)));
  }
}

}  // namespace
}  // namespace ravelo
