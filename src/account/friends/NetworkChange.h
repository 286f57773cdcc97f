#pragma once

#include <functional>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Moves the player's account between the device and a social network. The setup server decides; the end comes
// as one of SocialNetworkEvents: changed, not changed, logged out, or a question which balance is his.
class NetworkChange : public Lifetime {
 public:
  void changeNetwork(std::string_view to);
  void setActiveBalance(std::string_view activeBalance);  // the answer to that question
  void disconnect();                                      // back to the device

 private:
  void onUserId(const Event& event);
  void stopWaitingForUserId();
  void ask(std::string_view act, Value fields, std::function<void(const Value&)> onSuccess);
  void changeNetworkComplete(const Value& answer);
  void disconnectComplete(const Value& answer);
  void refuse();
  void changeNetworkError();
};

}  // namespace ravelo
