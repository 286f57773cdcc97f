#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The social network, as the page around the game reaches it: its dialogs, its payments, its statistics. The
// page gets numbered requests and answers when the player has decided. Without a page no answer ever comes.
//
//   FacebookJS::getInstance().request("ui", parameters, alive([this](const Value&, const Value& answer) {
//                                       if (!answer.has("error")) thank();
//                                     }));
class FacebookJS : public Lifetime {
 public:
  using Reply = std::function<void(const Value& data, const Value& answer)>;  // data: what the page was asked

  static FacebookJS& getInstance();
  FacebookJS();

  // Without `reply` the page doesn't answer.
  void request(std::string_view fbFunction, const Value& data = nullptr, Reply reply = {});
  // Answers that nobody waits for. A page outlives the game that it holds: after a reload it may still answer
  // what the one before has asked.
  void setLateReply(Reply reply) { _lateReply = std::move(reply); }

 private:
  void callBack(const std::string& requestId, const Value& data, Value answer);

  int _requestId = 0;
  std::map<std::string, Reply> _requests;  // by the number that the page answers to
  Reply _lateReply;
};

// Tells the game server of answers of the social network that are faulty or can't be handled.
class FacebookError {
 public:
  static constexpr int ANSWER = 103;
  static void handle(int subCode, const Value& data);
};

}  // namespace ravelo
