#pragma once

#include <memory>
#include <string>
#include <vector>

namespace ravelo {

class Node;

// Shows pictures in the place of one: a single one fills it, more overlap, the first in front. Empty names
// and repeated ones don't count. Gives what stands there now; the place itself where there are none.
std::shared_ptr<Node> showIcons(const std::shared_ptr<Node>& place, const std::vector<std::string>& names);

}  // namespace ravelo
