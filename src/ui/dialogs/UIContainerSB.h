#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/dialogs/UIContainer.h"
#include "ui/layout/SBButton.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

// A screen, panel or dialog whose content is a layout document, which also says where it stands. This is a
// whole one; nothing has to be registered anywhere:
//
//   class MenuQuitLevelSB : public UIContainerSB {
//    public:
//     explicit MenuQuitLevelSB(std::function<void()> quit)
//         : UIContainerSB("dialog_quit_level", MODAL), _quit(std::move(quit)) {}
//
//    private:
//     void initialize() override {
//       onClick("btn_play", &MenuQuitLevelSB::hide);
//       onClick("btn_quit", &MenuQuitLevelSB::quit);
//     }
//     void quit() { ... }
//
// Elements are found by their path, "panel|btn_ok". "btn_close" does the same as the back key.
class UIContainerSB : public UIContainer {
 public:
  // None if the document has no such element.
  template <class Kind = Node>
  std::shared_ptr<Kind> getDialogElement(std::string_view path) const {
    return elementOf<Kind>(MC(), path);
  }

  // Lets a button breathe without end. `time` sets the pace: a breath takes five times as long.
  static void animationButton(Node& button, double time = 1);
  // Lets it wobble without end. To one side or the other takes `time`.
  static void animationButton2(Node& button, double time);

  // Presses the marked button: the main one, until the mark moves. Without one the dialog closes.
  void onDefault() override;
  void moveMark(int step) override;
  void showWayOut(bool isShown) override;

 protected:
  explicit UIContainerSB(std::string_view document, Backdrop backdrop = CLEAR);

  // Makes an element a button that clicks. The first one is the main button: Enter and Space press it, too.
  // The button lives as long as the content; an element may be given another meaning later.
  template <class Dialog>
  SBButton& onClick(std::string_view path, void (Dialog::*method)()) {
    return onClick(path, [this, method] { (static_cast<Dialog*>(this)->*method)(); });
  }
  SBButton& onClick(std::string_view path, std::function<void()> action);
  // The same for a button that spends coins or money. A stray key must not: Enter and Space do nothing in a
  // dialog that sells, not even decline.
  template <class Dialog>
  SBButton& onPurchase(std::string_view path, void (Dialog::*method)()) {
    return onPurchase(path, [this, method] { (static_cast<Dialog*>(this)->*method)(); });
  }
  SBButton& onPurchase(std::string_view path, std::function<void()> action);
  SBButton* button(std::string_view path);  // none unless it was made one

  // Each leaves an element that isn't there alone.
  void setText(std::string_view path, std::string_view text);        // a finished one; of a button, its label
  void setPicture(std::string_view path, std::string_view texture);  // fits into the old one's place
  void setTexture(std::string_view path, std::string_view texture);  // takes the old one's size: of frames
  void setVisible(std::string_view path, bool visible);

 private:
  struct Key {
    std::string path;
    std::unique_ptr<SBButton> button;
  };

  std::shared_ptr<Container> buildContent() override;
  std::vector<std::string> markable() const;
  SBButton& bind(const std::shared_ptr<Container>& element, std::string_view path,
                 std::function<void()> action);

  const std::string _document;
  std::vector<Key> _keys;
  std::string _main, _marked;  // paths; no mark is seen until it has moved
  bool _isSelling = false;
};

}  // namespace ravelo
