#pragma once

#include <concepts>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>

namespace ravelo {

class Event;
class Lifetime;

// A function that hears events, together with who it belongs to.
// Two listeners made from the same owner and the same member function are equal, so a listener can be
// taken off again without having been kept. One made from a lambda equals only its own copies.
class Listener {
 public:
  Listener() = default;

  explicit operator bool() const { return _call != nullptr; }
  bool operator==(const Listener& other) const {
    // The life, not the address, tells owners apart: a new object may stand where a dead one stood.
    return !_life.owner_before(other._life) && !other._life.owner_before(_life) &&
           std::memcmp(_method, other._method, sizeof _method) == 0;
  }

  // False once the owner is gone: such a listener is never called again.
  bool isAlive() const { return !_life.expired(); }
  void operator()(const Event& event) const { _call(*this, event); }

 private:
  friend class Lifetime;

  void (*_call)(const Listener& listener, const Event& event) = nullptr;
  Lifetime* _owner = nullptr;
  std::byte _method[2 * sizeof(void*)] = {};
  std::weak_ptr<const void> _life;
  std::shared_ptr<const std::function<void(const Event&)>> _function;  // of a lambda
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
  std::weak_ptr<const void> life() const {
    if (!_life) _life = std::make_shared<char>();
    return _life;
  }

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
    return bind<Owner, Arguments...>(method);
  }
  template <class Owner, class... Arguments>
  Listener listener(void (Owner::*method)(Arguments...) const) {
    return bind<Owner, Arguments...>(method);
  }

  // A listener made from a lambda. Keep it to take it off again.
  template <class Function>
  requires std::invocable<Function, const Event&> Listener listener(Function function) {
    // No member function looks like this, in any compiler that we use.
    const std::size_t key[] = {++_lambdas, ~std::size_t{0}};
    Listener made;
    made._owner = this;
    std::memcpy(made._method, key, sizeof key);
    made._life = life();
    made._function = std::make_shared<const std::function<void(const Event&)>>(std::move(function));
    made._call = [](const Listener& self, const Event& event) { (*self._function)(event); };
    return made;
  }

  // Ends every callback handed out so far, as if this object were gone; new ones work again.
  void silence() { _life.reset(); }

 protected:
  ~Lifetime() = default;

 private:
  template <class Owner, class... Arguments, class Method>
  Listener bind(Method method) {
    static_assert(sizeof method <= sizeof Listener::_method);
    Listener made;
    made._owner = this;
    std::memcpy(made._method, &method, sizeof method);
    made._life = life();
    made._call = [](const Listener& self, const Event& event) {
      Method bound;
      std::memcpy(&bound, self._method, sizeof bound);
      auto* owner = static_cast<Owner*>(self._owner);
      if constexpr (sizeof...(Arguments) == 0)
        (owner->*bound)();
      else
        (owner->*bound)(event);
    };
    return made;
  }

  mutable std::shared_ptr<const void> _life;  // made when first asked for: most objects never are
  std::size_t _lambdas = 0;
};

}  // namespace ravelo
