#include "screens/tutorial/Tutorial.h"

#include <algorithm>
#include <utility>

#include "account/player/FwUser.h"
#include "board/boosters/BoosterManager.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/DropsHelper.h"
#include "board/view/BoardSpace.h"
#include "board/view/DropsCellSelector.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "screens/tutorial/BtnMusicSB.h"
#include "screens/tutorial/MenuTutorialSB.h"
#include "screens/tutorial/TutorialMask.h"
#include "screens/tutorial/TutorialPanelSB.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {

namespace {

constexpr double WAIT = 1;  // the player looks at what has changed; not at the very beginning
constexpr double HAND_SECONDS = 1;

// A level that is only tried out isn't the one that the player stands at.
bool isActive() {
  return Framework::user().Level() <= TutorialConfig::maxLevel() && !GameModelConfig::isTestLevel();
}

// A hand that goes from a place to another one and back.
void addHand(TutorialMask& mask, std::function<Point()> place, Point way) {
  const auto holder = std::make_shared<Container>();
  holder->setTouchable(false);
  const auto hand =
      holder->addChild(std::make_shared<Image>(Framework::assetManager().getTexture("tutorial_hand")));
  hand->alignPivot(HorizontalAlign::RIGHT, VerticalAlign::TOP);
  mask.attach(holder, std::move(place));
  frames()
      .tween(*hand, HAND_SECONDS, Ease::IN_OUT)
      ->to(Property::X, way.x)
      .to(Property::Y, way.y)
      .repeat(0, true);
}

// Over the key of the settings, but never on what the player is to look at.
std::shared_ptr<Node> addMusicButton(TutorialMask& mask, const Tutorial::Nodes& targets) {
  constexpr double MARGIN = 10, ABOVE_TARGET = 32;
  const auto button = std::make_shared<BtnMusicSB>();
  mask.attach(button, [&mask, &node = *button, targets] {
    Rectangle place = node.boundsUnder({});
    place = {MARGIN, mask.stage()->height() - place.height - MARGIN, place.width, place.height};
    for (const auto& target : targets) {
      const Rectangle bounds = target->boundsIn(mask);
      if (bounds.intersects(place)) place.y = bounds.y - ABOVE_TARGET - place.height;
    }
    return Point{place.x, place.y};
  });
  return button;
}

// All that masks have in common.
std::shared_ptr<TutorialMask> openMask(const TutorialStep& step, const Tutorial::Nodes& targets) {
  const auto mask = std::make_shared<TutorialMask>();
  for (const auto& target : targets)
    mask->cuteCircleByTarget(target, step.maskScale);
  const auto music = addMusicButton(*mask, targets);
  const auto panel = std::make_shared<TutorialPanelSB>(step, [&self = *mask] { self.goOn(); });
  mask->attach(panel, [&self = *mask, &node = *panel, &other = *music] {
    auto taken = self.holes();
    taken.push_back(other.bounds());
    return node.placeBeside(taken, self.stage()->width(), self.stage()->height());
  });
  mask->onLeave = [&cat = *panel] { cat.fallSilent(); };
  if (!targets.empty())
    addHand(*mask,
            [&mask = *mask, target = targets.back()] {
              const Rectangle bounds = target->boundsIn(mask);
              return Point{bounds.center().x, bounds.bottom()};
            },
            {0, 20});
  return mask;
}

}  // namespace

