#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

// One fixed notification of one sender, for objects that need no bus.
//
//   Signal<WheelController> updateSignal{*this};
//   controller.updateSignal.addListener(*this, &WheelDialog::onUpdate);    // void onUpdate(WheelController&)
//   user.Money.changed.addListener(*this, &CoinsPanel::showCoins);         // void showCoins()
//   lives.changed.addListener(label, [&label] { label.setText("5"); });    // as long as the label lives
template <class Sender>
class Signal {
 public:
  explicit Signal(Sender& target) : _target(target) {}
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;

  // Added twice, it is called twice. It falls silent with its owner.
  template <class Owner, class Base, class... Target>
  void addListener(Owner& owner, void (Base::*method)(Target...)) {
    if (method) add(bind(owner, method));
  }
  template <class Owner, std::invocable Function>
  void addListener(const Owner& owner, Function function) {
    add({.life = owner.life(), .call = [function = std::move(function)](Sender&) { function(); }});
  }
  template <class Owner, class Base, class... Target>
  void removeListener(Owner& owner, void (Base::*method)(Target...)) {
    const auto found = std::find(_liseners.begin(), _liseners.end(), bind(owner, method));
    if (found != _liseners.end()) _liseners.erase(found);
  }
  void removeLiseners() { _liseners.clear(); }
  bool isHeard() const {
    return std::ranges::any_of(_liseners, [](const Lisener& lisener) { return !lisener.life.expired(); });
  }

  // Calls those who listen at this moment, in the order in which they came. A listener removed meanwhile
  // is still called unless its owner is gone.
  void brodcaste() {
    const auto liseners = _liseners;
    for (const Lisener& lisener : liseners)
      if (!lisener.life.expired()) lisener.call(_target);
  }

 private:
  struct Lisener {
    std::weak_ptr<const void> life;
    std::byte method[2 * sizeof(void*)] = {};
    std::function<void(Sender&)> call;

    bool operator==(const Lisener& other) const {
      return !life.owner_before(other.life) && !other.life.owner_before(life) &&
             std::memcmp(method, other.method, sizeof method) == 0;
    }
  };

  // Those whose owner is gone make room, or panels that come and go would leave a trail.
  void add(Lisener lisener) {
    std::erase_if(_liseners, [](const Lisener& other) { return other.life.expired(); });
    _liseners.push_back(std::move(lisener));
  }

  template <class Owner, class Base, class... Target>
  static Lisener bind(Owner& owner, void (Base::*method)(Target...)) {
    Lisener made;
    made.life = owner.life();
    static_assert(sizeof method <= sizeof made.method);
    std::memcpy(made.method, &method, sizeof method);
    made.call = [&owner, method](Sender& sender) {
      if constexpr (sizeof...(Target) == 0)
        (owner.*method)();
      else
        (owner.*method)(sender);
    };
    return made;
  }

  Sender& _target;
  std::vector<Lisener> _liseners;
};

}  // namespace ravelo
