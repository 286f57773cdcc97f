#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <typeindex>
#include <utility>
#include <vector>

#include "base/Lifetime.h"
#include "platform/geometry/Point.h"
#include "ui/dialogs/FwEffects.h"
#include "ui/dialogs/UIParameters.h"

namespace ravelo {

class Container;
class SceneElementStarling;

// Base of every screen, panel and dialog: something with content that opens and closes.
//
// A dialog is made anew each time it is wanted; PopupManager does that. Of a screen there is one for the
// whole run, which opens and closes again and again:
//
//   class GameField : public UIContainerSB {
//    public:
//     static GameField& getInstance() { return instanceOf<GameField>(); }
//
// Its content is built when it opens and goes when it has closed. So does all that it listens to, and every
// callback that it has handed out: take them in initialize().
//
// What happens, in this order. Opening: sound, FwEventType::DIALOG_SHOW_EVENT, it is on the scene,
// initialize(), it comes in, onShowCompleted(). Closing: sound, onHide(), FwEventType::DIALOG_HIDE_EVENT, it
// goes out, its content is gone, onHideCompleted(), the event again.
class UIContainer : public Lifetime, public std::enable_shared_from_this<UIContainer> {
 public:
  virtual ~UIContainer();
  UIContainer(const UIContainer&) = delete;
  UIContainer& operator=(const UIContainer&) = delete;

  std::string_view className() const { return _className; }

  void show();
  // Nothing happens to one that is not open.
  void hide();
  // Open until the last one who holds this has let go.
  std::shared_ptr<void> hold();
  bool isVisible() const;                        // also while it goes out
  bool isClosing() const { return _isClosing; }  // it goes out
  void bringOnTop();                             // of all that is shown, until it is shown again
  // Whether its content can be pressed. Its backdrop keeps touches from what lies beneath all the same.
  void interactionTurnOn();
  void interactionTurnOff();

  // The back key, and Enter or Space.
  virtual void onBack() { hide(); }
  virtual void onDefault() {}
  // Tab and the arrows: the next button is marked, or with -1 the one before.
  virtual void moveMark(int) {}
  // Where two dialogs lie above each other, only the upper one shows its X.
  virtual void showWayOut(bool) {}

  // What it stands on, with its backdrop, and its content. There is no content while it is closed.
  const std::shared_ptr<SceneElementStarling>& dialog() const { return _dialog; }
  const std::shared_ptr<Container>& MC() const { return _content; }

  // The one of its class.
  template <class Dialog>
  static Dialog& instanceOf();
  // A new one. Whoever makes it shows it; it lives at least until it has closed.
  template <class Dialog, class... Arguments>
  static std::shared_ptr<Dialog> make(Arguments&&... arguments);

 protected:
  // A modal one darkens what lies beneath and keeps touches from it. One before a cast does so with a still,
  // blurred picture of the screen, and the game is quieter: for what takes long to read.
  enum Backdrop { CLEAR, MODAL, CAST };
  explicit UIContainer(const UIParameters& place, Backdrop backdrop = CLEAR);

  // For subclasses.
  virtual void initialize() {}
  virtual void onShowCompleted() {}
  virtual void onHide() {}
  virtual void onHideCompleted() {}
  virtual void onResize();  // the scene has another size; an override begins with the base's

  // Takes a part out of the content, and hands it back: it stands behind the rest from now on, and still,
  // while that leaps and fades. There is one at most.
  std::shared_ptr<Container> keepStill(std::shared_ptr<Container> part);

  // A touch on the backdrop.
  void onTouchBeside(std::function<void()> action);

  // What the hold() of another one has given: that stays open while this one does.
  void keepOpen(std::shared_ptr<void> other) { _keptOpen.push_back(std::move(other)); }

  // Sounds of opening and closing. "": none.
  std::string_view soundShow, soundHide;

  // Seconds that it takes to come and to go. Modal dialogs leap in and fade out; others are simply there. The
  // document may name another way, which takes its own time: see FwEffects.h.
  double showTime = 0, hideTime = 0;

  // Frames that it takes the player to see it if it opens by itself: none if he has been waiting for it.
  int sight;

 private:
  friend class PopupManager;
  struct All;

  virtual std::shared_ptr<Container> buildContent();  // empty, unless a subclass knows better
  // Brings what the content is made of, and tells whether all is there. Until then nothing is seen or heard
  // of the dialog; without it, it closes.
  virtual void fetch(const std::function<void(bool isThere)>& whenDone) { whenDone(true); }
  static std::shared_ptr<UIContainer>& instance(std::type_index dialog);

  void open();
  void build();
  void removeContent();
  void tellHiding();
  void finishHiding();
  void comeIn();
  void goOut();
  void play(const FwEffect& effect, double seconds, const std::function<void()>& whenDone);
  void alignMC();

  const UIParameters _place;
  const Backdrop _backdrop;
  const std::shared_ptr<SceneElementStarling> _dialog;
  std::string_view _className;
  std::shared_ptr<Container> _content;
  std::shared_ptr<Container> _still;                // what keepStill has taken out of it
  std::weak_ptr<void> _held;                        // what hold() has handed out
  std::vector<std::shared_ptr<void>> _keptOpen;     // the same of others
  std::function<void()> _whenClosing, _whenClosed;  // the popup manager's
  Point _aligned;                                   // where alignMC has put the content
  DialogLook _look;                                 // while it comes and goes
  bool _isOpen = false;                             // from the wish to open it to the wish to close it
  bool _isClosing = false;                          // its end is still to come
};

// The name of a class, without its namespace.
template <class Type>
constexpr std::string_view classNameOf() {
  constexpr std::string_view BEFORE = "Type = ";
  std::string_view text = __PRETTY_FUNCTION__;
  text.remove_prefix(text.find(BEFORE) + BEFORE.size());
  text = text.substr(0, text.find_first_of(";]"));
  return text.substr(text.rfind(':') + 1);
}

template <class Dialog>
Dialog& UIContainer::instanceOf() {
  auto& dialog = instance(typeid(Dialog));
  if (!dialog) dialog = make<Dialog>();
  return static_cast<Dialog&>(*dialog);
}

template <class Dialog, class... Arguments>
std::shared_ptr<Dialog> UIContainer::make(Arguments&&... arguments) {
  auto made = std::make_shared<Dialog>(std::forward<Arguments>(arguments)...);
  static_cast<UIContainer&>(*made)._className = classNameOf<Dialog>();
  return made;
}

}  // namespace ravelo
