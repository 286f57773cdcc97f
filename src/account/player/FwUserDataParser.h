#pragma once

#include "base/Value.h"

namespace ravelo {

class FwUser;

// Reads what a server says of a player: an account. Only the keys that it carries are written, always in the
// same order. An account may be broken in any way; the player can go on playing with what is left of it.
class FwUserDataParser {
 public:
  explicit FwUserDataParser(FwUser& user) : _user(user) {}
  void parse(const Value& account);

 private:
  FwUser& _user;
};

}  // namespace ravelo
