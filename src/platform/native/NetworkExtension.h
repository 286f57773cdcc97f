#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// The social network's own program on the player's phone, as far as the game needs it. A phone build fills
// this. On a device without it all players are guests, unless a web page names them.
//
// Each answer comes once, after the call has returned, however the player leaves the network's dialogs.
class NetworkExtension {
 public:
  using Names = std::vector<std::string>;  // of people, by their ids there, or of permissions
  // Stands for the player wherever a person is named: in loadPeople, and among the receivers of a post.
  static constexpr const char* PLAYER = "me";

  virtual ~NetworkExtension() = default;

  // With the game's own id there. `onInvoke` hears of every link by which the network opens the game.
  virtual void start(const std::string& appId, std::function<void()> whenReady,
                     std::function<void(const std::string& link)> onInvoke) = 0;

  struct Login {
    enum class End { DONE, CANCELLED, FAILED };
    End end = End::FAILED;
    std::string id = {};
    // Made by the network alone: by it the game's server knows who the player is. It travels there as it is,
    // as the text of a form's field.
    std::string proof = {};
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

  // An invitation asks friends to play, a request brings them a gift or asks for one, and both show a dialog
  // of the network. A feed stands on somebody's wall. A story tells what the player has done: he has
  // celebrated a victory.
  struct Post {
    enum class Kind { INVITATION, REQUEST, FEED, STORY };
    Kind kind;
    Names receivers = {};  // of an invitation: none, and the player chooses; of a story: always none
    // Texts by name: title, description, message, caption, actions (the word on its button), and the address
    // of an image. Of a story: "action" ("games.celebrate") and "type", the kind of thing it was done to
    // ("victory").
    Value content = {};
    // Go along, and come back in the link of whoever follows the post: "pid", the post's number on the game's
    // server, and "ref", what it is about. Of a story, also what it tells: "level" and "score", as texts.
    Value parameters = {};
  };
  struct Posted {
    bool isDone = false;
    Names receivers = {};   // whom it has reached
    std::string note = {};  // the post's id, or what went wrong
  };
  virtual void post(const Post& post, std::function<void(const Posted&)> answer) = 0;

  // Figures for the makers of the game. The network sums up the values of all events of a name; parameters
  // are numbers and texts. What can't be sent is dropped, and nobody waits for an answer.
  virtual void setEventUser(const std::string& id) = 0;
  virtual void logEvent(const std::string& name, double value, const Value& parameters) = 0;
};

}  // namespace ravelo
