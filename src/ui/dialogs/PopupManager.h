#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

#include "base/Lifetime.h"
#include "ui/dialogs/UIContainer.h"

namespace ravelo {

// Opens dialogs. Popups take turns: one of them is in front, others wait in a list, and each time one closes
// the first of the list opens. What follows the name of the dialog are its constructor's arguments.
//
//   PopupManager::pushPopup<MenuQuitLevelSB>(quit);                // when its turn comes
//   PopupManager::showPopup<MenuShopPacksSB>();                    // now; the one in front waits
//   PopupManager::showPopup<MenuGetLifeSB>().whenClosed(alive([this] { refresh(); }));
//
// A popup that steps back for a newer one closes, and is made anew from the same arguments later: what the
// player has done in it belongs into one of them, held by a shared pointer. A dialog stands in the list only
// once: a newer request takes the older one's place, and that for the one in front leaves it as it is. Those
// that say `static constexpr bool STANDS_ALONE = false` may wait there several times: two messages are two
// messages.
class PopupManager : public Lifetime {
 public:
  struct Popup;

  // A dialog that was asked for.
  class Request {
   public:
    explicit Request(std::shared_ptr<Popup> popup) : _popup(std::move(popup)) {}

    // Each is called once, however it ends: it was closed, it gave way to another request, or it could not
    // open.
    const Request& whenClosed(std::function<void()> callback) const;
    void close() const;
    bool isOver() const;

   private:
    std::shared_ptr<Popup> _popup;
  };

  // In front of all others, at once.
  template <class Dialog, class... Arguments>
  static Request showPopup(Arguments... arguments) {
    return add(make<Dialog>(std::move(arguments)...), Place::FRONT);
  }
  // The same, but the one in front closes for good.
  template <class Dialog, class... Arguments>
  static Request replacePopup(Arguments... arguments) {
    return add(make<Dialog>(std::move(arguments)...), Place::INSTEAD);
  }
  // Behind all others. Nothing may interrupt the walk on the map: what is pushed then is forgotten.
  template <class Dialog, class... Arguments>
  static Request pushPopup(Arguments... arguments) {
    return add(make<Dialog>(std::move(arguments)...), Place::BACK);
  }
  // Beside the popups, at once: what belongs to a running level.
  template <class Dialog, class... Arguments>
  static Request showOverLevel(Arguments... arguments) {
    return add(make<Dialog>(std::move(arguments)...), Place::BESIDE);
  }
  static bool& isMovedAvatarOnMapToTarget();

  // The one in front, or null. One whose pictures are still being fetched is not there yet.
  static std::shared_ptr<UIContainer> current();
  // From the first popup that opens until the last has closed.
  static bool isNowPopupDisplayed();
  // What the keyboard speaks to: the popup in front, else the last dialog of the level. Or null.
  static std::shared_ptr<UIContainer> onTop();

  // The popup in front closes for good; the others wait for start().
  static void stop();
  static void start();
  static bool isStopped();
  static void hideAllPopups();     // closes the one in front and forgets the others, but not while stopped
  static void clearDisplayList();  // forgets them all; the one in front stays until it is closed

 private:
  enum class Place { FRONT, INSTEAD, BACK, BESIDE };
  using List = std::vector<std::shared_ptr<Popup>>;

  template <class Dialog, class... Arguments>
  static std::shared_ptr<Popup> make(Arguments... arguments);
  static Request add(std::shared_ptr<Popup> popup, Place place);

  std::shared_ptr<UIContainer> front() const;  // also while it is being fetched
  std::shared_ptr<Popup> sameInFront(const Popup& popup) const;
  void put(const std::shared_ptr<Popup>& popup, Place place);
  void takeOldOne(const Popup& popup);
  void open(const std::shared_ptr<Popup>& popup);
  void showFirstPopup();
  void checkIsDisplayListEmpty();
  void showWaysOut() const;

  List _displayList, _beside;
  bool _isEnabled = true;
  bool _isMovedAvatarOnMapToTarget = false;
  bool _willTell = false;  // next frame, that the list is clear
};

struct PopupManager::Popup {
  std::type_index kind;
  bool standsAlone;
  std::function<std::shared_ptr<UIContainer>()> make;
  std::weak_ptr<UIContainer> dialog = {};  // while it is open
  std::vector<std::function<void()>> whenClosed = {};
  bool isOver = false;
};

template <class Dialog, class... Arguments>
std::shared_ptr<PopupManager::Popup> PopupManager::make(Arguments... arguments) {
  bool standsAlone = true;
  if constexpr (requires { Dialog::STANDS_ALONE; }) standsAlone = Dialog::STANDS_ALONE;
  return std::make_shared<Popup>(
      Popup{typeid(Dialog), standsAlone, [=] { return UIContainer::make<Dialog>(arguments...); }});
}

}  // namespace ravelo
