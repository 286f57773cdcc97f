#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// A level from elsewhere than the map: out of a file, from the editor, or out of a moves log, whose moves
// play by themselves.
//
//   if (const auto trial = TrialLevel::fromLog(log)) trial->install();
//
// The next level that the hub starts is this one, and nothing of it is reported. Who watches a game has a
// panel for its speed and a pause. Trials come from outside: those that the rules refuse are none, and the
// player is told why.
class TrialLevel {
 public:
  // A drawing or a level description.
  static std::optional<TrialLevel> fromLevel(const Value& level);
  // The last level of a moves log: a whole log, a list of levels, or one level. Its description stands in the
  // log ("levelData", "levelObject") or in the level table.
  static std::optional<TrialLevel> fromLog(const Value& log);
  // From a web address, which may stand in anybody's link: {log, level}.
  static void load(std::string_view address, std::function<void(const std::optional<TrialLevel>&)> whenDone);

  void install() const;

 private:
  explicit TrialLevel(Value level) : _level(std::move(level)) {}
  static std::optional<TrialLevel> playable(const Value& level);

  Value _level;
  Value _played;  // the moves; none for a level to be played by hand
};

}  // namespace ravelo
