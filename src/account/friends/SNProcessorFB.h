#pragma once

#include "account/friends/SNProcessor.h"
#include "platform/native/NetworkExtension.h"

namespace ravelo {

// The social network "fb" on a phone that has its extension. What the extension answers becomes people the
// game knows and SocialNetworkEvents.
class SNProcessorFB : public SNProcessor {
 public:
  // Whoever starts the extension says when this is ready.
  explicit SNProcessorFB(NetworkExtension& network) : _network(network) {}

  void getUserId() override;
  void disconnect() override;
  void loadInfo() override;
  void loadFriendsList(bool force) override;
  void loadExternalUsersData(const Ids& ids) override;

  void appRequest(const Ids& receivers, const ViralObject& post, const Value& tokens,
                  const Value& actions) override;
  void invite(const Ids& receivers, const ViralObject& post) override;
  void feed(const ViralObject& post, const Value& tokens, const Value& actions,
            const std::string& wall) override;
  void publishStory(const std::string& action, const std::string& type, const Value& data) override;

  void requestPermission(std::string_view permissions) override;

 private:
  using Post = NetworkExtension::Post;
  void post(Post::Kind kind, Ids receivers, Value content, Value parameters,
            std::function<void(const Value&)> onDone, std::function<void(const Value&)> onFailed);

  NetworkExtension& _network;
};

}  // namespace ravelo
