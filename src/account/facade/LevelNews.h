#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// Tells the player's network that he has won a level. The first such news of a day brings him a booster.
class LevelNews : public Lifetime {
 public:
  // Ends with SocialNetworkEvents::PUBLISH_STORY_SUCCESS or PUBLISH_STORY_FAIL.
  static void share(int level, int score);

 private:
  void onShared();
  void stopListening();
};

}  // namespace ravelo
