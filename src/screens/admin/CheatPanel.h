#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "screens/admin/AdminControls.h"
#include "screens/admin/TrialLevel.h"

namespace ravelo {

class LocalDoor;

// What administrators try levels and situations with: a column of keys at the right edge, above everything.
// Others never get it.
//
//   CheatPanel::offer();  // once the player's account is known
//
// While it is there, the level editor can send a level; content/levels/README.md tells how.
class CheatPanel : public AdminSprite {
 public:
  static CheatPanel& getInstance() { return Run::get<CheatPanel>(); }
  CheatPanel();
  ~CheatPanel() override;

  // Shows it to whoever may have it.
  static void offer();

  // A level as text, from a file or from the editor.
  void startLevelFromLC(std::string_view json);
  // Leads by way of the map to a level from outside.
  void start(const std::optional<TrialLevel>& trial);

  void onTest();  // a level from a file

 private:
  Point placeOn(double stageHeight) const override;
  void open(bool isOpen);
  void saveMovesLog();

  bool _closed = true;
  std::shared_ptr<CheatActionButton> _toggle;
  std::vector<std::shared_ptr<CheatActionButton>> _actions;
  std::unique_ptr<LocalDoor> _editor;
};

}  // namespace ravelo
