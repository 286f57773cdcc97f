#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/Lifetime.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

class BubbleMain;
class Product;

// A pack that lets a lost level go on.
struct MovesOffer {
  std::shared_ptr<Product> pack;  // none: there is nothing to sell
  int oldPrice = 0;               // it costs less today; 0: it never cost more

  // Each time that a level runs out of moves the pack is a larger one; beginners always get the first.
  // Whoever can't pay the first one gets a cheaper one. In a level that is tried out they cost nothing.
  static MovesOffer choose(int time);
};

// The last move of a level is gone: offers more, lets the level go on with them, or ends it. It is lost only
// when the player gives up.
class OutOfMoves : public Lifetime {
 public:
  explicit OutOfMoves(BubbleMain& scene) : _scene(scene) {}
  ~OutOfMoves();  // takes an open offer away

  void offer();  // the next one of this level

  // The player's answers.
  void buy();
  void giveUp();

 private:
  void show();
  void close();
  void goOn();

  BubbleMain& _scene;
  int _times = 0;
  MovesOffer _offer;
  std::optional<PopupManager::Request> _dialog;
};

}  // namespace ravelo
