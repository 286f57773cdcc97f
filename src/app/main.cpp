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
#include "engine/settings/Versions.h"
#include "platform/loop/Device.h"

using namespace ravelo;

int main(int count, char** arguments) {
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
    StartUp start(server ? server : "");
    start.begin();
    device->run();
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s can't start: %s\n", ApplicationDescriptor::NAME, error.what());
    return 1;
  }
}
