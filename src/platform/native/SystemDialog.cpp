#include "platform/native/SystemDialog.h"

#include "platform/loop/Device.h"

#if defined(__linux__) && !defined(__ANDROID__)

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstdlib>
#include <memory>

namespace ravelo {
namespace {

constexpr int INTERVAL = 50;  // milliseconds

struct Program {
  pid_t id = 0;
  int output = -1;
  Timers::Id timer = 0;
  std::string text;

  // False once it has ended.
  bool read() {
    std::array<char, 4096> part;
    for (;;) {
      const ssize_t size = ::read(output, part.data(), part.size());
      if (size < 0) return errno == EAGAIN || errno == EINTR;
      if (size == 0) return false;
      text.append(part.data(), static_cast<std::size_t>(size));
    }
  }
};

bool start(Program& program, const std::vector<std::string>& command) {
  std::array<int, 2> ends{};
  if (::pipe2(ends.data(), O_CLOEXEC) != 0) return false;
  std::vector<char*> arguments;
  for (const std::string& argument : command)
    arguments.push_back(const_cast<char*>(argument.c_str()));
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
  const int error = posix_spawnp(&program.id, arguments[0], &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  ::close(ends[1]);
  program.output = ends[0];
  ::fcntl(program.output, F_SETFL, O_NONBLOCK);
  if (error != 0) ::close(program.output);
  return error == 0;
}

}  // namespace

bool SystemDialog::run(Device& device, const std::vector<std::string>& command,
                       std::function<void(std::string)> whenDone) {
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return false;
  const auto program = std::make_shared<Program>();
  if (!start(*program, command)) return false;
  program->timer = device.timers().callEvery(INTERVAL, [&device, program, whenDone = std::move(whenDone)] {
    if (program->read()) return;
    device.timers().cancel(program->timer);
    ::close(program->output);
    ::waitpid(program->id, nullptr, 0);
    whenDone(std::move(program->text));
  });
  return true;
}

}  // namespace ravelo

#else

namespace ravelo {

bool SystemDialog::run(Device&, const std::vector<std::string>&, std::function<void(std::string)>) {
  return false;
}

}  // namespace ravelo

#endif
