#pragma once

#include <span>

namespace ravelo {

class Container;
struct PortalTube;

// The pipes through which drops travel. They lie beneath the board; a mouth over the board's frame marks each
// end.
namespace TubesView {
void build(std::span<const PortalTube> tubes, Container& pipes, Container& mouths);
}

}  // namespace ravelo
