#pragma once

#include <map>
#include <memory>
#include <span>
#include <utility>

#include "match3/actions/ActionData.h"
#include "platform/display/Container.h"

namespace ravelo {

class FieldModel;

// The mist of the potion levels. It sinks and rises a little, and its rows clear one by one.
class FieldFlood : public Container {
 public:
  explicit FieldFlood(const FieldModel& model);
  void drawRowFlood(std::span<const CellData> cells);

 private:
  std::map<std::pair<int, int>, std::shared_ptr<Node>> _tiles;  // by cell
};

}  // namespace ravelo
