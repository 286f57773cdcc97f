#pragma once

#include <memory>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class Container;

// Makes any container of a layout a button: it gives way under the finger, raises "mouseDown" when it is
// pressed and "click" when it is let go there, with the button's data. A "button" of the layout keeps its own
// looks.
//
//   _play = std::make_unique<SBButton>(getDialogElement<Container>("btn_play"));
//   _play->addEventListener(SBButton::CLICK, listener(&MenuLevelStartSB::play));
//
// Keep it as long as the container is to be a button. A container is one button at a time.
class SBButton : public EventDispatcher, public Lifetime {
 public:
  static constexpr std::string_view CLICK = "click";
  static constexpr std::string_view MOUSE_DOWN = "mouseDown";

  // Without a container it does nothing.
  explicit SBButton(const std::shared_ptr<Container>& container, Value data = nullptr);

  std::shared_ptr<Container> container() const { return _container.lock(); }  // null once it is gone
  // A disabled button is grey and hears nothing.
  bool isEnabled() const { return _enable; }
  void setEnabled(bool enabled);
  bool isVisible() const;
  void setVisible(bool visible);

 private:
  void onTouch(const Event& event);
  void onPressed(const Event& event);
  void onTriggered();

  const std::weak_ptr<Container> _container;
  const Value _data;
  bool _enable = true;
};

}  // namespace ravelo
