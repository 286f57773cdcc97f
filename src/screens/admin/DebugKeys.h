#pragma once

#include <functional>
#include <memory>

#include "screens/admin/AdminControls.h"

namespace ravelo {

// How fast the game runs, how much it draws and how much memory it has: figures in the upper left corner.
class StatisticsPanel : public AdminSprite {
 public:
  static StatisticsPanel& getInstance() { return Run::get<StatisticsPanel>(); }
  StatisticsPanel();

 private:
  Point placeOn(double) const override { return {}; }
  void countFrame(const Event& event);

  std::shared_ptr<TextField> _figures;
  int _frames = 0;
  double _seconds = 0;
};

// Keys for whoever looks for faults, where the cheat panel may be used:
//
//   Ctrl `        the figures
//   Ctrl 1        the cheat panel, for administrators
//   Shift ` ` ` ` whatever `addSercertKeyEvent` was given
class DebugKeys : public Lifetime {
 public:
  static void addSercertKeyEvent(std::function<void()> secretKeyFunction);

 private:
  void onSercertKeyPressed(const Event& event);

  std::function<void()> _secretKeyFunction;
  int _secretKeys = 0;  // how much of the chord is there
};

}  // namespace ravelo
