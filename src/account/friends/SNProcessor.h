#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class ViralObject;

// What one social network can do for the game. Answers come as SocialNetworkEvents.
//
// Everywhere in the game, and on its server, a person has one name, "8|fb". Only the network's processor
// knows by what ids the network calls people, and translates.
class SNProcessor : public Lifetime {
 public:
  using Ids = std::vector<std::string>;  // "8|fb"

  virtual ~SNProcessor() = default;

  // Calls made before it is ready wait, the latest of each operation, and run then.
  bool ready() const { return _ready; }
  void setReady(bool ready);
  void addProcessToQueue(std::string_view operation, std::function<void(SNProcessor&)> call);
  void removeProcessFromQueue(std::string_view operation);

  virtual void getUserId() {}  // the player's id there: EXTERNAL_USER_ID_RECEIVED, or RECEIVING_FAILED
  virtual void disconnect() {}
  virtual void loadInfo() {}  // the player's name and picture
  virtual void loadFriendsList(bool /*force*/ = false) {}
  virtual void loadExternalUsersData(const Ids& /*ids*/) {}  // names and pictures of other people

  // Posts. Each ends with one of the results below. `tokens` are values for their texts. `actions` go with
  // the post, whoever follows it brings them back; `pid` is its number on the game server. The first three
  // open a window of the network, which would stay behind a game that fills the screen.
  virtual void appRequest(const Ids& receivers, const ViralObject& post, const Value& tokens,
                          const Value& actions);
  virtual void invite(const Ids& receivers, const ViralObject& post);
  virtual void feed(const ViralObject& post, const Value& tokens, const Value& actions,
                    const std::string& wall);
  virtual void publishStory(const std::string& /*action*/, const std::string& /*type*/,
                            const Value& /*data*/) {}

  // The page around the game tells of new requests: the start parameter "request_ids".
  virtual void checkInvitor() {}

  virtual bool hasPermission(std::string_view permission) const {
    return _grantedPermissions.contains(permission);
  }
  virtual void requestPermission(std::string_view /*permissions*/) {
  }  // joined by commas: PERMISSIONS_UPDATED
  bool permissionsLoaded() const { return _permissionsLoaded; }

  // The address of a picture that posts show.
  virtual std::string getCorrectImageUrl(std::string_view image) const;

  std::string appOwnerExternalID;

 protected:
  static void onInvite(const Value& result);                    // {uids}: who was invited
  static void onFeedSuccess(const Value& result = {});          // {id}
  static void onFeedFail(const Value& problem = {});            // {message}
  static void onAppRequestSuccess(const Value& result);         // {uids}: whom it has reached
  static void onAppRequestFail(const Value& problem = {});      // {message}
  static void onPublishStorySuccess(const Value& result = {});  // {id}
  static void onPublishStoryFail(const Value& problem = {});    // {message}

  std::set<std::string, std::less<>> _grantedPermissions{"public_profile", "user_friends", "create_event",
                                                         "manage_notifications", "rsvp_event"};
  bool _permissionsLoaded = false;

 private:
  std::map<std::string, std::function<void(SNProcessor&)>, std::less<>> _requestsQueue;
  bool _ready = false;
};

// A player without a network: known by the device alone, with a made-up name and no friends.
class SNProcessorGuest : public SNProcessor {
 public:
  SNProcessorGuest();  // ready on the next frame
  void loadInfo() override;
  void appRequest(const Ids& receivers, const ViralObject& post, const Value& tokens,
                  const Value& actions) override;
  void invite(const Ids& receivers, const ViralObject& post) override;
  void feed(const ViralObject& post, const Value& tokens, const Value& actions,
            const std::string& wall) override;
};

}  // namespace ravelo
