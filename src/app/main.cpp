#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <string>
#include <vector>

#include "app/StartUp.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "platform/loop/Device.h"

#ifndef _WIN32
#include <fcntl.h>
#include <unistd.h>
#endif

using namespace ravelo;

namespace {

// Where a launcher has closed them, the first files that are opened would take their places, and the log
// would go into one of those.
void openStandardStreams() {
#ifndef _WIN32
  int file = 0;
  while (file >= 0 && file <= STDERR_FILENO)
    file = open("/dev/null", O_RDWR);
  close(file);
#endif
}

}  // namespace

int main(int count, char** arguments) {
  openStandardStreams();
#ifdef SIGPIPE
  std::signal(SIGPIPE, SIG_IGN);  // the game goes on when nobody reads its log any more
#endif
  try {
    const auto device =
        Device::open(ApplicationDescriptor::NAME, std::vector<std::string>(arguments + 1, arguments + count));
    const Run run(*device);
    device->setUncaughtHandler(Framework::uncaughtErrorHandler);
    Debug::setOutput([](std::string_view line) {
      std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
    });

    const char* server = std::getenv("RAVELO_SERVER");  // "run" starts one
    Settings::OFFLINE_BEHAVIOUR() = std::getenv("RAVELO_OFFLINE") != nullptr;
    StartUp start(server ? server : "");
    const char* problem = std::getenv("RAVELO_PROBLEM");  // why "run" has none
    problem ? start.refuse(problem) : start.begin();
    device->run();
    return problem ? 1 : 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s can't start: %s\n", ApplicationDescriptor::NAME, error.what());
    return 1;
  }
}
