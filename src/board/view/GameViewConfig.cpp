#include "board/view/GameViewConfig.h"

#include "board/scene/DropsHelper.h"
#include "board/view/DropsCellSelector.h"
#include "board/view/FieldBackGround.h"
#include "board/view/SpawnPointView.h"
#include "board/view/TubesView.h"
#include "match3/board/CameraModel.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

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
