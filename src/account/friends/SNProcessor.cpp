#include "account/friends/SNProcessor.h"

#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/transport/HttpChecker.h"

namespace ravelo {

void SNProcessor::setReady(bool ready) {
  _ready = ready;
  if (!ready) return;
  for (const auto& [operation, call] : std::exchange(_requestsQueue, {}))
    call(*this);
}

void SNProcessor::addProcessToQueue(std::string_view operation, std::function<void(SNProcessor&)> call) {
  _requestsQueue.insert_or_assign(std::string(operation), std::move(call));
}

SNProcessorGuest::SNProcessorGuest() {
  NextFrameEvent(alive([this] { setReady(true); }));
}

void SNProcessorGuest::loadInfo() {
  if (!HttpChecker::connectionAvailable()) return;  // the name that he had will do
  auto& user = Framework::user();
  user.PhotoSocial = "stub_male";
  user.FirstName = "Guest " + std::to_string(static_cast<int>(1000 + 8999 * MathUtils::random()));
  user.LastName = "";
  SocialNetwork::addUser(user.ExternalID(), user.shared_from_this());
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED);
}

void SNProcessorGuest::appRequest(const Ids&, const ViralObject&, const std::string&) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK);
}
void SNProcessorGuest::invite(const Ids&, const ViralObject&) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_CONNECT_TO_SOCIAL_NETWORK);
}

}  // namespace ravelo
