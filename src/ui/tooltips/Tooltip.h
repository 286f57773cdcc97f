#pragma once

#include <string_view>

namespace ravelo {

class Node;

// A text above the mouse while it rests on something. Builds for phones, the desktop's included, have none:
// there nothing happens.
namespace Tooltip {

// In place of the one that the object had. The title names the tip and isn't shown.
void addToolTipOnDisplayObject(Node& object, std::string_view tipTitle, std::string_view tipText);
// Only the tip goes.
void deleteToolTipByDisplayObject(const Node& object);

}  // namespace Tooltip

}  // namespace ravelo
