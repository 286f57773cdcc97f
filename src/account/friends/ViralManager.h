#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The texts of one kind of post, "gift_life" for one, in all languages.
class ViralObject {
 public:
  ViralObject(std::string_view id, Value texts) : token_id(id), _texts(std::move(texts)) {}

  const std::string token_id;
  // A field: "title", "description", "message", "caption", "actions". English where the player's language
  // lacks it.
  std::string text(std::string_view field, const Value& tokens = {}) const;
  std::string image(const Value& tokens = {}) const;  // its address
  Value texts(const Value& tokens = {}) const;        // all of these by name, as a network posts them

 private:
  const Value _texts;
};

// What the game posts to the social network. The player's network does it and answers with
// SocialNetworkEvents; a guest is asked to connect to one first.
class ViralManager : public Lifetime {
 public:
  using Ids = std::vector<std::string>;

  static std::optional<ViralObject> getViralObject(std::string_view type);

  static void appRequest(const Ids& receivers, std::string_view type, const Value& tokens = {});
  // Nobody named: the network lets the player choose. The callback comes if somebody was invited.
  static void invite(const Ids& receivers = {}, std::function<void()> callback = {});

  // Writes on a wall, "me" for the player's own. Each kind of post appears there a few times a day; what
  // comes after that is left out and counts as done.
  static void feed(std::string_view type, const Value& tokens = {}, const Value& actions = {},
                   std::string_view wall = "me");
  static bool isCanFeed(std::string_view type);
  static bool hasFeedsLeft(std::string_view type);  // today
  static void countFeeds(const std::string& type, int more);
  // Tells of something that the player has done. Only if it is `isExplicit`, his own wish, may it ask him
  // for the permission.
  static void publishStory(const std::string& action, const std::string& type, const Value& data = {},
                           bool isExplicit = false);

 private:
  static void getPid(std::string_view type, std::function<void(const std::string& pid)> callback);
  void onInvited(const Event& event);
  void sendFeed(const ViralObject& post, const Value& tokens, Value actions, const std::string& wall);
  void onFeedDone(const Event& event);

  std::function<void()> _whenInvited;
  std::string _feedType;  // of the one under way
};

}  // namespace ravelo
