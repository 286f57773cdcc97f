#pragma once

#include <memory>
#include <vector>

#include "platform/display/Container.h"

namespace ravelo {

class CellModel;
class DelayedCall;
class FieldModel;

// Shows which way the drops fall, on boards where it isn't always down. While the player thinks, little
// arrows set out where drops come in, run along the ways on which they fall, and spread to the columns beside
// them.
class DirectionView : public Container {
 public:
  // A flow comes every `interval` seconds while it is enabled, the first one after as long.
  DirectionView(const FieldModel& field, double interval);

  void enableFlow();
  void disableFlow();  // arrows that are under way run on to their end

 private:
  void waitForFlow();
  void startFlow();
  void waitForStep();
  void stepFront();
  void makePath(const CellModel& start);
  void flowInto(const CellModel& cell);
  void showArrow(const CellModel& cell);
  int& pathOf(const CellModel& cell);

  const FieldModel& _field;
  const double _interval;
  std::shared_ptr<DelayedCall> _nextFlow;  // none while the flow is disabled
  bool _isFlowing = false;

  // Of the running flow. Each cell lies on one path at most.
  std::vector<int> _paths;  // their numbers, by cell; 0 where none leads
  int _lastPath = 0;
  std::vector<bool> _isReached;          // by cell
  std::vector<const CellModel*> _front;  // the arrows run on from here
};

}  // namespace ravelo
