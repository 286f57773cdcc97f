#include "screens/tutorial/TutorialConfig.h"

#include <algorithm>

#include "account/boosters/UserBoosters.h"

namespace ravelo {

namespace {

using Step = TutorialStep;
using Cells = std::vector<FieldCoord>;

Step gui(int level, int index, std::string_view text, double vAlign, double scale) {
  return {.level = level,
          .index = index,
          .type = Step::Type::GUI_MASK,
          .textKey = text,
          .vAlign = vAlign,
          .maskScale = scale};
}
Step roadPoint(int level, std::string_view text, double vAlign, double scale) {
  Step step = gui(level, Step::START, text, vAlign, scale);
  step.showOn = Step::ShowOn::MAP;
  return step;
}
Step cells(int level, int index, std::string_view text, double vAlign, Cells cells,
           std::string_view icon = {}) {
  return {.level = level,
          .index = index,
          .type = Step::Type::CELLS_MASK,
          .textKey = text,
          .vAlign = vAlign,
          .icon = icon,
          .move = {{}, {}, std::move(cells)}};
}
// The cells are those of the match, the gap included, or the two drops of a mix.
Step move(int level, int index, std::string_view text, double vAlign, FieldCoord from, FieldCoord to,
          Cells cells) {
  return {.level = level,
          .index = index,
          .type = Step::Type::FIELD_MASK,
          .textKey = text,
          .vAlign = vAlign,
          .move = {from, to, std::move(cells)}};
}
Step text(int level, int index, std::string_view text, double vAlign, std::string_view icon) {
  return {.level = level,
          .index = index,
          .type = Step::Type::FIELD_TEXT,
          .textKey = text,
          .vAlign = vAlign,
          .icon = icon};
}
Step movie(int level, std::string_view film, std::string_view text, int afterReplay = 0) {
  return {.level = level,
          .type = Step::Type::SHOW_MOVIE,
          .textKey = text,
          .dialogFrame = film,
          .afterReplay = afterReplay};
}

// The seeds of these levels deal boards on which the moves are there.
const std::vector<Step>& steps() {
  static const std::vector<Step> STEPS{
      move(1, 0, "tutorial_collector_step_1", 0, {4, 22}, {4, 23}, {{3, 23}, {4, 23}, {5, 23}}),
      gui(1, 1, "tutorial_collector_target", 0.3, 2),
      move(2, 0, "tutorial_bubble_step_1", 0.1, {3, 6}, {4, 6}, {{4, 6}, {4, 5}, {5, 5}, {5, 6}}),
      move(2, 1, "tutorial_bubble_step_2", 0.1, {2, 6}, {3, 6}, {{3, 6}, {4, 6}, {5, 6}}),
      cells(3, 0, "tutorial_ticket_field", 0,
            {{4, 23},
             {5, 23},
             {6, 23},
             {3, 24},
             {4, 24},
             {3, 25},
             {4, 25},
             {5, 25},
             {6, 25},
             {3, 26},
             {4, 26},
             {5, 26},
             {3, 27},
             {4, 27},
             {5, 27}},
            "ice2_idle"),
      move(3, 0, "tutorial_ticket_step_1", 0, {4, 26}, {4, 25}, {{3, 25}, {4, 25}, {5, 25}}),
      move(4, 0, "tutorial_mix_step_1", 0.1, {4, 5}, {4, 6}, {{4, 5}, {4, 6}}),
      text(4, 1, "tutorial_mix_step_2", 0.1, "tutorial_mixes"),
      gui(5, 0, "tutorial_battle_target", 0.6, 1.6),
      move(7, 0, "tutorial_bubble_step_1", 0.8, {3, 3}, {2, 3}, {{1, 3}, {2, 3}, {1, 4}, {2, 4}}),
      move(7, 1, "tutorial_mix_step_1", 0.8, {1, 3}, {2, 3}, {{1, 3}, {2, 3}}),
      cells(12, 0, "tutorial_battery_field", 0.1, {{2, 19}, {3, 20}, {3, 21}, {3, 22}, {4, 22}, {6, 20}}),
      move(12, 0, "tutorial_battery_step_1", 0.1, {3, 20}, {3, 19}, {{3, 19}, {4, 19}, {5, 19}}),
      movie(16, "tutorial_vip", "tutorial_vip_movie"),
      cells(16, 0, "tutorial_vip_field", 1, {{4, 10}, {4, 11}, {4, 12}, {4, 13}, {4, 14}, {4, 15}, {4, 16}}),
      move(16, 0, "tutorial_vip_step_1", 1, {5, 13}, {4, 13}, {{4, 12}, {4, 13}, {4, 14}}),
      movie(17, "tutorial_battery", "tutorial_battery_movie"),
      movie(18, "tutorial_vip", "tutorial_vip_movie", 1),
      roadPoint(2, "tutorial_road_point", 0.1, 2)};
  return STEPS;
}

TutorialConfig::Steps find(int level, Step::ShowOn showOn, int index = Step::START) {
  TutorialConfig::Steps found;
  for (const Step& step : steps())
    if (step.level == level && step.showOn == showOn && step.index == index) found.push_back(&step);
  return found;
}

}  // namespace

int TutorialConfig::maxLevel() {
  int last = std::ranges::max(steps(), {}, &Step::level).level;
  for (const auto& booster : UserBoosters::getInGameBoosterList())
    last = std::max(last, booster.level);
  return last;
}

TutorialConfig::Steps TutorialConfig::getOnStartSteps(int level) {
  return find(level, Step::ShowOn::FIELD);
}

TutorialConfig::Steps TutorialConfig::getFieldSteps(int level, int index) {
  return find(level, Step::ShowOn::FIELD, index);
}

const Step* TutorialConfig::getRoadPointStep(int level) {
  const Steps found = find(level, Step::ShowOn::MAP);
  return found.empty() ? nullptr : found.front();
}

std::string TutorialConfig::newBooster(int level) {
  const auto boosters = UserBoosters::getInGameBoosterList();
  const auto found = std::ranges::find(boosters, level, &UserBoosters::Row::level);
  return found == boosters.end() ? "" : found->name;
}

}  // namespace ravelo
