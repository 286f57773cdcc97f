#pragma once

namespace ravelo {

class CellModel;
class FieldModel;

// Looks up the stream of falling drops for a plain drop just outside the window that will fall into the
// given cell. None when a visible spawn point feeds that cell.
CellModel* findSpawnCellOutsideScreenLeadingTo(FieldModel& field, CellModel& cellInsideScreen);

}  // namespace ravelo
