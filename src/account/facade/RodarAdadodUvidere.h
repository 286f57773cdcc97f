#pragma once

#include <functional>
#include <string_view>

#include "account/shop/Shop.h"

namespace ravelo {

class Match3Logic;

// Begins and ends levels, for the player and for the game server.
//
//   RodarAdadodUvidere::instance().newGame(12);
//
// Progress counts at once, before the server answers. Purchases only pass through to Shop, where the game's
// dialogs buy directly.
class RodarAdadodUvidere {
 public:
  static RodarAdadodUvidere& instance();

  // Around a level, while it is loaded. Nothing of a test level is told to anybody.
  //
  // A refusal is told to the player; `whenRefused` follows, since such a level can't count.
  void newGame(int level, std::function<void()> whenRefused = {});
  // `ended` is the same level where it has come to its end already; else the one on the screen has.
  void endGame(int level, int score, int star, int success, bool surrender, Match3Logic* ended = nullptr);

  // For coins. Shop.h tells how that ends, and what becomes of a pack's moves.
  void buyBooster(std::string_view code, Shop::WhenDone whenDone);
  void buyLife(Shop::WhenDone whenDone);
  void buyPackItem(std::string_view type, std::string_view typeMove, Shop::WhenDone whenDone);

  void decreaseBoosterCount(std::string_view code);  // one was used

  // The wheel of fortune. The reward of a stop reaches the player once the wheel has shown it.
  void stopWheel();
  void infoWheel();
  void getShareBonus();

  // The game server keeps all progress and knows no cheats, so nothing happens.
  void loadLocalProgress() {}
  void saveLocalProgress() {}
  void useCheat(std::string_view, int) {}
};

}  // namespace ravelo
