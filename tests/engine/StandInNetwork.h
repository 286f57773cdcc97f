#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Run.h"
#include "platform/loop/Device.h"
#include "platform/native/NetworkExtension.h"

namespace ravelo {

// A social network as a phone's extension brings it. The player holds the phone, the others are his friends.
class StandInNetwork : public NetworkExtension {
 public:
  explicit StandInNetwork(Person holder = {"7", "Nina", "Park", "", true}) : player(std::move(holder)) {}

  const Person player;
  std::vector<Person> friends{{"8", "Ada", "Moss", "", true}, {"9", "Ben", "Reed", "", false}};
  std::function<std::string(const std::string& id)> prove = [](const std::string& id) {
    return "login of " + id;
  };
  bool isThere = true;       // can be reached
  bool playerAgrees = true;  // to whatever the network asks him
  Names granted{"public_profile", "user_friends"};
  std::vector<Post> posts;  // all that were made
  std::vector<std::string> events;
  std::function<void(const std::string& link)> open;

  void start(const std::string&, std::function<void()> whenReady,
             std::function<void(const std::string&)> onInvoke) override {
    open = std::move(onInvoke);
    later(std::move(whenReady));
  }
  void logIn(std::function<void(const Login&)> answer) override {
    Login login{.end = isThere ? Login::End::CANCELLED : Login::End::FAILED};
    if (isThere && playerAgrees) login = {Login::End::DONE, player.id, prove(player.id)};
    later([=] { answer(login); });
  }
  void logOut() override {}

  void askPermissions(const Names& permissions, std::function<void(const Names&)> answer) override {
    if (playerAgrees) granted.insert(granted.end(), permissions.begin(), permissions.end());
    later([=, this] { answer(granted); });
  }

  void loadPeople(const Names& ids, std::function<void(const People&)> answer) override {
    std::vector<Person> found;
    for (const auto& id : ids) {
      if (id == PLAYER || id == player.id) found.push_back(player);
      std::ranges::copy_if(friends, std::back_inserter(found),
                           [&](const Person& one) { return one.id == id; });
    }
    later([=, this] { answer(isThere ? People(found) : std::nullopt); });
  }
  void loadFriends(std::function<void(const People&)> answer) override {
    later([=, this] { answer(isThere ? People(friends) : std::nullopt); });
  }

  // A player who may choose whom to invite takes his last friend.
  void post(const Post& post, std::function<void(const Posted&)> answer) override {
    Posted posted{.isDone = isThere && playerAgrees, .receivers = post.receivers, .note = "1"};
    if (post.kind == Post::Kind::INVITATION && post.receivers.empty()) posted.receivers = {friends.back().id};
    if (posted.isDone) posts.push_back(post);
    later([=] { answer(posted); });
  }

  void setEventUser(const std::string&) override {}
  void logEvent(const std::string& name, double, const Value&) override { events.push_back(name); }

 private:
  static void later(std::function<void()> answer) {
    constexpr int LATENCY = 100;  // milliseconds
    Run::device().timers().callAfter(LATENCY, std::move(answer));
  }
};

}  // namespace ravelo
