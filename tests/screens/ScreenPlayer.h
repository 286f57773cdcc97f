#pragma once

#include <string>

#include "Folders.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "base/Lifetime.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelInfo.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/controls/Button.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/GameField.h"
#include "screens/game/GoalDialogs.h"
#include "screens/game/MenuOutMovesSB.h"
#include "server/Content.h"

namespace ravelo {

// Somebody in front of the game screen, who reads no message longer than a second. There is no server.
class ScreenPlayer : public Lifetime {
 public:
  explicit ScreenPlayer(Device& device) : _device(device) {
    GameData::init();
    CommonVariables::initializeVariables();
    Message::setDialogs([](const auto&, const auto& onOk, const auto&) {
      frames().delayCall(1, onOk);
      return true;
    });
    AnimationsPrimaryStarling::getInstance().show();
    Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI,
                                listener([this](const Event& event) { _isOpen = !event.data.toFlag(); }));
  }

  // The tests' own first level takes the place of this one, whatever the game has there.
  static void putOwnLevel(int number) {
    CommonVariables::Levels().set(std::to_string(number),
                                  Content::readLevel(inProject("tests/content/levels/1.json")));
  }
  // Up to the first frame that shows its board. False when the level can't be played.
  bool begin(int level) {
    _isOpen = _isOver = false;
    Framework::user().setLastLevel(level);
    GameField::getInstance().show();
    const auto info = Userlevels::getLevelInfo(level);
    const auto leave = [this] { _isOver = true; };
    const bool isBegun =
        info && GameField::getInstance().startGame(
                    *info, {.play = leave, .toMap = leave, .toMapAfterLoss = leave, .toNextLevel = leave});
    _device.turn();
    return isBegun;
  }
  // Until the first move can be made. False when that takes more than a minute.
  bool waitForBoard() {
    for (int turn = 0; !_isOpen; ++turn) {
      if (turn > 60 * Device::FRAMES_PER_SECOND) return false;
      closeDialogs();
      _device.turn();
    }
    return true;
  }
  // A frame of the level, and the best swap if the board rests.
  void playOn() {
    // Buys no moves.
    if (const auto offer = std::dynamic_pointer_cast<MenuOutMovesSB>(PopupManager::onTop()))
      elementOf<Container>(offer->MC(), "BTN_CLOSE")->dispatchEventWith(Button::TRIGGERED);
    Match3Logic& level = *GameModelConfig::logic();
    if (level.endGame().isGameFinished()) closeDialogs();
    if (_isOpen && !isPlaying() && !level.endGame().isGameFinished())
      if (const auto move = level.moveHelper().getBestPossibleMove())
        level.makeSwap(*level.field().getItem(move->moveFrom.x, move->moveFrom.y),
                       *level.field().getItem(move->moveTo.x, move->moveTo.y));
    _device.turn();
  }

  bool isOpen() const { return _isOpen; }  // the board takes moves
  static bool isPlaying() { return !GameModelConfig::logic()->animator().isEmptyAnimations(); }
  // The level has ended and was left.
  bool isOver() const { return _isOver; }

 private:
  void closeDialogs() {
    if (++_turns % Device::FRAMES_PER_SECOND > 0) return;
    if (const auto dialog = PopupManager::onTop()) dialog->onBack();
  }

  Device& _device;
  bool _isOpen = false, _isOver = false;
  int _turns = 0;
};

}  // namespace ravelo
