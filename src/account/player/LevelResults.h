#pragma once

#include <map>
#include <string>
#include <string_view>

#include "account/player/UserField.h"

namespace ravelo {

// What a player has reached in one level.
struct LevelResult {
  int score = 0, star = 0;  // the best ones
  int repeat = 0;           // how often it was begun
  bool complete = false;    // it was won

  // Up to the first win: they tell how hard the level is.
  int try_to_pass = 0;  // how often it was begun
  int so_close = 0;     // and nearly won
  int used_boosters = 0, buyed_moves = 0;
};

// A result, and of which level it is.
struct LevelRecord : LevelResult {
  int level = 0;
  int loc = 0;
  std::string version = "000";  // of the level's description
  bool hardLevel = false;

  static std::string versionOf(int level);
};

// The results in a player's record, by level.
//
//   const int stars = user.UserLevels[12].star;
//   user.UserLevels.changed.addListener(*this, &Map::showStars);
class LevelResults final : public AnyUserField {
 public:
  using AnyUserField::AnyUserField;

  const std::map<int, LevelResult>& operator()() const { return _results; }  // of levels that were played
  const LevelResult& operator[](int level) const;
  void write(int level, const LevelResult& result);

  // As servers and stored records have them: {"12": {score, star, ...}}.
  void parse(const Value& records);
  Value toValue() const override;
  void restore(const Value& records) override;

 private:
  std::map<int, LevelResult> _results;
};

}  // namespace ravelo
