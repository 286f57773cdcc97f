#include "board/boosters/BoosterManager.h"

#include <string>
#include <utility>

#include "account/boosters/UserBoosters.h"
#include "account/player/FwUser.h"
#include "board/boosters/BoosterBase.h"
#include "board/boosters/BoosterCursor.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/LevelScreen.h"
#include "board/view/DropsCellSelector.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/turn/EndGameController.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"
#include "platform/input/Pointer.h"
#include "platform/loop/Device.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

BoosterManager::~BoosterManager() {
  letGo();
}

bool BoosterManager::isBoosterAvailable(std::string_view code) {
  return UserBoosters::getCountByName(code) > 0 ||
         Framework::user().Level() >= UserBoosters::getNeedLevelBoosterByName(code);
}

void BoosterManager::onBoosterTouch(std::string_view code) {
  const bool isTurnOfPlayer = _booster || _scene.weCanMove();
  if (!isTurnOfPlayer || _scene.level().endGame().isGameFinished() || !isBoosterAvailable(code)) return;
  const bool isInHand = _booster && _booster->name() == code;
  destroy();
  if (UserBoosters::getCountByName(code) <= 0) return _scene.screen().showBoosterShop(code);
  if (!isInHand) take(code);
}

void BoosterManager::take(std::string_view code) {
  _booster = BoosterBase::create(_scene, code);
  if (!_booster) return;
  _scene.setWeCanMove(false);
  Stage& stage = *Framework::stageStarling();
  _cursor = stage.addChild(std::make_shared<BoosterCursor>(code));
  stage.addEventListener(NodeEvent::TOUCH, listener(&BoosterManager::onTouch));
  Run::device().pointer().hide();
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::BOOSTER_PICK);
  Framework::dispatchEventWith(ApplicationEventType::BOOSTER_ACTIVATE, code);
}

void BoosterManager::destroy() {
  if (!_booster) return;
  letGo();
  _scene.setWeCanMove(true);
  _scene.resetCursorToDefault();
  Framework::dispatchEventWith(ApplicationEventType::BOOSTERS_DEACTIVATE);
}

void BoosterManager::letGo() {
  if (!std::exchange(_booster, nullptr)) return;
  _cell.reset();
  _scene.views().selector().highlight({});
  Framework::stageStarling()->removeEventListener(NodeEvent::TOUCH, listener(&BoosterManager::onTouch));
  std::exchange(_cursor, nullptr)->removeFromParent(true);
  Run::device().pointer().show();
}

// The cursor follows the mouse, and a finger while it is down. What it points at when the press ends is
// meant.
void BoosterManager::onTouch(const Event& event) {
  const TouchEvent& touches = TouchEvent::of(event);
  const Touch* touch = touches.touchOn(*Framework::stageStarling());
  if (!touch) return;
  if (touch->phase != TouchPhase::ENDED) return aim(touch->position);
  const auto pressed = touches.target();
  const bool isForBoard = pressed && (pressed.get() == Framework::stageStarling() ||
                                      pressed->isInside(_scene.views().fieldContainer()));
  if (isForBoard) apply();
}

void BoosterManager::aim(Point stage) {
  _cursor->moveTo(stage);
  const FieldCoord cell = cellUnder(_scene.views().field().fromStage(stage));
  std::vector<FieldCoord> reached;
  if (_scene.level().field().activeBoardArea.isCoordinateActive(cell.x, cell.y))
    reached = _booster->select(cell);
  _cell = reached.empty() ? std::nullopt : std::optional(cell);
  _scene.views().selector().highlight(reached);
}

void BoosterManager::apply() {
  if (!_cell || !_booster->isReady(*_cell)) return;
  const auto booster = _booster;
  const FieldCoord cell = *_cell;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, booster->soundUse());
  Framework::dispatchEventWith(ApplicationEventType::BOOSTER_USE);
  destroy();
  booster->action(cell, alive([this, code = booster->name()] { spend(code); }));
}

void BoosterManager::spend(std::string_view code) {
  if (!GameModelConfig::isTestLevel()) UserBoosters::deleteBoosterByName(code);
  _scene.level().events().dispatchEventWith(Match3EventType::ON_USE_INGAME_BOOSTER);
}

}  // namespace ravelo
