#pragma once

#include <vector>

#include "match3/board/CellSet.h"

namespace ravelo {

class ActionStep;
class CellModel;
class FieldModel;
class SeededRand;

// Lets drops slip diagonally into empty cells that no fall will reach.
class ItemSlider {
 public:
  ItemSlider(FieldModel& field, SeededRand& random);

  void makeItemsSlide(ActionStep& step);

 private:
  bool isTarget(const CellModel& cell);
  bool willDropFallInto(const CellModel& cell);

  FieldModel& _field;
  SeededRand& _random;
  std::vector<CellModel*> _emptyCells;
  std::vector<const CellModel*> _upstream;
  CellSet _seen;
};

}  // namespace ravelo