Tutorial::Tutorial(BubbleMain& scene, Nodes goal, std::shared_ptr<Node> cat)
    : _scene(scene), _goal(std::move(goal)), _cat(std::move(cat)) {
  Match3EventDispatcher& events = scene.level().events();
  events.addEventListener<&Tutorial::onRightMove>(Match3EventType::RIGHT_MOVE, *this);
  events.addEventListener<&Tutorial::onWrongMove>(Match3EventType::WRONG_MOVE, *this);
  events.addEventListener<&Tutorial::onWrongMoveEnd>(Match3EventType::WRONG_MOVE_END, *this);
  events.addEventListener<&Tutorial::onEndMove>(Match3EventType::END_MOVE, *this);
  events.addEventListener<&Tutorial::onRightTap>(Match3EventType::RIGHT_TAP, *this);
  events.addEventListener<&Tutorial::onWrongTap>(Match3EventType::WRONG_TAP, *this);
  events.addEventListener<&Tutorial::onGameWin>(Match3EventType::ON_GAME_WIN, *this);
  for (const auto type : {ApplicationEventType::BOOSTER_ACTIVATE, ApplicationEventType::BOOSTERS_DEACTIVATE})
    Framework::addEventListener(type, listener(&Tutorial::resetTutorialCounter));
}

Tutorial::~Tutorial() {
  silence();
  removeMask();
  if (_movie) _movie->close();
}

bool Tutorial::removeMask() {
  _step = nullptr;
  const auto mask = std::exchange(_mask, nullptr);
  if (!mask) return false;
  mask->leave();
  showCat(1);
  return true;
}

void Tutorial::showCat(double alpha, double wait) const {
  constexpr double SECONDS = 0.2;
  if (!_cat) return;
  FrameClock& clock = frames();
  clock.removeTweens(*_cat);
  clock.tween(*_cat, SECONDS)->to(Property::ALPHA, alpha).delay(wait).ownedBy(*_cat);
}

void Tutorial::showStartLevelChain(Callback callback) {
  run(isActive() ? TutorialConfig::getOnStartSteps(_scene.level().info().level) : TutorialConfig::Steps{},
      callback);
}

// Only those who play their furthest level are taught.
void Tutorial::showFieldHint(int index) {
  const int level = _scene.level().info().level;
  if (isActive() && level == Framework::user().Level()) run(TutorialConfig::getFieldSteps(level, index), {});
}

void Tutorial::run(TutorialConfig::Steps steps, const Callback& callback) {
  removeMask();
  if (steps.empty()) {
    if (callback) callback();
    return;
  }
  const TutorialStep& step = *steps.front();
  steps.erase(steps.begin());
  _next = [this, steps = std::move(steps), callback] { run(steps, callback); };
  if (!show(step)) runNext();
}

bool Tutorial::show(const TutorialStep& step) {
  return step.type == TutorialStep::Type::SHOW_MOVIE ? showMovie(step) : showMask(step);
}

bool Tutorial::showMovie(const TutorialStep& step) {
  if (_scene.level().info().repeat < step.afterReplay) return false;
  _movie = PopupManager::showPopup<MenuTutorialSB>(step.dialogFrame, step.textKey);
  _movie->whenClosed(alive([this] {
    showCat(1);
    runNext();
  }));
  showCat(0);
  return true;
}

bool Tutorial::showMask(const TutorialStep& step) {
  using enum TutorialStep::Type;
  const bool isMove = step.type == FIELD_MASK;
  if (isMove && !isPossible(step.move)) return false;
  _scene.boosters().destroy();  // the shown move would use it
  _step = &step;
  _mask = openMask(step, step.type == GUI_MASK ? _goal : Nodes{});
  if (step.isNextBtn()) _mask->onTap = alive([this] { close(); });

  const auto board = _scene.views().field().shared_from_this();
  std::vector<FieldCoord> cells = step.move.cells;
  if (isMove) cells.push_back(step.move.from);
  for (const FieldCoord cell : cells)
    _mask->cuteRect(board, {cell.x * CELL_SIZE, cell.y * CELL_SIZE, CELL_SIZE, CELL_SIZE});
  if (isMove) {
    constexpr Point BELOW{0, 16};
    const Point from = centerOf(step.move.from) + BELOW, to = centerOf(step.move.to) + BELOW;
    const Matrix scene = board->matrixTo(SceneStarling::scene());
    addHand(
        *_mask, [&mask = *_mask, board, from] { return board->matrixTo(mask) * from; },
        scene * to - scene * from);
  }
  if (step.type == CELLS_MASK) _scene.dropsHelper().timerStop();
  pointAtMove();
  const double wait = step.level == 1 && step.index == 0 ? 0 : WAIT;
  SceneStarling::showChild(_mask);
  _mask->show(wait);
  showCat(0, wait);
  return true;
}

