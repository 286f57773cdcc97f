#include "board/view/GameViewConfig.h"

#include "base/MathUtils.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/Mesh.h"
#include "platform/text/TextField.h"
#include "ui/text/FontManager.h"

namespace ravelo {
namespace {

FrameClock& frames() {
  return Framework::fStarling()->clock();
}
std::shared_ptr<Image> image(std::string_view name) {
  return std::make_shared<Image>(Framework::assetManager().getTexture(name));
}

}  // namespace

void GameViewConfig::build(Match3Logic& level, Container& parent, GameScreenHooks& screen) {
  _screen = &screen;
  _container = parent.addChild(std::make_shared<Container>());
  const auto tiles = _container->addChild(std::make_shared<Mesh>());
  for (const CellModel& cell : level.field().cells()) {
    if (cell.closed) continue;
    const auto tile = image((cell.x + cell.y) % 2 ? "cell_bg_idle" : "cell_bg_light");
    tile->alignPivot();
    tile->setPosition(cell.x * 64 + 32, cell.y * 64 + 32);
    tiles->add(*tile);
  }
  _field = _container->addChild(std::make_shared<FieldView>(*this, level.field()));
  _effectsLayer = _container->addChild(std::make_shared<Container>());
  _effectsLayer->setTouchable(false);
  _effects = std::make_unique<BoardEffects>(*_effectsLayer, _field->getLayerByZOrder(25));
  _words = parent.addChild(std::make_shared<FlyWords>());
  _field->create();
  const auto area = level.field().activeBoardArea.topLeft;
  _container->setPosition(-64 * area.x, -64 * area.y);
}
GameViewConfig::~GameViewConfig() {
  if (!_container) return;
  _container->removeFromParent(true);
  _words->removeFromParent(true);
}
void GameViewConfig::drawRowFlood(const std::vector<CellData>&) {}
void GameViewConfig::transformBackLight(FieldCoord cell, double seconds) {
  const auto mark = image("cell_selection");
  mark->alignPivot();
  mark->setPosition(cell.x * 64 + 32, cell.y * 64 + 32);
  _field->getLayerByZOrder(200).addChild(mark);
  frames()
      .tween(*mark, seconds)
      ->to(Property::ALPHA, 0)
      .onComplete([&n = *mark] { n.removeFromParent(true); })
      .ownedBy(*mark);
}

}  // namespace ravelo
