#pragma once

#include <concepts>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>

namespace ravelo {

class Event;

// A function that hears events, together with who it belongs to.
// Two listeners made from the same owner and the same member function are equal, so a listener can be
// taken off again without having been kept. One made from a lambda equals only its own copies.
class Listener {
 public:
  Listener() = default;

  explicit operator bool() const { return static_cast<bool>(_call); }
  bool operator==(const Listener& other) const {
    return _owner == other._owner && std::memcmp(_method, other._method, sizeof _method) == 0;
  }

  // False once the owner is gone: such a listener is never called again.
  bool isAlive() const { return !_life.expired(); }
  void operator()(const Event& event) const { _call(event); }

 private:
  friend class Lifetime;

  const void* _owner = nullptr;
  std::byte _method[2 * sizeof(void*)] = {};
  std::weak_ptr<const void> _life;
  std::function<void(const Event&)> _call;
};

// Base of everything that hands out callbacks: timers, tweens, listeners, HTTP answers, purchases.
// A callback made here does nothing once its owner is gone.
//
//   clock.delayCall(1.0, alive([this] { showPrize(); }));
//   bus.addEventListener(FwEventType::USER_DATA_UPDATED, listener(&Panel::refresh));
class Lifetime {
 public:
  Lifetime() = default;
  // Callbacks belong to one object: neither a copy nor the target of an assignment takes them over.
  Lifetime(const Lifetime&) {}
  Lifetime& operator=(const Lifetime&) { return *this; }

  // Expires with this object, or with the next silence().
  std::weak_ptr<const void> life() const { return _life; }

  // Wraps a function so that it runs only while this object lives.
  template <class Function>
  auto alive(Function function) const {
    return [life = life(),
            function = std::move(function)]<class... Arguments>(Arguments&&... arguments) mutable {
      if (!life.expired()) function(std::forward<Arguments>(arguments)...);
    };
  }

  // A listener that calls a member function: void onReady() or void onReady(const Event&).
  template <class Owner, class... Arguments>
  Listener listener(void (Owner::*method)(Arguments...)) {
    static_assert(sizeof method <= sizeof Listener::_method);
    auto* owner = static_cast<Owner*>(this);
    Listener made;
    made._owner = this;
    std::memcpy(made._method, &method, sizeof method);
    made._life = _life;
    made._call = [owner, method](const Event& event) {
      if constexpr (sizeof...(Arguments) == 0)
        (owner->*method)();
      else
        (owner->*method)(event);
    };
    return made;
  }

  // A listener made from a lambda. Keep it to take it off again.
  template <class Function>
  requires std::invocable<Function, const Event&> Listener listener(Function function) {
    Listener made;
    made._owner = this;
    const auto number = ++_lambdas;
    std::memcpy(made._method, &number, sizeof number);
    made._life = _life;
    made._call = std::move(function);
    return made;
  }

  // Ends every callback handed out so far, as if this object were gone; new ones work again.
  void silence() { _life = std::make_shared<char>(); }

 protected:
  ~Lifetime() = default;

 private:
  std::shared_ptr<const void> _life = std::make_shared<char>();
  std::size_t _lambdas = 0;
};

}  // namespace ravelo
