#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// The social network's own program on the player's phone, as far as the game needs it. A phone build fills
// this; a device without one has none, and all who play there are guests.
//
// Each answer comes once, after the call has returned, however the player leaves the network's dialogs.
class NetworkExtension {
 public:
  using Names = std::vector<std::string>;  // of people, by their ids there, or of permissions

  virtual ~NetworkExtension() = default;

  // With the game's own id there. `onInvoke` hears of every link by which the network opens the game.
  virtual void start(const std::string& appId, std::function<void()> whenReady,
                     std::function<void(const std::string& link)> onInvoke) = 0;

  struct Login {
    enum class End { DONE, CANCELLED, FAILED };
    End end = End::FAILED;
    std::string id = {};
    Value proof = {};  // made by the network alone: by it the game's server knows who the player is
  };
  // The player is asked only if he isn't logged in yet.
  virtual void logIn(std::function<void(const Login&)> answer) = 0;
  virtual void logOut() = 0;

  // Asks the player for those that he has not granted; without names it only looks.
  virtual void askPermissions(const Names& permissions, std::function<void(const Names& granted)> answer) = 0;

  struct Person {
    std::string id, firstName, lastName, photo;  // an address
    bool plays = false;                          // the game, too
  };
  using People = std::optional<std::vector<Person>>;  // none if the network can't be asked
  virtual void loadPeople(const Names& ids, std::function<void(const People&)> answer) = 0;
  virtual void loadFriends(std::function<void(const People&)> answer) = 0;

  struct Post {
    enum class Kind { INVITATION, REQUEST, FEED, STORY };
    Kind kind;
    Names receivers = {};  // of an invitation: none, and the player chooses. A feed stands on their walls.
    Value content = {};    // texts by name: title, description, message, caption, actions, image
    Value parameters = {};
  };
  struct Posted {
    bool isDone = false;
    Names receivers = {};   // whom it has reached
    std::string note = {};  // the post's id, or what went wrong
  };
  virtual void post(const Post& post, std::function<void(const Posted&)> answer) = 0;
};

}  // namespace ravelo
