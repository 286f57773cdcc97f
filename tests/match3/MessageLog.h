#pragma once

#include <string>
#include <vector>

#include "base/Lifetime.h"
#include "match3/events/Match3EventDispatcher.h"

namespace ravelo {

// Keeps what the rules write to the game's log.
class MessageLog : public Lifetime {
 public:
  explicit MessageLog(Match3EventDispatcher& bus) {
    bus.addEventListener<&MessageLog::onMessage>(Match3EventType::DEBUG_MESSAGE, *this);
  }
  std::vector<std::string> errors, others;

 private:
  void onMessage(const Match3Event& event) {
    const DebugMessage& line = *event.get<DebugMessage>();
    (line.type == "[ERROR]" ? errors : others).emplace_back(line.message);
  }
};

}  // namespace ravelo
