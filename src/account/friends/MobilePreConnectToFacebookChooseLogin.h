#pragma once

#include <memory>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class Container;
class Quad;

// An account was found on the network and another one on this device: which one is the player's? The question
// lies above everything, and waits for an answer.
class MobilePreConnectToFacebookChooseLogin : public Lifetime {
 public:
  // {guest: {coins, credits, boosters, progress, level}, social: the same}
  static void show(const Value& chooseBalance);
  static void hide();  // without an answer

 private:
  void build(const Value& balances);
  void fill(const std::string& side, const Value& balance);
  void clear();

  std::shared_ptr<Quad> _shade;
  std::shared_ptr<Container> _dialog;
};

}  // namespace ravelo
