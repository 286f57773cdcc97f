#pragma once

#include <memory>
#include <string_view>

#include "ui/dialogs/PopupDisplayList.h"

namespace ravelo {

class PrizeSlot;
class WheelLamps;
class WheelView;

// The wheel of fortune. It turns from the start; a press brings one of its eight prizes, once a day for
// nothing and else for coins. However it is closed, the player has what the server has given.
class WheelDialogSB : public PopupDisplayList {
 public:
  WheelDialogSB();
  ~WheelDialogSB() override;

  // Enter and Space take a prize or a free turn. They never spend coins.
  void onDefault() override;

 private:
  // The player may press, the server is asked, the wheel goes to its sector, the prize is shown.
  enum class State { OFFER, WAITING, STOPPING, PRIZE };

  void initialize() override;
  void onHideCompleted() override;

  void setUp();
  void offer();
  void setupRewards();
  void setPriceStop();
  void showInfoPanel();
  void hidePanelInfo();

  void stop();
  void waitForSector();
  void onSector();
  void onNews();
  void onFreeTurn();
  void showPrize();
  void flyOut();
  void throwConfetti();
  void takePrize();
  void reset();
  void present(std::string_view reaction);

  std::unique_ptr<WheelView> _view;
  std::unique_ptr<WheelLamps> _lamps;
  std::unique_ptr<PrizeSlot> _slot;
  State _state = State::OFFER;
  bool _isDailyBonus = false;  // the turn is free
  int _sector = 0;             // that has won
};

}  // namespace ravelo
