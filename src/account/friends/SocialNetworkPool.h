#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

// People of whom the game knows no more than the identity, such as senders of mail. It asks their network for
// names and pictures: a few at a time, and once a run for each.
class SocialNetworkPool : public Lifetime {
 public:
  // From now on SocialNetwork::getUser knows the person.
  static void addIDToPool(const std::string& id);

 private:
  void askLater();
  void ask();

  std::set<std::string, std::less<>> _known;
  std::vector<std::string> _waiting;
};

}  // namespace ravelo
