#pragma once

#include "screens/admin/AdminControls.h"

namespace ravelo {

class Value;

// Plays a pasted moves log again.
class MovesLogPanel : public AdminSprite {
 public:
  static MovesLogPanel& getInstance() { return Run::get<MovesLogPanel>(); }
  MovesLogPanel();

  // Leads to the log's last level. False when the log is not sound.
  static bool runLog(const Value& log);

  void setText(std::string_view log) { _input->setText(log); }
  // Plays on the level that is on the screen, where the log has none of its own.
  void setCurrentLevel(bool isCurrent) { _isCurrentLevel->setChecked(isCurrent); }
  void run();

 private:
  Point placeOn(double stageHeight) const override;

  std::shared_ptr<TextInput> _input;
  std::shared_ptr<CheatCheckBox> _isCurrentLevel;
};

}  // namespace ravelo
