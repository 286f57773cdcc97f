#pragma once

#include <vector>

namespace ravelo {

class ActionStep;
class CellModel;
class FieldModel;
class SeededRand;

// Lets drops fall straight ahead, each by one cell.
class ItemFaller {
 public:
  ItemFaller(FieldModel& field, SeededRand& random) : _field(field), _random(random) {}

  void makeItemsFall(ActionStep& step);

 private:
  FieldModel& _field;
  SeededRand& _random;
  std::vector<CellModel*> _emptyCells;  // grows while it is walked: an emptied cell is filled in its turn
};

}  // namespace ravelo
