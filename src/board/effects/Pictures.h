#pragma once

#include <memory>
#include <string_view>

#include "platform/display/Image.h"

namespace ravelo {

class Container;

// What effects are put together from.
namespace Pictures {

// On top of a layer, centred on a point of it.
std::shared_ptr<Image> put(Container& layer, std::string_view texture, Point center = {});
// The same as light: it brightens what lies beneath it.
std::shared_ptr<Image> putLight(Container& layer, std::string_view texture, Point center = {});

// A ring of sparks flies apart.
void sparkle(Container& layer, Point center);

}  // namespace Pictures

}  // namespace ravelo
