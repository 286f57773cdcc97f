#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>

#include "base/Lifetime.h"

namespace ravelo {

class Device;

// Lets other programs of the same user hand over a text: a socket in the user's private run-time folder.
// Whoever connects writes his text and closes his side. Nobody else can: neither other users nor web pages
// reach it.
class LocalDoor : public Lifetime {
 public:
  using Receiver = std::function<void(const std::string& text)>;

  // Texts that are larger than the limit are dropped.
  LocalDoor(Device& device, std::string_view name, std::size_t limit, Receiver receiver);
  ~LocalDoor();

  bool isOpen() const { return _socket >= 0; }
  // Another program has the name. Where it isn't open for another reason, the system has no such folder.
  bool isTaken() const { return _isTaken; }

  // Where it is; empty without a private folder.
  static std::filesystem::path placeOf(std::string_view name);

 private:
  void open();
  void poll();
  void acceptCaller();
  bool readCaller();  // false: he is to be dismissed
  void dismissCaller();

  Device& _device;
  const std::filesystem::path _place;
  const std::size_t _limit;
  const Receiver _receiver;
  std::uint64_t _timer = 0;
  int _socket = -1, _caller = -1;
  std::string _text;
  int _patience = 0;  // turns of the timer
  bool _isTaken = false;
};

}  // namespace ravelo
