#pragma once

#include "base/Value.h"

namespace ravelo {

// The game data and texts that come with the game. They hold until the setup server sends its own.
class GameData {
 public:
  // Puts them into the settings, with their versions, for a server to compare. Once a run.
  static void init();

  // Texts of posts to friends, by the post's name.
  static Value& viralTokens();

 private:
  bool _initialized = false;
  Value _viralTokens;
};

}  // namespace ravelo
