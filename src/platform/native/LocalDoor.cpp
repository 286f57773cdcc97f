#include "platform/native/LocalDoor.h"

#include "platform/loop/Device.h"

#if defined(__linux__) && !defined(__ANDROID__)
#define RAVELO_HAS_LOCAL_DOOR
#endif

#ifdef RAVELO_HAS_LOCAL_DOOR
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <utility>
#endif

namespace ravelo {

#ifdef RAVELO_HAS_LOCAL_DOOR

namespace {

constexpr int INTERVAL = 100;          // milliseconds
constexpr int LONGEST_CALL = 10 * 10;  // turns of the timer
constexpr int READS = 64;              // at a turn, so that no caller holds up the game

sockaddr_un addressOf(const std::filesystem::path& place) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  place.string().copy(address.sun_path, sizeof address.sun_path - 1);
  return address;
}

bool connects(const sockaddr_un& address) {
  const int socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  const bool isConnected =
      ::connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
  const bool isBusy = !isConnected && errno == EAGAIN;
  ::close(socket);
  return isConnected || isBusy;
}

bool isOwnUser(int socket) {
  ucred caller{};
  socklen_t size = sizeof caller;
  return ::getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &caller, &size) == 0 && caller.uid == ::getuid();
}

}  // namespace

std::filesystem::path LocalDoor::placeOf(std::string_view name) {
  const char* folder = std::getenv("XDG_RUNTIME_DIR");
  struct stat facts {};
  const bool isPrivate = folder && ::stat(folder, &facts) == 0 && S_ISDIR(facts.st_mode) &&
                         facts.st_uid == ::getuid() && (facts.st_mode & 077) == 0;
  if (!isPrivate) return {};
  std::filesystem::path place = std::filesystem::path(folder) / name;
  return place.string().size() < sizeof(sockaddr_un::sun_path) ? place : std::filesystem::path();
}

void LocalDoor::open() {
  if (_place.empty()) return;
  const sockaddr_un address = addressOf(_place);
  _isTaken = connects(address);
  if (_isTaken) return;
  ::unlink(address.sun_path);  // of a game that has crashed
  _socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (::bind(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
      ::listen(_socket, 4) == 0) {
    _timer = _device.timers().callEvery(INTERVAL, alive([this] { poll(); }));
  } else {
    ::close(std::exchange(_socket, -1));
  }
}

LocalDoor::~LocalDoor() {
  _device.timers().cancel(_timer);
  dismissCaller();
  if (_socket < 0) return;
  ::close(_socket);
  ::unlink(_place.c_str());
}

// One caller after the other; the system lets the next ones wait.
void LocalDoor::poll() {
  if (_caller < 0) acceptCaller();
  if (_caller >= 0 && !readCaller()) dismissCaller();
}

void LocalDoor::acceptCaller() {
  _caller = ::accept4(_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  _text.clear();
  _patience = LONGEST_CALL;
  if (_caller >= 0 && !isOwnUser(_caller)) dismissCaller();
}

bool LocalDoor::readCaller() {
  std::array<char, 16384> part;
  for (int reads = 0; reads < READS; ++reads) {
    const ssize_t size = ::read(_caller, part.data(), part.size());
    if (size < 0) return (errno == EAGAIN || errno == EINTR) && --_patience > 0;
    if (size == 0) {
      dismissCaller();
      _receiver(std::exchange(_text, {}));
      return true;
    }
    _text.append(part.data(), static_cast<std::size_t>(size));
    if (_text.size() > _limit) return false;
  }
  return true;
}

void LocalDoor::dismissCaller() {
  if (_caller >= 0) ::close(std::exchange(_caller, -1));
}

#else

std::filesystem::path LocalDoor::placeOf(std::string_view) {
  return {};
}
void LocalDoor::open() {}
LocalDoor::~LocalDoor() = default;

#endif

LocalDoor::LocalDoor(Device& device, std::string_view name, std::size_t limit, Receiver receiver)
    : _device(device), _place(placeOf(name)), _limit(limit), _receiver(std::move(receiver)) {
  open();
}

}  // namespace ravelo
