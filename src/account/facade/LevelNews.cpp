#include "account/facade/LevelNews.h"

#include <string>

#include "account/facade/RodarAdadodUvidere.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"

namespace ravelo {

void LevelNews::share(int level, int score) {
  auto& news = Run::get<LevelNews>();
  SocialNetwork::addEventListener(SocialNetworkEvents::PUBLISH_STORY_SUCCESS,
                                  news.listener(&LevelNews::onShared));
  SocialNetwork::addEventListener(SocialNetworkEvents::PUBLISH_STORY_FAIL,
                                  news.listener(&LevelNews::stopListening));
  ViralManager::publishStory(
      "games.celebrate", "victory",
      Value::map(
          {{"ref", "complete_level"}, {"level", std::to_string(level)}, {"score", Text::grouped(score)}}),
      true);
}

void LevelNews::onShared() {
  stopListening();
  if (Framework::user().hasShareBonus()) RodarAdadodUvidere::instance().getShareBonus();
}

void LevelNews::stopListening() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::PUBLISH_STORY_SUCCESS,
                                     listener(&LevelNews::onShared));
  SocialNetwork::removeEventListener(SocialNetworkEvents::PUBLISH_STORY_FAIL,
                                     listener(&LevelNews::stopListening));
}

}  // namespace ravelo
