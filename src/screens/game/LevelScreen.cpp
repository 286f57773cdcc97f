/*
 * Runs one level as a whole screen: it starts the logic, builds the panel and the board, and
 * passes the player's drags to the logic as swaps. The panel isn't told about changes but reads
 * the game mode anew on each frame. When the game ends, the result is reported first and then
 * shown in a message. Only the answer to that message stops the processor, ends the level and
 * calls _onEnd.
 */
#include "screens/game/LevelScreen.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "board/actions/ActionViewProcessor.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/locale/Locale.h"
#include "engine/player/FwUser.h"
#include "engine/server/RodarAdadodUvidere.h"
#include "engine/start/Message.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"
#include "platform/text/TextField.h"
#include "ui/text/FontManager.h"

namespace ravelo {

namespace {

constexpr double BOARD_X = 464, BOARD_Y = 72, BOARD_SIZE = 9 * CELL_SIZE;
constexpr double PANEL_X = 60, PANEL_WIDTH = 340;
constexpr Color SKY = 0x2B2569, HORIZON = 0xB565A7, GOLD = 0xFFE07A;

// Joins a text key from its beginning and the name of the level type, so each type has its own
// wording for the goal, for winning and for losing.
std::string tokenOf(std::string_view beginning, LevelType type) {
  return std::string(beginning).append(nameOf(type));
}

}  // namespace

LevelScreen::LevelScreen(int level, std::function<void()> onEnd) : _level(level), _onEnd(std::move(onEnd)) {
  Framework::user().setLastLevel(level);
  // The level has to be started before buildPanel() and _views.build(), since the one reads the
  // current game mode and the other needs the logic.
  Match3Logic& logic =
      GameModelConfig::startLevel(Userlevels::getLevelConfig(level), *Userlevels::getLevelInfo(level));
  // The logic becomes the owner of the processor in init(); the plain pointer is kept for the
  // stop() in onGameEnd().
  auto processor = std::make_unique<ActionViewProcessor>(logic, _views);
  _processor = processor.get();
  logic.init(std::move(processor));

  Stage& stage = *Framework::stageStarling();
  // Children are added from back to front: sky, labels, board, overlay.
  _scene = stage.addChild(std::make_shared<Container>());
  const auto sky = _scene->addChild(std::make_shared<Quad>(stage.width(), stage.height()));
  sky->setGradient(SKY, HORIZON);
  buildPanel();
  _board = _scene->addChild(std::make_shared<Container>());
  _board->setPosition(BOARD_X, BOARD_Y);
  _board->setClip(Rectangle{0, 0, BOARD_SIZE, BOARD_SIZE});
  _overlay = _scene->addChild(std::make_shared<Container>());
  // The overlay lies above the board and would otherwise catch the touches meant for it.
  _overlay->setTouchable(false);
  _views.build(logic, *_board, *this);

  _board->addEventListener(NodeEvent::TOUCH, listener(&LevelScreen::onTouch));
  _scene->addEventListener(NodeEvent::ENTER_FRAME, listener(&LevelScreen::refreshPanel));
  GameModelConfig::events().addEventListener<&LevelScreen::onGameEnd>(Match3EventType::END_GAME, *this);

  RodarAdadodUvidere::instance().newGame(level);
  logic.startAutoFalling();
}

LevelScreen::~LevelScreen() {
  _scene->removeFromParent(true);
}

// The labels for moves, score and goal begin empty and are kept as members, because refreshPanel()
// fills them. The title and the description of the goal don't change during a level, so they are
// written once here.
void LevelScreen::buildPanel() {
  const auto add = [this](double y, double height, std::string_view text, double size, Color color = WHITE) {
    const auto label = _scene->addChild(FontManager::createLabel(PANEL_WIDTH, height, text, size, color));
    label->setPosition(PANEL_X, y);
    return label;
  };
  const LevelType type = GameModelConfig::gameMode()->type();
  add(90, 60, Locale::TEx("LEVEL_TITLE", _level), 44, GOLD);
  _moves = add(170, 120, "", 96);
  _score = add(310, 60, "", 40, GOLD);
  add(400, 90, Locale::T(tokenOf("TARGET_MOD_", type)), 26);
  _goal = add(500, 60, "", 40);
}

// Without a game mode the labels keep their last text. The remaining goal is cut off at 0, so a
// goal overshot by 2 reads 0 and not -2.
void LevelScreen::refreshPanel() {
  const GameModeBase* mode = GameModelConfig::gameMode();
  if (!mode) return;
  _moves->setText(std::to_string(mode->movesLeft()));
  _score->setText(std::to_string(mode->score()));
  _goal->setText(std::to_string(std::max(0, mode->remainCount())));
}

// A drop goes the way in which it is pushed, as soon as that is half a cell.
void LevelScreen::onTouch(const Event& event) {
  const TouchEvent& touches = TouchEvent::of(event);
  const Container& field = _views.fieldContainer();
  if (const Touch* touch = touches.touchOn(*_board, TouchPhase::BEGAN)) {
    // Measured in the field's own coordinates, so that dividing by CELL_SIZE below gives a column
    // and a row.
    _grip = touch->positionIn(field);
    _isHeld = true;
  }
  const Touch* touch = touches.touchOn(*_board, TouchPhase::MOVED);
  if (!touch || !_isHeld) return;
  const Point way = touch->positionIn(field) - _grip;
  // The longer part of the way decides the axis, and an exact diagonal counts as sideways.
  const bool isSideways = std::abs(way.x) >= std::abs(way.y);
  const double length = isSideways ? way.x : way.y;
  if (std::abs(length) < HALF_CELL_SIZE) return;
  // Letting go here keeps one long drag from asking for a second swap.
  _isHeld = false;

  const FieldCoord from{static_cast<int>(_grip.x / CELL_SIZE), static_cast<int>(_grip.y / CELL_SIZE)};
  const int step = length > 0 ? 1 : -1;
  swap(from, isSideways ? FieldCoord{from.x + step, from.y} : FieldCoord{from.x, from.y + step});
}

// A push is dropped, not queued, while the level loads, after it has finished, or as long as
// animations run. Both cells must hold an item before canSwap() is asked, and makeSwap() gets the
// items themselves, not their cells.
void LevelScreen::swap(FieldCoord from, FieldCoord to) {
  Match3Logic& logic = *GameModelConfig::logic();
  if (!logic.isLoaded() || logic.endGame().isGameFinished() || !logic.animator().isEmptyAnimations()) return;
  ItemModel* first = logic.field().getItem(from.x, from.y);
  ItemModel* second = logic.field().getItem(to.x, to.y);
  if (first && second && logic.field().canSwap(from, to)) logic.makeSwap(*first, *second);
}

void LevelScreen::onGameEnd(const Match3Event& event) {
  const bool hasWon = event.get<GameEnd>()->win;
  const GameModeBase& mode = *GameModelConfig::gameMode();
  const auto text = tokenOf(hasWon ? "LEVEL_COMPLETE_" : "LEVEL_FAILED_DESCRIPTION_", mode.type());
  // Score and stars are read while the level still exists; the callback below ends it.
  RodarAdadodUvidere::instance().endGame(_level, mode.score(), mode.stars(), hasWon ? 1 : 0, false);
  Message::showMessage(text, Locale::TEx("LEVEL_TITLE", _level), hasWon ? "BUTTON_NEXT" : "BUTTON_TRY_AGAIN",
                       alive([this] {
                         _processor->stop();
                         GameModelConfig::endLevel();
                         // The function is moved out of the member before it is called. It
                         // therefore stays whole during the call even if it destroys this screen,
                         // and nothing here touches the screen afterwards.
                         std::exchange(_onEnd, nullptr)();
                       }));
}

// No notice is drawn here; onHide is simply handed to the clock with a delay of 1.
void LevelScreen::showWinNotice(std::function<void()> onHide) {
  Framework::fStarling()->clock().delayCall(1, std::move(onHide));
}

// The name makes no difference: the answer is the label that shows what is left of the goal.
std::shared_ptr<Node> LevelScreen::goalIcon(std::string_view) {
  return _goal;
}

}  // namespace ravelo
