#pragma once

#include <memory>

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class MailGroupSB;
class MailListSB;

// The player's mail, at the right edge of the map. Closed, it leaves only its key there, with the number of
// gifts and requests that wait.
class MapPanelsRightSB : public UIContainerSB {
 public:
  static MapPanelsRightSB& getInstance() { return instanceOf<MapPanelsRightSB>(); }
  MapPanelsRightSB();
  ~MapPanelsRightSB() override;

  void closeMenu() { openMessageMenu(false); }

 private:
  void initialize() override;
  void onResize() override;
  void onHide() override;
  void onHideCompleted() override;
  void openMessageMenu(bool open);
  void changePlaceWithSettings();
  void slideTo(double x);
  void showCount();
  void showStock();
  void collect(const MailGroupSB& gift);
  void stretch();

  std::unique_ptr<MailListSB> _mailList;
  double _listHeight = 0, _inviteY = 0;  // as the document has them
  double _slide = 0;                     // how far it stands from its place
  bool _isOpened = false;
};

}  // namespace ravelo
