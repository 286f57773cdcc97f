#include <cstdlib>
#include <exception>
#include <filesystem>
#include <iostream>
#include <limits>
#include <string>
#include <string_view>
#include <thread>

#include "server/GameServer.h"
#include "server/PlayersFile.h"

namespace {

constexpr std::string_view USAGE =
    "usage: ravelo_server --data DIR --content DIR [--port N] [--at-home yes]\n"
    "                      [--clock-ahead SECONDS] [--uptime-ahead SECONDS]\n"
    "Serves the game on this machine until its standard input closes. Players are kept in DIR, which\n"
    "becomes yours alone. Prints its address as one line. It ends in a key; port and key are new each\n"
    "time, unless --port and the variable RAVELO_SERVER_KEY give them.\n"
    "Tests play on another day: its clocks are ahead of the machine's by SECONDS.\n"
    "A social network that signs its logins with RAVELO_NETWORK_KEY can bring players.\n"
    "At home all players are one person: a new device is offered the game that another one has played.\n";

constexpr int WRITTEN_BY_NEWER_SERVER = 3;  // "run" tells the player

// Everybody on the machine can read a program's arguments, but not its variables.
std::string secret(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

}  // namespace

int main(int count, char** arguments) {
  int port = 0;
  ravelo::ClocksAhead ahead;
  bool isAtHome = false;
  std::filesystem::path data;
  std::filesystem::path content;
  for (int i = 1; i + 1 < count; i += 2) {
    const std::string_view name = arguments[i];
    if (name == "--port") port = std::atoi(arguments[i + 1]);
    if (name == "--clock-ahead") ahead.clock = std::atoll(arguments[i + 1]);
    if (name == "--uptime-ahead") ahead.uptime = std::atoll(arguments[i + 1]);
    if (name == "--at-home") isAtHome = std::string_view(arguments[i + 1]) == "yes";
    if (name == "--data") data = arguments[i + 1];
    if (name == "--content") content = arguments[i + 1];
  }
  if (data.empty() || content.empty()) {
    std::cerr << USAGE;
    return 2;
  }
  try {
    ravelo::GameServer server(port, secret("RAVELO_SERVER_KEY"), data, content, ahead,
                              secret("RAVELO_NETWORK_KEY"), isAtHome);
    std::thread serving([&server] { server.run(); });
    std::cout << server.address() << std::endl;
    std::cin.ignore(std::numeric_limits<std::streamsize>::max());
    server.stop();
    serving.join();
  } catch (const ravelo::PlayersFile::WrittenByNewerServer& problem) {
    std::cerr << problem.what() << std::endl;
    return WRITTEN_BY_NEWER_SERVER;
  } catch (const std::exception& problem) {
    std::cerr << problem.what() << std::endl;
    return 1;
  }
  return 0;
}
