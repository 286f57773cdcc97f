#include "board/view/GameViewConfig.h"

#include "board/scene/DropsHelper.h"
#include "board/view/DirectionView.h"
#include "board/view/DropsCellSelector.h"
#include "board/view/FieldBackGround.h"
#include "board/view/SpawnPointView.h"
#include "board/view/TubesView.h"
#include "engine/core/Framework.h"
#include "engine/player/FwUser.h"
#include "match3/board/CameraModel.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

// Those who have come far need fewer arrows.
double secondsBetweenFlows() {
  constexpr int EXPERT_LEVEL = 16;
  return Framework::user().Level() < EXPERT_LEVEL ? 8 : 12;
}

}  // namespace

GameViewConfig::GameViewConfig() = default;

GameViewConfig::~GameViewConfig() {
  if (!_container) return;
  _container->removeFromParent(true);
  _words->removeFromParent(true);
}

void GameViewConfig::build(Match3Logic& level, Container& parent, GameScreenHooks& screen) {
  const FieldModel& model = level.field();
  _screen = &screen;
  _container = parent.addChild(std::make_shared<FieldContainer>());
  Container& ground = _container->ground();
  const auto pipes = ground.addChild(std::make_shared<Container>());
  ground.addChild(std::make_shared<FieldBackGround>(model));
  _flood = ground.addChild(std::make_shared<FieldFlood>(model));
  TubesView::build(level.config().portalTubes, *pipes, *ground.addChild(std::make_shared<Container>()));
  _field = _container->middle().addChild(std::make_shared<FieldView>(*this, model, level.events()));
  _effects = std::make_unique<BoardEffects>(_container->air(),
                                            _field->getLayerByZOrder(FieldView::MIDDLE_EFFECTS_LAYER));
  _selector = std::make_unique<DropsCellSelector>(*_field, model);
  _field->create();
  if (level.config().levelVariant.type == LevelType::CROSS_LINE)
    _container->marks().addChild(std::make_shared<FieldBubbleOut>(level.config().levelVariant.saveBubble));
  for (const SpawnPointData& point : level.config().spawnPoints)
    if (const auto view = SpawnPointView::viewFactory(point)) _container->marks().addChild(view);
  if (level.config().showAcceleration)
    _directions = _container->marks().addChild(std::make_shared<DirectionView>(model, secondsBetweenFlows()));
  _words = parent.addChild(std::make_shared<FlyWords>());  // stays when the camera moves
  _words->setTouchable(false);

  const FieldCoord target = level.camera().getCurrentCameraTarget();
  _container->setPosition((ActiveFieldModel::CAMERA_FOCUS - target.x) * CELL_SIZE,
                          (ActiveFieldModel::CAMERA_FOCUS - target.y) * CELL_SIZE);
}

void GameViewConfig::stopHints() {
  if (_dropsHelper) _dropsHelper->timerStop();
}

void GameViewConfig::startHints() {
  if (_dropsHelper) _dropsHelper->timerStart();
}

void GameViewConfig::enableFlow() {
  if (_directions) _directions->enableFlow();
}

void GameViewConfig::disableFlow() {
  if (_directions) _directions->disableFlow();
}

Point GameViewConfig::inWindow(Point board) const {
  return board + Point{_container->x(), _container->y()};
}

void GameViewConfig::drawRowFlood(const std::vector<CellData>& cells) {
  _flood->drawRowFlood(cells);
}

void GameViewConfig::transformBackLight(FieldCoord cell, double seconds) {
  _selector->transformBackLight(cell, seconds);
}

}  // namespace ravelo
