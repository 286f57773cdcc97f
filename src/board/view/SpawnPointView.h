#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "match3/catalogue/ObjectType.h"
#include "platform/display/Container.h"

namespace ravelo {

struct SpawnPointData;

// A hatch behind a cell, with pictures of the special drops that may come out of it: one, two side by side,
// or more in turn.
class SpawnPointView : public Container {
 public:
  // None where only plain drops come out.
  static std::shared_ptr<SpawnPointView> viewFactory(const SpawnPointData& point);
  explicit SpawnPointView(const SpawnPointData& point);

 private:
  struct Icon {
    ObjectType type;
    std::shared_ptr<Node> picture;  // none for plain drops, and for kinds that have no picture
  };

  void addIcons(const SpawnPointData& point, Container& mouth);
  void showNext();

  std::vector<Icon> _icons;
  std::size_t _shown = 0;
};

}  // namespace ravelo
