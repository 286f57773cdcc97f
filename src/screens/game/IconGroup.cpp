#include "screens/game/IconGroup.h"

#include <algorithm>

#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"

namespace ravelo {

std::shared_ptr<Node> showIcons(const std::shared_ptr<Node>& place, const std::vector<std::string>& names) {
  std::vector<std::string> icons;
  for (const std::string& name : names)
    if (!name.empty() && std::ranges::find(icons, name) == icons.end()) icons.push_back(name);
  const auto single = std::dynamic_pointer_cast<Image>(place);
  if (icons.empty() || !single) return place;
  if (icons.size() == 1) {
    single->setTextureKeepSize(Framework::assetManager().getTexture(icons.front()));
    single->alignPivot();
    return single;
  }
  constexpr double STEP = 0.5, ROOM = 1.25;  // of a picture's width, and of the place's
  const auto count = static_cast<double>(icons.size());
  const double size = place->width() * ROOM / (1 + STEP * (count - 1));
  const auto group = std::make_shared<Container>();
  group->name = place->name;
  group->setPosition(place->x(), place->y());
  double x = size * STEP * (count - 1) / 2;
  for (auto name = icons.rbegin(); name != icons.rend(); ++name, x -= size * STEP) {
    const auto icon = group->addChild(std::make_shared<Image>(Framework::assetManager().getTexture(*name)));
    icon->alignPivot();
    icon->setWidth(size);
    icon->setHeight(size);
    icon->setX(x);
  }
  place->parent()->replaceChild(*place, group);
  return group;
}

}  // namespace ravelo
