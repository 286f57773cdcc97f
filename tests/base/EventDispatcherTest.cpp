#include <gtest/gtest.h>

#include "base/EventDispatcher.h"
#include "base/Signal.h"
#include "base/WeakReference.h"

namespace ravelo {
namespace {

class Panel : public Lifetime {
 public:
  Panel(std::string name, std::string& calls) : _name(std::move(name)), _calls(calls) {}
  void refresh() { _calls += _name; }
  void show(const Event& event) { _calls += event.data.toText(); }
  virtual void overridden() { _calls += "virtual"; }
  virtual ~Panel() = default;

 private:
  std::string _name;
  std::string& _calls;
};

class EventDispatcherTest : public testing::Test {
 protected:
  std::string dispatch(const Value& data = {}) {
    calls.clear();
    bus.dispatchEventWith("event", data);
    return calls;
  }

  std::string calls;
  EventDispatcher bus;
  Panel a{"A", calls}, b{"B", calls}, c{"C", calls};
};

TEST_F(EventDispatcherTest, CallsByPriorityThenByRegistration) {
  bus.addEventListener("event", a.listener(&Panel::refresh));
  bus.addEventListener("event", b.listener(&Panel::refresh), 1000);
  bus.addEventListener("event", c.listener(&Panel::refresh), 1000);
  bus.addEventListener("event", a.listener(&Panel::refresh), 2000);
  bus.addEventListener("other", a.listener(&Panel::refresh));
  EXPECT_EQ(dispatch(), "BCA");
  bus.removeEventListener("event", b.listener(&Panel::refresh));
  bus.removeEventListener("event", b.listener(&Panel::refresh));
  EXPECT_EQ(dispatch(), "CA");
  bus.removeEventListeners("event");
  EXPECT_FALSE(bus.hasEventListener("event"));
  EXPECT_TRUE(bus.hasEventListener("other"));
}

TEST_F(EventDispatcherTest, WorksOnTheListAsItWasWhenItBegan) {
  const Listener removesB = a.listener([this](const Event&) {
    calls += "a";
    bus.removeEventListener("event", b.listener(&Panel::refresh));
    bus.addEventListener("event", c.listener(&Panel::refresh));
  });
  bus.addEventListener("event", removesB);
  bus.addEventListener("event", b.listener(&Panel::refresh));
  EXPECT_EQ(dispatch(), "aB");
  EXPECT_EQ(dispatch(), "aC");
  bus.removeEventListener("event", removesB);
  EXPECT_EQ(dispatch(), "C");
}

TEST_F(EventDispatcherTest, NeverReachesAnObjectThatIsGone) {
  auto late = std::make_unique<Panel>("late", calls);
  bus.addEventListener("event", a.listener([&](const Event&) { late.reset(); }));
  bus.addEventListener("event", late->listener(&Panel::refresh));
  EXPECT_EQ(dispatch(), "");
  // A new object may stand where the old one stood, and is no stranger's double.
  alignas(Panel) std::byte place[sizeof(Panel)];
  for (int time = 0; time < 3; ++time) {
    auto* panel = new (place) Panel("new", calls);
    bus.addEventListener("event", panel->listener(&Panel::refresh));
    EXPECT_EQ(dispatch(), "new");
    panel->~Panel();
  }
  EXPECT_EQ(dispatch(), "");
}

TEST_F(EventDispatcherTest, MayGoDuringItsOwnDispatch) {
  auto dispatcher = std::make_unique<EventDispatcher>();
  dispatcher->addEventListener("event", a.listener([&](const Event&) { dispatcher.reset(); }));
  dispatcher->addEventListener("event", b.listener(&Panel::refresh));
  dispatcher->dispatchEventWith("event");
  EXPECT_EQ(calls, "B");
}

TEST_F(EventDispatcherTest, HandsOverThePayloadItself) {
  Value data;
  std::unique_ptr<Event> kept;
  bus.addEventListener("event", a.listener([&](const Event& event) {
    data = event.data;
    kept = std::make_unique<Event>(event);
  }));
  const Value map = Value::map();
  dispatch(map);
  EXPECT_TRUE(data.isSame(map));
  dispatch();
  EXPECT_TRUE(data.isNull());
  bus.removeEventListeners();
  EXPECT_EQ(kept->type, "event");
}

TEST_F(EventDispatcherTest, StopsWhereAListenerSaysSo) {
  bus.addEventListener("event", a.listener(&Panel::refresh));
  bus.addEventListener("event", a.listener([](const Event& event) { event.stopImmediatePropagation(); }));
  bus.addEventListener("event", b.listener(&Panel::refresh));
  EXPECT_EQ(dispatch(), "A");
}

TEST_F(EventDispatcherTest, TellsTheListenersOfOneOwnerApart) {
  std::vector<Listener> listeners = {a.listener(&Panel::refresh), a.listener(&Panel::show),
                                     a.listener(&Panel::overridden)};
  for (int number = 0; number < 40; ++number)
    listeners.push_back(a.listener([this](const Event&) { calls += "."; }));
  for (const Listener& listener : listeners)
    bus.addEventListener("event", listener);
  EXPECT_EQ(dispatch("data"), "Adatavirtual" + std::string(40, '.'));
  a.silence();
  EXPECT_FALSE(bus.hasEventListener("event"));
}

class Wheel {
 public:
  Signal<Wheel> updateSignal{*this};
};

class WheelDialog : public Lifetime {
 public:
  explicit WheelDialog(int& calls) : _calls(calls) {}
  void onUpdate(Wheel& wheel) {
    ++_calls;
    wheel.updateSignal.removeListener(*this, &WheelDialog::onUpdate);
  }

 private:
  int& _calls;
};

TEST(Signal, CallsListenersAsOftenAsTheyWereAdded) {
  int calls = 0;
  Wheel wheel;
  WheelDialog dialog(calls);
  wheel.updateSignal.brodcaste();
  for (int time = 0; time < 3; ++time)
    wheel.updateSignal.addListener(dialog, &WheelDialog::onUpdate);
  wheel.updateSignal.removeListener(dialog, &WheelDialog::onUpdate);
  wheel.updateSignal.brodcaste();
  EXPECT_EQ(calls, 2);
  wheel.updateSignal.brodcaste();
  EXPECT_EQ(calls, 2);
}

TEST(WeakReference, ForgetsItsNoteWithItsObject) {
  auto field = std::make_shared<int>(1);
  WeakReference<int> reference(field, 0);
  EXPECT_EQ(reference.value(), true);
  reference.setValue("token");
  EXPECT_EQ(reference.value(), "token");
  field.reset();
  EXPECT_EQ(reference.object(), nullptr);
  EXPECT_TRUE(reference.value().isNull());
}

}  // namespace
}  // namespace ravelo
