#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/Value.h"
#include "platform/display/Container.h"

namespace ravelo {

class Figure;

// What the animals make of the player's game. content/figures tells what each of them does then.
namespace Reactions {
inline constexpr std::string_view IDLE = "idle";  // nothing happens
inline constexpr std::string_view WELCOME = "welcome";
inline constexpr std::string_view PRAISE_1 = "praise1";  // a great special was made
inline constexpr std::string_view PRAISE_2 = "praise2";  // a good cascade
inline constexpr std::string_view PRAISE_6 = "praise6";  // a booster
inline constexpr std::string_view PRAISE_7 = "praise7";  // a great cascade
inline constexpr std::string_view PRAISE_9 = "praise9";  // the level is won
inline constexpr std::string_view WORRY_1 = "worry1";    // few moves are left
inline constexpr std::string_view WORRY_2 = "worry2";    // none is left
inline constexpr std::string_view UPSET_2 = "upset2";    // the level is lost
inline constexpr std::string_view SHOW = "show";         // the wheel of fortune turns
inline constexpr std::string_view CHEER = "cheer";       // and brings a prize
}  // namespace Reactions

// One of the cast: the cat is the clown, the lion the ringmaster, the pig the strongman. It stands on (0, 0)
// and looks to the right; mirror it where the stage is on its left. It lives while it is on the screen.
//
// Layout documents put one anywhere: { "type": "character", "animal": "pig", "reaction": "worry2" }, and
// dress it with "skin": "party".
class Character : public Container {
 public:
  static constexpr std::string_view CAT = "cat", LION = "lion", PIG = "pig";

  explicit Character(std::string_view animal);

  // Not every animal knows every reaction.
  void react(std::string_view reaction);
  void mime(std::string_view reaction);    // without a voice
  void changeSkin(std::string_view skin);  // of its figure's document; "" is its own

 private:
  const std::string _animal;
  const std::shared_ptr<Figure> _figure;  // none if there is no such animal
  const Value _reactions;
};

}  // namespace ravelo
