#pragma once

#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "ui/layout/WrapperSB.h"

namespace ravelo {

class Event;

// A booster's place in a panel. It shows a lock with the level that opens it, or the booster with the number
// that the player owns, or with a plus where that is none.
class BoosterSlot : public WrapperSB, public Lifetime {
 public:
  const std::string& type() const { return _type; }

 protected:
  // The text of the number has another name in each panel.
  BoosterSlot(std::shared_ptr<Container> root, std::string type, std::string_view counterText);

  virtual void refresh();
  virtual void onPress() = 0;
  virtual bool isEnabled() const { return true; }

  bool isAvailable() const { return _isAvailable; }
  int count() const { return _count; }
  void show(std::string_view element, bool isVisible) const;

 private:
  void onCountChanged(const Event& event);
  void onTouch(const Event& event);

  const std::string _type, _counterText;
  bool _isAvailable = false;
  int _count = 0;
};

}  // namespace ravelo
