#include "board/view/SpawnPointView.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "engine/core/Framework.h"
#include "match3/level/LevelConfig.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double TURN_SECONDS = 2.5;
constexpr double ICON_Y = 12, PAIR_X = 8;

bool isSpecial(ObjectType type) {
  return type != ObjectType::DEFAULT;
}

bool hasPicture(ObjectType type) {
  using enum ObjectType;
  constexpr ObjectType TYPES[] = {CONTAINER, STONE, PAINT, COLOR_BOMB, FLY, HORIZONTAL, VERTICAL, BOMB};
  return std::ranges::find(TYPES, type) != std::end(TYPES);
}

std::string_view geTextureNameByNormal(Normal normal) {
  if (normal.y != 0) return normal.y > 0 ? "generator_up" : "generator_down";
  return normal.x > 0 ? "generator_left" : "generator_right";
}

}  // namespace

std::shared_ptr<SpawnPointView> SpawnPointView::viewFactory(const SpawnPointData& point) {
  return point.normal && std::ranges::any_of(point.ammunition, isSpecial)
             ? std::make_shared<SpawnPointView>(point)
             : nullptr;
}

SpawnPointView::SpawnPointView(const SpawnPointData& point) {
  const Normal normal = *point.normal;
  const Point cell = centerOf(point.coordinate);
  setPosition(cell.x - normal.x * CELL_SIZE, cell.y - normal.y * CELL_SIZE);
  Pictures::put(*this, geTextureNameByNormal(normal));
  const auto mouth = addChild(std::make_shared<Container>());
  mouth->setPosition(normal.x * HALF_CELL_SIZE, normal.y * HALF_CELL_SIZE);
  mouth->setRotation(std::atan2(normal.y, normal.x) + std::numbers::pi / 2);
  addIcons(point, *mouth);
}

void SpawnPointView::addIcons(const SpawnPointData& point, Container& mouth) {
  const auto specials = std::ranges::count_if(point.ammunition, isSpecial);
  double x = specials == 2 ? -PAIR_X : 0;
  for (const ObjectType type : point.ammunition) {
    Icon& icon = _icons.emplace_back(Icon{type, nullptr});
    if (!hasPicture(type)) continue;
    icon.picture = Pictures::put(mouth, std::string("generator_").append(nameOf(type)), {x, ICON_Y});
    icon.picture->setRotation(-mouth.rotation());  // stays upright
    x = -x;
  }
  if (specials > 2) showNext();
}

void SpawnPointView::showNext() {
  do
    _shown = (_shown + 1) % _icons.size();
  while (!isSpecial(_icons[_shown].type));
  for (std::size_t i = 0; i < _icons.size(); ++i)
    if (_icons[i].picture) _icons[i].picture->setVisible(i == _shown);
  frames().delayCall(TURN_SECONDS, alive([this] { showNext(); }));
}

}  // namespace ravelo
