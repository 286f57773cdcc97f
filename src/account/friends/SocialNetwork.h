#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "account/player/FwUserConsts.h"
#include "base/Lifetime.h"
#include "engine/events/EventDispatcherFW.h"

namespace ravelo {

class FwUser;
class SNProcessor;

// The game's way into the player's social network, and the register of all people it has met. What happens
// there comes over the framework's bus: SocialNetworkEvents.
class SocialNetwork : public EventDispatcherFW {
 public:
  static constexpr std::string_view SNCODE_GUEST = FwUserConsts::GUEST_NETWORK, SNCODE_FACEBOOK = "fb";

  static bool isGuest();
  static bool isFacebook();

  // What the network does for the game. Calls made before it is ready wait for it.
  static SNProcessor& getSNProcesor(std::string_view network = {});
  static void process(std::string_view operation, std::function<void(SNProcessor&)> call,
                      std::string_view network = {});
  static void getUserId(std::string_view network);
  // True if the network is not ready yet: it won't ask the player later, in the middle of a level.
  static bool giveUpUserId(std::string_view network);
  static void loadInfo();
  static void loadFriendsList(bool force = false);
  static int& likes();  // of the game's page there
  static bool isPermissionsLoaded();
  static bool hasPermission(std::string_view permissions);  // all of them, if joined by commas

  // The player's account moves to another network, or back to the device. SocialNetworkEvents tell how it
  // ends; when both networks have an account, the server asks which balance is his: "social" or "guest".
  static void changeNetwork(std::string_view to);
  static void setActiveBalance(std::string_view activeBalance = "social");
  static void disconnect();

  // People by identity ("1234|fb"), in the order in which the game met them.
  using Register = std::vector<std::pair<std::string, std::shared_ptr<FwUser>>>;
  static Register& Users();
  static void addUser(std::string_view externalId, std::shared_ptr<FwUser> user);
  static std::vector<std::string>& FriendsIDs();
  // Networks speak of people by bare ids. One without a network belongs to the current one.
  static std::string identityOf(std::string_view externalId, std::string_view network = {});
  // None for a stranger.
  static std::shared_ptr<FwUser> getUser(std::string_view externalId, std::string_view network = {});
  // Identities: "app" plays the game, "notapp" does not, "full" is both. Players first, the furthest first.
  static std::vector<std::string> getUsersIDs(std::string_view types = "full", bool sorted = true,
                                              bool friends = true);
  // Ids of this network alone that may get a request.
  static std::vector<std::string> prepareUsersIds(const std::vector<std::string>& uids);

 private:
  Register _users;
  std::vector<std::string> _friendsIDs;
  int _likes = 0;
  std::map<std::string, std::shared_ptr<SNProcessor>, std::less<>> _processors;  // by network
  std::shared_ptr<SNProcessor> _guest;
};

}  // namespace ravelo
