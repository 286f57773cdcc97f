#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double END_GAME_TRANSFORM_TIME = 0.2, ADD_MOVES_TIME = 0.1, SHOW_FLOOD_CELL_TIME = 0.2;

}  // namespace

// A plain drop becomes a special before the player's eyes: start boosters, and the end of a won level.
void Actions::transform(ActionBase& action) {
  const ActionData& record = action.record;
  const double seconds = END_GAME_TRANSFORM_TIME / ActionBase::speedFactor();
  action.playSound(SoundNames::BONUS_ELEMENT_APPEARANCE, 15);
  if (const auto view = action.dropAt(action.from()))
    action.field().transformItem(view, record.type, record.color, seconds);
  action.effects().show(BoardEffect::GLOW, action.from(), {.seconds = seconds});
  action.showScore(action.from(), record.color);
  action.after(seconds);
}

void Actions::silentTransform(ActionBase& action) {
  const ActionData& record = action.record;
  if (const auto view = action.dropAt(action.from()))
    action.field().transformItem(view, record.type, record.color);
}

void Actions::addMoves(ActionBase& action) {
  action.after(ADD_MOVES_TIME);
}

void Actions::autoComplete(ActionBase& action) {
  SoundManager::stopAll();
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::WIN_MELODY);
  action.views().screen().showWinNotice(action.waitFor([] {
    SoundManager::stopAll(SoundManager::COLLECTION_MUSIC);
    SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::BONUS_MELODY,
                       {.loop = SoundManager::ENDLESS});
  }));
}

void Actions::floodRow(ActionBase& action) {
  if (action.record.lists) action.views().drawRowFlood(action.record.lists->cellsData);
  action.after(SHOW_FLOOD_CELL_TIME);
}

}  // namespace ravelo
