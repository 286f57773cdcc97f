#include "account/friends/SNProcessor.h"

#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/setup/Urls.h"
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

void SNProcessor::removeProcessFromQueue(std::string_view operation) {
  if (const auto waiting = _requestsQueue.find(operation); waiting != _requestsQueue.end())
    _requestsQueue.erase(waiting);
}

std::string SNProcessor::getCorrectImageUrl(std::string_view image) const {
  return image.empty() ? "" : Urls::STATIC_SERVER_ETC() + std::string(image);
}

void SNProcessor::appRequest(const Ids&, const ViralObject&, const Value&, const Value&) {
  Framework::fullscreenModeOff();
}
void SNProcessor::invite(const Ids&, const ViralObject&) {
  Framework::fullscreenModeOff();
}
void SNProcessor::feed(const ViralObject&, const Value&, const Value&, const std::string&) {
  Framework::fullscreenModeOff();
}

// Results.

void SNProcessor::onInvite(const Value& result) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::FRIENDS_INVITE_DONE, result);
}
void SNProcessor::onFeedSuccess(const Value& result) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::FEED_SUCCESS, result);
}
void SNProcessor::onFeedFail(const Value& problem) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::FEED_FAIL, problem);
}
// The second event is for those who send the next request at once: the first has told all about this one.
void SNProcessor::onAppRequestSuccess(const Value& result) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_SUCCESS, result);
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_SUCCESS_NEW, result);
}
void SNProcessor::onAppRequestFail(const Value& problem) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_FAIL, problem);
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_FAIL_NEW, problem);
}
void SNProcessor::onPublishStorySuccess(const Value& result) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::PUBLISH_STORY_SUCCESS, result);
}
void SNProcessor::onPublishStoryFail(const Value& problem) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::PUBLISH_STORY_FAIL, problem);
}

// Guests.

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

void SNProcessorGuest::appRequest(const Ids&, const ViralObject&, const Value&, const Value&) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK);
}
void SNProcessorGuest::invite(const Ids&, const ViralObject&) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_CONNECT_TO_SOCIAL_NETWORK);
}
void SNProcessorGuest::feed(const ViralObject&, const Value&, const Value&, const std::string&) {
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK);
}

}  // namespace ravelo
