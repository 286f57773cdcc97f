#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "ui/dialogs/UIContainer.h"

namespace ravelo {

// Lets popups take turns: one of them is in front at a time. Others wait in a list, and each time a popup
// closes the first of the list opens.
//
//   PopupManager::pushPopup(MenuLevelStartSB::getInstance(), {.level = 12});   // when its turn comes
//   PopupManager::showPopup(MenuShopPacksSB::getInstance());                   // now; the other one waits
//
// A popup that steps back for a newer one closes completely and is built anew from the same data later.
class PopupManager : public Lifetime {
 public:
  // A dialog takes turns from now on. Others show themselves whenever they are asked.
  static void addPopup(UIContainer& popup);
  static bool check(const UIContainer& popup);               // whether it was added
  static UIContainer* getPopup(std::string_view className);  // for rooms below the dialog's own; or null
  static bool HasPopup(std::string_view className) { return getPopup(className) != nullptr; }

  // In front of all others, at once.
  static void showPopup(UIContainer& popup, std::optional<UIContainerData> data = {});
  // Behind all others. Nothing may interrupt the walk on the map: what is pushed then is forgotten.
  static void pushPopup(UIContainer& popup, std::optional<UIContainerData> data = {});
  static bool& isMovedAvatarOnMapToTarget();

  // From the first popup that opens until the last has closed.
  static bool isNowPopupDisplayed();
  static void sendActionTypeToCurrentPopup(UIContainer::Action action);

  // The popup in front closes for good; the others wait for start().
  static void stop();
  static void start();
  static void hideAllPopups();     // closes the one in front and forgets the others
  static void clearDisplayList();  // forgets them all; the one in front stays until it is closed

  // For the dialogs themselves.
  static void removePopupFromDisplayList(const UIContainer& popup);

  PopupManager();

 private:
  void onPopupHide(const Event& event);
  void showFirstPopup();
  void checkIsDisplayListEmpty();

  std::vector<UIContainer*> _popups;
  std::vector<UIContainer*> _displayList;
  bool _isEnabled = true;
  bool _isNowPopupDisplayed = false;
  bool _isMovedAvatarOnMapToTarget = false;
  bool _willTell = false;  // next frame, that the list is clear
};

}  // namespace ravelo
