#pragma once

#include <span>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;
class Form;

struct Action {
  std::string_view name;
  Value (*handler)(Call&);
  bool once = false;  // the game sends it again if the answer is lost, and it must not count twice
  // Reads what may be long, before the handler's turn comes: all others wait while it has the turn.
  Value (*read)(const Form&) = nullptr;
  // May be told later than it was done: one of the game's DEEDS (account/server/Application.cpp).
  bool canWait = false;
};

// One address of the server, "/ravelo/<key>/<name>".
struct Endpoint {
  std::string_view name;
  std::string_view actionField;  // the form field that names the action; "" where there is only one
  std::string_view keyField;     // the form field with the player's key; "" where the action looks for itself
  std::span<const Action> actions;
  bool json = false;  // answers as a JSON text instead of packed AMF3

  // Null if there is none.
  static const Endpoint* find(std::string_view name);
  const Action* findAction(std::string_view name) const;
};

}  // namespace ravelo
