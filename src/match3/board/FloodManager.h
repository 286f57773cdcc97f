#pragma once

#include <utility>
#include <vector>

#include "match3/level/Portal.h"

namespace ravelo {

class ActionStep;
class FieldModel;

// The mist of a potion level. It clears row by row, one for each potion that leaves the board.
class FloodManager {
 public:
  FloodManager(FieldModel& field, std::vector<MistFillRow> rows) : _field(field), _rows(std::move(rows)) {}

  bool isFloodAllCell() const { return _cleared >= _rows.size(); }
  void floodRow(ActionStep& step);

  const std::vector<MistFillRow>& mistFillRows() const { return _rows; }

 private:
  FieldModel& _field;
  std::vector<MistFillRow> _rows;
  std::size_t _cleared = 0;
};

}  // namespace ravelo
