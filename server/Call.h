#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"
#include "server/Player.h"

namespace ravelo {

class Database;
struct Tables;

inline constexpr std::int64_t DAY = 86400;  // seconds

// The fields of a posted form. An absent one reads as "".
//
// Whoever asks decides how long his lists are, and each entry costs time: behind LONGEST_LIST fields or
// entries nothing is read.
class Form {
 public:
  static constexpr std::size_t LONGEST_LIST = 1000;

  explicit Form(std::string_view body);

  bool has(std::string_view name) const { return _fields.contains(name); }
  const std::string& text(std::string_view name) const;
  int number(std::string_view name) const;  // its leading digits
  // "a,b" or ["a","b"]; each entry once.
  std::vector<std::string> list(std::string_view name) const;

 private:
  std::map<std::string, std::string, std::less<>> _fields;
};

// One request on its way through the server. The player is who sent it, logged in and with his lives up to
// date; handlers change him, and he is stored with whatever else they did.
struct Call {
  Database& database;
  const Tables& tables;
  const Form& form;
  const Value& content;              // what the action's own reader has found in the form
  std::int64_t now;                  // unix seconds
  std::string_view networkKey = {};  // by which a social network signs its logins
  bool isAtHome = false;             // all its players are the one who has started it
  Player player{};
};

// The answer to what cannot be done. The game takes any "success" that is false for a refusal.
Value refusal(std::string_view reason);

}  // namespace ravelo
