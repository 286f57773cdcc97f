#pragma once

#include <cstdint>

#include "screens/admin/AdminControls.h"

namespace ravelo {

// Rows of a label, a field and a key, which hands over what was typed.
class RowsPanel : public AdminSprite {
 protected:
  explicit RowsPanel(int rows);
  std::shared_ptr<TextInput> addRow(std::string_view label, std::function<void(const std::string&)> set);

 private:
  int _rows = 0;
};

// Values for the game server, and points for the level.
class OpenLevel : public RowsPanel {
 public:
  static OpenLevel& getInstance() { return Run::get<OpenLevel>(); }
  OpenLevel();
};

// The seed of all levels that begin from now on; 0 leaves them their own.
class RandomSeedPanel : public RowsPanel {
 public:
  static RandomSeedPanel& getInstance() { return Run::get<RandomSeedPanel>(); }
  RandomSeedPanel();
};

// How fast the board moves, and whether anything does.
class PlayerPanel : public AdminSprite {
 public:
  static PlayerPanel& getInstance() { return Run::get<PlayerPanel>(); }
  PlayerPanel();

 private:
  Point placeOn(double stageHeight) const override;
  void changeSpeed(double factor);
  void showSpeed();

  std::shared_ptr<TextField> _speed;
};

}  // namespace ravelo
