#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A popup that fetches its own pictures when it is first opened, so that nobody loads them who never sees it.
// They stand in a pack of its own, and go with the screen on which it was opened.
//
//   WheelDialogSB::WheelDialogSB() : PopupDisplayList("dialog_wheel_of_fortune", "wheel") {}
//
// On the web the game shows meanwhile that it is busy. If the pictures can't be had, the popup's turn is
// over, the player is told, and the next request tries again.
class PopupDisplayList : public UIContainerSB {
 protected:
  // "wheel" is packs/wheel.pack.
  PopupDisplayList(std::string_view document, std::string_view pack, Backdrop backdrop = MODAL)
      : UIContainerSB(document, backdrop), _pack(pack) {}

 private:
  struct Loads;

  void fetch(const std::function<void(bool isThere)>& whenDone) override;

  const std::string _pack;
};

}  // namespace ravelo
