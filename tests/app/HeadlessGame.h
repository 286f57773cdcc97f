#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "Folders.h"
#include "app/StartUp.h"
#include "engine/core/Run.h"
#include "platform/display/Node.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "platform/native/Page.h"

namespace ravelo {

// The whole game from its launch on, on a device without a screen. What it keeps stands in `folder`, where
// the next game finds it. Its shops sell what the server's content lists. Its clock is moved by hand: the
// game's time flies, the server's does not.
class HeadlessGame {
 public:
  // `patience` is how long a server may be silent, by the real clock.
  // With a page around it, it is the game on the web; with a social network, a phone. `installed` holds what
  // comes with the game: packs, fonts and sounds.
  HeadlessGame(const std::filesystem::path& folder, const std::string& server,
               std::chrono::milliseconds patience = std::chrono::seconds(30), std::unique_ptr<Page> page = {},
               bool canPlayOffline = false, const std::filesystem::path& installed = inBuild(),
               std::unique_ptr<NetworkExtension> network = {});

  void turn();
  void turns(int count);
  // Lets the game run until something is so, ten minutes of its time at most. Then it is a failure, with all
  // that the game has said.
  testing::AssertionResult happens(const std::function<bool()>& condition);

  // The popup in front, by its class; "" if there is none.
  static std::string_view shown();
  static bool hasComeIn();  // it stands still
  // Until this one is in front, stands still and was seen; "" until there is none.
  testing::AssertionResult opens(std::string_view popup);

  // What a message says whose texts have these tokens: "title / message / button".
  static std::string textsOf(std::initializer_list<std::string_view> tokens);
  // The message on top, as the player reads it: "title / message / button". Of other dialogs, the class.
  // Empty if there is none.
  static std::string openBox();
  // The same of a plain box with two buttons: "title / second button".
  static std::string openQuestion();
  // Waits until the player has seen what there is. Whatever names a button does so.
  void look();
  // With the keyboard, and sees what comes of it; Key::BACK is the second button.
  void pressButton(int key = Key::ENTER);

  // The mouse on the scene. It finds the topmost element of that name that it can reach, if there is one.
  void touch(PointerInput::Kind kind, Point place);
  void tap(const Node& node);
  bool tap(std::string_view name);
  bool tapAbove(std::string_view name);  // on the layer above the game, once it is there

  const std::unique_ptr<Device> device;

 private:
  const Run _run{*device};
  StartUp _startUp;
};

}  // namespace ravelo
