#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string_view>
#include <typeindex>

#include "base/Lifetime.h"
#include "ui/dialogs/UIContainerData.h"
#include "ui/dialogs/UIParameters.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

class Container;
class SceneElementStarling;

// Base of every screen, panel and popup. There is one of each class for the whole run; it opens and closes
// again and again, and its content lives only while it is open, unless its parameters say otherwise.
//
//   class MenuQuitLevelSB : public UIContainerSB {
//    public:
//     static MenuQuitLevelSB& getInstance() { return instanceOf<MenuQuitLevelSB>(); }
//     explicit MenuQuitLevelSB(Key key)
//         : UIContainerSB(key, "MenuQuitLevelSB", "dialog_quit_level", MODAL) {}
//     ...
//
// What happens, in this order. Opening: sound, FwEventType::DIALOG_SHOW_EVENT, the dialog is on the scene,
// initialize(), addEventListeners(), it fades in if it does, onShowCompleted(). Closing: sound, out of the
// list of popups, FwEventType::DIALOG_HIDE_EVENT (the next popup opens), it fades out if it does,
// removeEventListeners(), the content goes, the dialog is off the scene, onHideCompleted(), the event again,
// the callback of its data.
//
// Tweens of the content end with it. So do calls that are made for it: clock.delayCall(1, MC()->alive(...)).
class UIContainer : public Lifetime, public std::enable_shared_from_this<UIContainer> {
 public:
  // Only instanceOf can make a dialog.
  class Key {
    friend class UIContainer;
    Key() = default;
  };
  enum class Backdrop : std::uint8_t { NONE, MODAL };
  static constexpr Backdrop MODAL = Backdrop::MODAL;

  virtual ~UIContainer();
  UIContainer(const UIContainer&) = delete;
  UIContainer& operator=(const UIContainer&) = delete;

  std::string_view className() const { return _parameters.dialog; }

  // Set before it opens.
  UIContainerData dialogData;

  // A popup that PopupManager knows takes its turn among the others, unless it is the manager that calls.
  // Panels that stand beside popups override show and say true.
  virtual void show(bool fromPopupManager = false);
  // Nothing happens to a dialog that is not open.
  virtual void hide(bool fromPopupManager = false);
  bool isVisible() const;                        // also while it fades out
  bool isClosing() const { return _isClosing; }  // it fades out

  // The popup on top gets these from the keyboard: the back key, and Enter or Space.
  enum class Action : std::uint8_t { HIDE, DEFAULT };
  void doAction(Action action);
  std::function<void()> defaultAction;

  // What it stands on, with its backdrop, and its content. There is no content while it is closed.
  const std::shared_ptr<SceneElementStarling>& dialog() const { return _dialog; }
  const std::shared_ptr<Container>& MC() const { return _content; }

 protected:
  // The one dialog of its class.
  template <class Dialog>
  static Dialog& instanceOf();

  // The name is that of the class; ResourcesConfig tells where it stands.
  UIContainer(Key, std::string_view className, Backdrop backdrop);

  // For subclasses. Each may do its part: an override of initialize begins with the base's.
  virtual void initialize();
  virtual void addEventListeners() {}
  virtual void removeEventListeners() {}
  virtual bool isShowAnimation() const { return false; }
  virtual void onShowCompleted() {}
  virtual void onHideCompleted() {}
  virtual void onResize();  // the scene has another size

  // Sounds of opening and closing. "": none.
  std::string_view soundShow = SoundNames::WINDOW_OPEN;
  std::string_view soundHide = SoundNames::WINDOW_CLOSE;

 private:
  struct Instances;

  virtual std::shared_ptr<Container> buildContent() = 0;  // none: it stays empty
  static std::shared_ptr<UIContainer>& instance(std::type_index dialog);

  void create();
  void build();
  void removeContent();
  void tellHiding();
  void finishHiding();
  void fade(double from, double to, std::function<void()> whenDone);
  void alignMC();

  const UIParameters _parameters;
  const std::shared_ptr<SceneElementStarling> _dialog;
  std::shared_ptr<Container> _content;
  std::function<void()> _whenHidden;
  bool _isShow = false;     // from the wish to open it to the wish to close it
  bool _isClosing = false;  // its end is still to come
};

template <class Dialog>
Dialog& UIContainer::instanceOf() {
  auto& dialog = instance(typeid(Dialog));
  if (!dialog) {
    dialog = std::make_shared<Dialog>(Key());
    dialog->create();
  }
  return static_cast<Dialog&>(*dialog);
}

}  // namespace ravelo
