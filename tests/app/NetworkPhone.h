#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "HeadlessGame.h"
#include "engine/StandInNetwork.h"
#include "engine/core/Framework.h"
#include "engine/transport/Http.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

// A phone with a social network on which Nina (7), Ada (8) and Ben (9) are friends, and the real server that
// knows it. One game runs at a time, so one phone is put away before the next is taken out.
class NetworkPhone {
 public:
  NetworkPhone(const ServerProgram& server, const std::string& name)
      : _server(server),
        _folder(std::filesystem::temp_directory_path() /
                ("ravelo_phone_" + name + "_" + std::to_string(getpid()))) {
    std::filesystem::remove_all(_folder);
  }
  ~NetworkPhone() {
    putAway();
    std::filesystem::remove_all(_folder);
  }

  void launch(const std::string& holder = "7") {
    putAway();
    const std::vector<NetworkExtension::Person> people{
        {"7", "Nina", "Park", "", true}, {"8", "Ada", "Moss", "", true}, {"9", "Ben", "Reed", "", false}};
    const auto me = std::ranges::find(people, holder, &NetworkExtension::Person::id);
    auto extension = std::make_unique<StandInNetwork>(*me);
    extension->friends = people;
    std::erase_if(extension->friends, [&](const auto& person) { return person.id == holder; });
    extension->prove = [](const std::string& id) { return ServerProgram::proofOf(id + "|fb"); };
    extension->playerAgrees = isLoggedIn;
    network = extension.get();
    game = std::make_unique<HeadlessGame>(_folder, _server.address(), std::chrono::seconds(30), nullptr,
                                          false, BINARY_DIR, std::move(extension));
  }
  void putAway() { game.reset(); }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }
  // Nothing lies over the screen, and nothing is under way.
  testing::AssertionResult isReady() {
    int quiet = 0;
    return happens([&] {
      if (!Framework::applicationIsReady()) return false;
      const bool isCovered = !HeadlessGame::openBox().empty();
      if (isCovered) PopupManager::onTop() ? PopupManager::onTop()->onBack() : game->pressButton();
      quiet = isCovered || Http::waitingSyncRequests() ? 0 : quiet + 1;
      return quiet > 60;
    });
  }
  StandInNetwork* network = nullptr;
  std::unique_ptr<HeadlessGame> game;
  bool isLoggedIn = true;  // to the network, or ready to be

 private:
  const ServerProgram& _server;
  const std::filesystem::path _folder;
};

}  // namespace ravelo
