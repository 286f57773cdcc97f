#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "match3/hints/ShownMove.h"

namespace ravelo {

// One thing that the player is shown.
struct TutorialStep {
  enum class Type : std::uint8_t {
    GUI_MASK,    // all is dark but a panel, or a point of the map
    CELLS_MASK,  // but some cells
    FIELD_MASK,  // but a move, which the player then makes
    FIELD_TEXT,  // all is dark
    SHOW_MOVIE
  };
  enum class ShowOn : std::uint8_t { FIELD, MAP };
  static constexpr int START = -1;

  int level = 0;
  int index = START;  // so many moves must have been made
  Type type = Type::FIELD_TEXT;
  ShowOn showOn = ShowOn::FIELD;
  std::string_view textKey = {};
  // Where the text stands in the free room: 0 is left and up, 1 is right and down.
  double hAlign = 0.5, vAlign = 0;
  std::string_view icon = {};  // a picture below the text

  ShownMove move = {};                // of masks over cells; all count over the whole board
  double maskScale = 1;               // of the hole over a panel, by its size
  std::string_view dialogFrame = {};  // the film
  int afterReplay = 0;                // it comes after so many attempts

  bool isNextBtn() const { return type != Type::FIELD_MASK; }
};

// What the first levels teach, and when.
namespace TutorialConfig {

using Steps = std::vector<const TutorialStep*>;  // in the order in which they come

// The last level with a step or a new booster. Players who are beyond it are left alone.
int maxLevel();

Steps getOnStartSteps(int level);
Steps getFieldSteps(int level, int index);
const TutorialStep* getRoadPointStep(int level);  // none on most levels
std::string newBooster(int level);                // its key asks to be pressed; "" for none

}  // namespace TutorialConfig

}  // namespace ravelo
