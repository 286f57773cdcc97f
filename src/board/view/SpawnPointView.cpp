#include "board/view/SpawnPointView.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "board/effects/BoardEffects.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"

namespace ravelo {

namespace {

constexpr double TURN_SECONDS = 2.5;

std::shared_ptr<Image> pictureOf(std::string_view texture) {
  auto image = std::make_shared<Image>(Framework::assetManager().getTexture(texture));
  image->alignPivot();
  return image;
}

bool hasIcon(ObjectType type) {
  using enum ObjectType;
  constexpr ObjectType TYPES[] = {CONTAINER, STONE, PAINT, COLOR_BOMB, FLY, HORIZONTAL, VERTICAL, BOMB};
  return std::find(std::begin(TYPES), std::end(TYPES), type) != std::end(TYPES);
}

std::string_view hatchFor(Normal normal) {
  if (normal.y != 0) return normal.y > 0 ? "generator_up" : "generator_down";
  return normal.x > 0 ? "generator_left" : "generator_right";
}

}  // namespace

std::shared_ptr<SpawnPointView> SpawnPointView::viewFactory(const SpawnPointData& point) {
  const bool isSpecial = std::any_of(point.ammunition.begin(), point.ammunition.end(),
                                     [](ObjectType type) { return type != ObjectType::DEFAULT; });
  return isSpecial && point.normal ? std::make_shared<SpawnPointView>(point) : nullptr;
}

SpawnPointView::SpawnPointView(const SpawnPointData& point) {
  const Normal normal = *point.normal;
  const Point cell = centerOf(point.coordinate);
  setPosition(cell.x - normal.x * CELL_SIZE, cell.y - normal.y * CELL_SIZE);
  addChild(pictureOf(hatchFor(normal)));

  const auto mouth = addChild(std::make_shared<Container>());
  const double rotation = std::atan2(normal.y, normal.x) + std::numbers::pi / 2;
  mouth->setPosition(normal.x * HALF_CELL_SIZE, normal.y * HALF_CELL_SIZE);
  mouth->setRotation(rotation);
  for (const ObjectType type : point.ammunition) {
    if (type == ObjectType::DEFAULT) continue;
    auto& icon = _icons.emplace_back();
    if (!hasIcon(type)) continue;
    icon = mouth->addChild(pictureOf(std::string("generator_").append(nameOf(type))));
    icon->setY(12);
    icon->setRotation(-rotation);
  }
  if (_icons.size() == 2) {
    if (_icons[0]) _icons[0]->setX(-8);
    if (_icons[1]) _icons[1]->setX(8);
  }
  if (_icons.size() < 3) return;
  _shown = _icons.size() - 1;
  showNext();
  addEventListener(NodeEvent::ENTER_FRAME, listener(&SpawnPointView::onFrame));
}

void SpawnPointView::onFrame(const Event& event) {
  _secondsLeft -= event.data.toNumber();
  if (_secondsLeft <= 0) showNext();
}

void SpawnPointView::showNext() {
  _secondsLeft = TURN_SECONDS;
  _shown = (_shown + 1) % _icons.size();
  for (std::size_t i = 0; i < _icons.size(); ++i)
    if (_icons[i]) _icons[i]->setVisible(i == _shown);
}

}  // namespace ravelo
