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
  // A field: "title", "description", "message", "caption", "actions", "image". English where the player's
  // language lacks it.
  std::string text(std::string_view field, const Value& tokens = {}) const;

 private:
  const Value _texts;
};

// What the game posts to the social network. The player's network does it and answers with
// SocialNetworkEvents; a guest is asked to connect to one first.
class ViralManager : public Lifetime {
 public:
  using Ids = std::vector<std::string>;

  static std::optional<ViralObject> getViralObject(std::string_view type);

  static void appRequest(const Ids& receivers, std::string_view type);
  // Nobody named: the network lets the player choose. The callback comes if somebody was invited.
  static void invite(const Ids& receivers = {}, std::function<void()> callback = {});

 private:
  static void getPid(std::string_view type, std::function<void(const std::string& pid)> callback);
  void onInvited(const Event& event);

  std::function<void()> _whenInvited;
};

}  // namespace ravelo
