#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

class BoosterButton;
class Container;
class Event;
class StartBoosterButton;

// What a booster's button does when it is pressed. It gets the booster's code.
using OnBooster = std::function<void(std::string_view code)>;

// The boosters beside the board, in the slots "booster_1", "booster_2" ... of a layout, in the order in which
// they are unlocked. Only the one in hand can be pressed while there is one, and none while the board is
// busy.
class BoosterPanel : public Lifetime {
 public:
  // The booster that is new on this level draws the player's eye until one is used.
  BoosterPanel(const std::shared_ptr<Container>& root, const OnBooster& onTouch, std::string_view newBooster);
  ~BoosterPanel();

 private:
  void onLock(const Event& event);
  void onActivate(const Event& event);
  void onDeactivate();

  std::vector<std::unique_ptr<BoosterButton>> _buttons;
};

// The boosters that a level can begin with, in the slots of the dialogs before and after it. A press checks
// one, or leads to the shop where the player has none. Checking spends nothing yet.
class StartBoosterPanel {
 public:
  // Codes. Whoever makes the panel anew hands them on, and what was checked is still checked.
  using Checked = std::shared_ptr<std::set<std::string, std::less<>>>;
  static Checked noneChecked() { return std::make_shared<Checked::element_type>(); }

  StartBoosterPanel(const std::shared_ptr<Container>& root, const OnBooster& showShop,
                    const Checked& checked = noneChecked());
  ~StartBoosterPanel();

  // For LevelInfo::startBoosters.
  std::vector<std::string> getCheckedBoosters() const;

 private:
  std::vector<std::unique_ptr<StartBoosterButton>> _buttons;
};

}  // namespace ravelo