// The colours are right, and the rules take the swap.
bool Tutorial::isPossible(const ShownMove& move) const {
  if (!move.fits(_scene.level().field())) return false;
  std::vector<DropsBaseData> swaps;
  _scene.level().moveHelper().getLegalSwaps(swaps);
  return std::ranges::any_of(swaps, [&move](const DropsBaseData& swap) {
    return (swap.moveFrom.isSameCell(move.from) && swap.moveTo.isSameCell(move.to)) ||
           (swap.moveFrom.isSameCell(move.to) && swap.moveTo.isSameCell(move.from));
  });
}

// The hint of the board shows the same move, and no other one.
void Tutorial::pointAtMove() {
  if (!_step || _step->type != TutorialStep::Type::FIELD_MASK) return;
  _scene.dropsHelper().timerStop();
  DropsBaseData hint;
  hint.moveFrom = _step->move.from;
  hint.moveTo = _step->move.to;
  for (const FieldCoord cell : _step->move.cells)
    hint.cells.add(cell.y * _scene.level().field().fieldSizeX + cell.x);
  _scene.views().selector().selectHint(hint);
}

void Tutorial::close() {
  if (removeMask() && _scene.weCanMove()) _scene.dropsHelper().timerStart();
  runNext();
}

void Tutorial::runNext() {
  if (const auto next = std::exchange(_next, nullptr)) next();
}

// What the player does.

void Tutorial::onRightMove(const Match3Event&) {
  resetTutorialCounter();
  if (_mask) close();
}

// Whatever has changed the board: nobody waits for a move that isn't there any more.
void Tutorial::onEndMove(const Match3Event&) {
  if (_step && _step->type == TutorialStep::Type::FIELD_MASK && !isPossible(_step->move)) close();
}

void Tutorial::onGameWin(const Match3Event&) {
  _next = nullptr;
  removeMask();
}

void Tutorial::onWrongMove(const Match3Event&) {
  countHelp(0.5);
}

void Tutorial::onWrongMoveEnd(const Match3Event&) {
  pointAtMove();
}

void Tutorial::onRightTap(const Match3Event&) {
  countHelp(0.5);
  pointAtMove();
}

void Tutorial::onWrongTap(const Match3Event&) {
  countHelp(1);
}

void Tutorial::resetTutorialCounter() {
  _showTutorialCounter = 0;
}

void Tutorial::countHelp(double fumble) {
  constexpr double MUCH = 4;
  constexpr int LAST_JUNIOR_LEVEL = 10;
  _showTutorialCounter += fumble;
  if (_showTutorialCounter < MUCH || Framework::user().Level() > LAST_JUNIOR_LEVEL) return;
  _showTutorialCounter = 0;
  _scene.level().events().dispatchEventWith(Match3EventType::INGAME_HELP_TUTORIAL_SHOWED);
}

// Outside of levels.

void Tutorial::showRoadPoint(int level, const std::shared_ptr<Node>& point,
                             const std::function<void(bool wantsToPlay)>& callback) {
  const TutorialStep* step = TutorialConfig::getRoadPointStep(level);
  if (!step || level != Framework::user().Level()) return callback(false);
  if (!point) {
    Debug::error("[Tutorial] ERROR: no target for mask!");
    return callback(false);
  }
  const auto mask = openMask(*step, {point});
  mask->onTap = [&self = *mask, callback] {
    self.leave();
    callback(true);
  };
  SceneStarling::showChild(mask);
  mask->show(WAIT);
}

std::string Tutorial::attractionForBooster(int level) {
  return isActive() ? TutorialConfig::newBooster(level) : "";
}

}  // namespace ravelo
