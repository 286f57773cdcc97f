#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/effects/Pictures.h"
#include "board/view/ColorsView.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "platform/time/Tween.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double END_GAME_TRANSFORM_TIME = 0.2, ADD_MOVES_TIME = 0.1, SHOW_FLOOD_CELL_TIME = 0.2;

// A spark for a move that is left: it flies from the counter to the animal that the move becomes.
void payMove(const ActionBase& action, double seconds) {
  GameScreenHooks& screen = action.views().screen();
  const auto counter = screen.movesCounter();
  if (!counter) return;
  constexpr int TAIL = 4;
  constexpr double TAIL_TIME = 0.03, SIZE = 0.7;
  Container& layer = screen.flightLayer();
  const Point start = counter->boundsIn(layer).center(),
              end = action.field().matrixTo(layer) * centerOf(action.from());
  for (int i = 0; i < TAIL; ++i) {
    const auto spark = Pictures::putLight(layer, "drop_glow", start);
    spark->setScale(SIZE * (TAIL - i) / TAIL);
    action.tween(*spark, seconds, Ease::IN)
        ->to(Property::X, end.x)
        .to(Property::Y, end.y)
        .delay(i * TAIL_TIME)
        .ownedBy(*spark)
        .onComplete([&node = *spark] { node.removeFromParent(true); });
  }
}

}  // namespace

// A plain drop becomes a special before the player's eyes: by start boosters, with bought moves, after a win.
void Actions::transform(ActionBase& action) {
  const ActionData& record = action.record;
  const double seconds = END_GAME_TRANSFORM_TIME / ActionBase::speedFactor();
  action.playSound(SoundNames::BONUS_ELEMENT_APPEARANCE, 15);
  if (const auto view = action.dropAt(action.from()))
    action.field().transformItem(view, record.type, record.color, seconds)->pop();
  action.effects().show(BoardEffect::GLOW, action.from(),
                        {.seconds = seconds, .color = ColorsView::breathOf(record.color, 0.6)});
  if (record.score > 0) payMove(action, seconds);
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
  action.views().screen().showWinNotice(action.waitFor([] {
    SoundManager::stopAll(SoundManager::COLLECTION_MUSIC);
    SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::BONUS_MELODY,
                       {.loop = SoundManager::ENDLESS});
  }));
  SoundManager::stopAll();  // the notice opens with a sound of its own
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::WIN_MELODY);
}

void Actions::floodRow(ActionBase& action) {
  if (action.record.lists) action.views().drawRowFlood(action.record.lists->cellsData);
  action.after(SHOW_FLOOD_CELL_TIME);
}

// A stone goes; from any other cell only the points rise.
void Actions::splashCell(ActionBase& action) {
  const auto drop = action.dropAt(action.to());
  if (!drop || drop->type() != ObjectType::STONE) return action.showScore(action.to(), ItemColor::NONE);
  drop->hide(action.duration());
  action.after(action.duration(), [drop] { drop->removeFromParent(true); });
}

}  // namespace ravelo
