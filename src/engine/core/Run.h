#pragma once

#include <cstddef>
#include <memory>
#include <vector>

namespace ravelo {

class Device;

// One run of the game, from its launch to its end, and the owner of everything that lives that long.
//
// The whole game reaches its services by static names: Settings::getSetting, Framework::dispatchEventWith.
// Behind each name stands one object that belongs to the run. It is made when it is first asked for and
// ends with the run, those made last first. So a test makes a fresh run and starts clean. A service keeps
// its state in ordinary fields, and its static operations begin by fetching it:
//
//   void Message::setDialogs(Dialogs dialogs) {
//     Run::get<Message>()._dialogs = std::move(dialogs);
//   }
class Run {
 public:
  explicit Run(Device& device);
  ~Run();
  Run(const Run&) = delete;
  Run& operator=(const Run&) = delete;

  static bool isRunning() { return _current; }
  static Device& device();

  template <class Service>
  static Service& get() {
    static const std::size_t place = nextPlace();
    if (void* service = find(place)) return *static_cast<Service*>(service);
    auto made = std::make_shared<Service>();
    keep(place, made);
    return *made;
  }

 private:
  static std::size_t nextPlace();
  static void* find(std::size_t place);
  static void keep(std::size_t place, std::shared_ptr<void> service);

  static Run* _current;
  Device& _device;
  std::vector<std::shared_ptr<void>> _services;  // by place; empty until asked for
  std::vector<std::size_t> _order;               // places in the order of making
};

}  // namespace ravelo
