#include "screens/game/IngameScorePanelSB.h"

#include <algorithm>
#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Text.h"
#include "board/effects/Pictures.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/modes/GameModeBase.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"
#include "ui/tooltips/Tooltip.h"

namespace ravelo {

namespace {

constexpr double STAR_TIME = 1.7, STAR_FADE_TIME = 0.15, STAR_SCALE = 2.4;
constexpr double STEP_TIME = 0.5, PULSE_TIME = 0.2, PULSE_SCALE = 1.2;  // of bought moves
constexpr int MANY_MOVES = 10, BIG_STEP = 5;                            // more than that come by fives

// White turns yellow, and yellow red, as the last moves go.
Color colorOfMoves(int moves) {
  if (moves > 5) return WHITE;
  if (moves == 0) return 0xFF0000;
  return 0xFF0000 + static_cast<Color>(180 * moves / 5 + 75) * 0x100;
}

}  // namespace

ScoreProgressSB::ScoreProgressSB(const std::shared_ptr<Node>& progress)
    : _progress(progress), _length(progress ? progress->width() : 0) {}

void ScoreProgressSB::init(const StarPoints& starPoints) {
  _starPoints = starPoints;
  setScore(0);
}

void ScoreProgressSB::setScore(int score) {
  const auto progress = _progress.lock();
  if (!progress) return;
  double thirds = 0;
  int previous = 0;
  for (const int points : _starPoints) {
    if (score < points) {
      thirds += static_cast<double>(score - previous) / (points - previous);
      break;
    }
    ++thirds;
    previous = points;
  }
  // Its ends are round: shorter than it is high, it would be no bar. So the first points show at once.
  const double height = progress->height();
  const double length = score > 0 ? std::max(height, _length * thirds / 3) : 0;
  progress->setWidth(std::max(height, length));
  progress->setClip(Rectangle{0, 0, length, height});
}

IngameScorePanelSB::IngameScorePanelSB(std::shared_ptr<Container> root)
    : WrapperSB(std::move(root)),
      _scoreField(getDialogElement<TextField>("scores|TXT_SCORE_NUM")),
      _movesField(getDialogElement<TextField>("TXT_MOVE")),
      _progress(getDialogElement("score_progress")),
      _starPoints(GameModelConfig::levelConfig()->levelVariant.scoreTargets),
      _countMoves(GameModelConfig::gameMode()->movesLimit()) {
  if (const auto level = getDialogElement<TextField>("TXT_LEVEL"))
    Locale::applyText(*level, Locale::TEx("LEVEL_TITLE", Framework::user().LastLevel()));
  if (_movesField) _movesField->setText(std::to_string(_countMoves));
  _progress.init(_starPoints);
  for (std::size_t star = 0; star < _starPoints.size(); ++star) {
    const auto picture = getDialogElement("stars|star" + std::to_string(star + 1));
    if (!picture) continue;
    picture->setAlpha(0);
    if (Framework::user().Admin())
      Tooltip::addToolTipOnDisplayObject(*picture, "", std::to_string(_starPoints[star]));
  }
  drawScore();

  auto& events = GameModelConfig::events();
  events.addEventListener<&IngameScorePanelSB::onUpdateScore>(Match3EventType::UPDATE_SCORE, *this);
  events.addEventListener<&IngameScorePanelSB::onUpdateMoves>(Match3EventType::UPDATE_MOVES, *this);
}

void IngameScorePanelSB::dispose() {
  // Whoever adds moves asks whether a panel will count them up.
  GameModelConfig::events().removeEventListener<&IngameScorePanelSB::onUpdateMoves>(
      Match3EventType::UPDATE_MOVES, *this);
  silence();
  if (_movesField) frames().removeTweens(*_movesField);
  WrapperSB::dispose();
}

void IngameScorePanelSB::onUpdateScore(const Match3Event&) {
  if (!GameModelConfig::isLoaded()) return;
  drawScore();
  announceStars();
}

void IngameScorePanelSB::drawScore() {
  const int score = GameModelConfig::gameMode()->score();
  if (_scoreField) _scoreField->setText(Text::grouped(score));
  _progress.setScore(score);
}

void IngameScorePanelSB::announceStars() {
  const int stars = GameModelConfig::gameMode()->stars();
  if (stars <= _currentStar) return;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::STAR_ACHIEVED);
  while (_currentStar < stars) {
    const auto star = getDialogElement("stars|star" + std::to_string(++_currentStar));
    if (!star) continue;
    star->setVisible(true);
    const double scale = star->scale();
    frames().tween(*star, STAR_FADE_TIME)->from(Property::ALPHA, 0, 1).ownedBy(*star);
    frames()
        .tween(*star, STAR_TIME, Ease::OUT_BOUNCE)
        ->from(Property::SCALE, STAR_SCALE * scale, scale)
        .ownedBy(*star);
    Pictures::sparkle(*star->parent(), {star->x(), star->y()});
  }
}

void IngameScorePanelSB::onUpdateMoves(const Match3Event& event) {
  if (!GameModelConfig::isLoaded()) return;
  const MovesChange* change = event.get<MovesChange>();
  if (change && change->cheat) {
    _countMoves = 1;
    return addMoves(0);
  }
  const int added = GameModelConfig::gameMode()->movesLeft() - _countMoves - _movesToCount;
  if (added > 0) return countUp(added, change ? change->callback : nullptr);
  addMoves(added);
  if (change && change->callback) change->callback();
}

void IngameScorePanelSB::addMoves(int count) {
  _countMoves = std::max(0, _countMoves + count);
  if (!_movesField) return;
  _movesField->setText(std::to_string(_countMoves));
  _movesField->setColor(colorOfMoves(_countMoves));
}

void IngameScorePanelSB::countUp(int count, const std::function<void()>& callback) {
  const int size = count > MANY_MOVES ? BIG_STEP : 1;
  int steps = 0;
  _movesToCount += count;
  for (; count > 0; count -= size)
    frames().delayCall(STEP_TIME * steps++,
                       alive([this, part = std::min(size, count)] { showAddedMoves(part); }));
  if (callback) frames().delayCall(STEP_TIME * steps, alive(callback));
}

void IngameScorePanelSB::showAddedMoves(int count) {
  _movesToCount -= count;
  addMoves(count);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::BONUS_ELEMENT_APPEARANCE,
                     {.instance = "parallel", .restart = false});
  if (!_movesField) return;
  frames().removeTweens(*_movesField);
  _movesField->setScale(1);
  frames()
      .tween(*_movesField, PULSE_TIME, Ease::OUT)
      ->to(Property::SCALE, PULSE_SCALE)
      .repeat(2, true)
      .ownedBy(*_movesField);
}

}  // namespace ravelo
