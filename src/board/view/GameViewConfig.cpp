#include "board/view/GameViewConfig.h"

#include <cmath>
#include <numbers>

#include "account/player/FwUser.h"
#include "board/view/DirectionView.h"
#include "board/view/DropsCellSelector.h"
#include "board/view/FieldBackGround.h"
#include "board/view/FieldBubbleOut.h"
#include "board/view/FieldFlood.h"
#include "board/view/FieldOverlays.h"
#include "board/view/SpawnPointView.h"
#include "board/view/TubesView.h"
#include "engine/core/Framework.h"
#include "match3/board/CameraModel.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

using std::numbers::pi;

// Those who have come far need the arrows less often.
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
  _goalPoints->removeFromParent(true);
}

void GameViewConfig::build(Match3Logic& level, Container& parent, GameScreenHooks& screen) {
  _screen = &screen;
  _container = parent.addChild(std::make_shared<FieldContainer>());
  _words = parent.addChild(std::make_shared<FlyWords>());
  _goalPoints = screen.flightLayer().addChild(std::make_shared<FlyWords>());
  buildGround(level);
  _field = std::make_shared<FieldView>(*this, level);
  _container->setField(_field);
  _effects =
      std::make_unique<BoardEffects>(_container->air(), _field->getLayerByZOrder(FieldView::GLOW_LAYER));
  _field->create();
  buildMarks(level);
  _selector = std::make_unique<DropsCellSelector>(*_field, level.field(), _container->marks());
  _overlays = std::make_unique<FieldOverlays>(*_field, level);

  _container->lookAt(level.camera().getCurrentCameraTarget());
}

void GameViewConfig::drawAnew(const Match3Logic& level) {
  _selector->clearHint();
  _effects->clear();
  _field->clear();
  _field->create();
  _container->lookAt(level.camera().getCurrentCameraTarget());
}

// Pipes run beneath the board; their mouths lie on its frame.
void GameViewConfig::buildGround(const Match3Logic& level) {
  Container& ground = _container->ground();
  const auto pipes = ground.addChild(std::make_shared<Container>());
  const auto board = ground.addChild(std::make_shared<FieldBackGround>(level.field()));
  _container->setBoard(board->ownBounds());
  _flood = ground.addChild(std::make_shared<FieldFlood>(level.field()));
  const auto mouths = ground.addChild(std::make_shared<Container>());
  TubesView::build(level.config().portalTubes, *pipes, *mouths);
}

void GameViewConfig::buildMarks(const Match3Logic& level) {
  const LevelConfig& config = level.config();
  Container& marks = _container->marks();
  if (config.levelVariant.type == LevelType::CROSS_LINE)
    marks.addChild(std::make_shared<FieldBubbleOut>(config.levelVariant.saveBubble));
  for (const SpawnPointData& point : config.spawnPoints)
    if (const auto view = SpawnPointView::viewFactory(point)) marks.addChild(view);
  if (config.showAcceleration)
    _directions = marks.addChild(std::make_shared<DirectionView>(level.field(), secondsBetweenFlows()));
}

void GameViewConfig::blow(FieldCoord cell, int radius) {
  _effects->show(BoardEffect::BOMB_BLOW, cell, {.scale = double(radius)});
  _field->pushAside(cell, radius);
  shake(2 + 2 * radius);
}

// By its pivot, which nobody else moves: wherever the board stands, it comes back to its place.
void GameViewConfig::shake(double pixels) {
  constexpr double SECONDS = 0.4, SWINGS = 4;
  Container& board = *_container->parent();
  frames().removeTweens(board);
  frames()
      .tween(board, SECONDS)
      ->onUpdate([&board, pixels](double progress) {
        const double way = pixels * (1 - progress) * (1 - progress), angle = 2 * pi * SWINGS * progress;
        board.setPivot(way * std::sin(angle), way * std::cos(1.3 * angle));
      })
      .ownedBy(board);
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

}  // namespace ravelo
