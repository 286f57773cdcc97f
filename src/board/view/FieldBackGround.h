#pragma once

#include <map>
#include <span>
#include <utility>
#include <vector>

#include "match3/actions/ActionData.h"
#include "platform/display/Container.h"
#include "platform/display/Mesh.h"

namespace ravelo {

class FieldModel;
struct BubbleSystem;

// The shape of the board: chequered cells, and a frame wherever it ends.
class FieldBackGround : public Mesh {
 public:
  explicit FieldBackGround(const FieldModel& model);
};

// The mist of the potion levels. Its rows clear one by one.
class FieldFlood : public Container {
 public:
  explicit FieldFlood(const FieldModel& model);
  void drawRowFlood(std::span<const CellData> cells);

 private:
  std::map<std::pair<int, int>, std::weak_ptr<Node>> _tiles;  // by cell
};

// Where bubbles leave the board: marks on the edges of cells.
class FieldBubbleOut : public Container {
 public:
  explicit FieldBubbleOut(std::span<const BubbleSystem> systems);
};

}  // namespace ravelo
