#pragma once

#include <string_view>

namespace ravelo {

// What happens around the player's social network. The names travel on the framework bus. The payload
// stands beside the name, or in SNProcessor.h for what becomes of a post; without one the data is null.
namespace SocialNetworkEvents {

constexpr std::string_view EXTERNAL_USER_ID_RECEIVED =
    "SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED";  // {eid, network, external_data}
constexpr std::string_view EXTERNAL_USER_ID_RECEIVING_FAILED =
    "SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED";
constexpr std::string_view EXTERNAL_USER_DATA_LOADED = "SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED";
constexpr std::string_view EXTERNAL_FRIENDS_DATA_LOADED = "SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED";
constexpr std::string_view EXTERNAL_FRIENDS_DATA_LOAD_FAILED =
    "SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED";
constexpr std::string_view EXTERNAL_FRIENDS_DATA_READY = "SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_READY";
constexpr std::string_view INTERNAL_FRIENDS_DATA_READY = "SocialNetworkEvents::INTERNAL_FRIENDS_DATA_READY";
constexpr std::string_view EXTERNAL_USERS_DATA_LOADED =
    "SocialNetworkEvents::EXTERNAL_USERS_DATA_LOADED";  // {id}, or nothing
constexpr std::string_view APP_REQUESTS_SUCCESS = "SocialNetworkEvents::APP_REQUESTS_SUCCESS";  // {uids}
constexpr std::string_view APP_REQUESTS_FAIL = "SocialNetworkEvents::APP_REQUESTS_FAIL";
constexpr std::string_view APP_REQUESTS_SUCCESS_NEW = "SocialNetworkEvents::APP_REQUESTS_SUCCESS_NEW";
constexpr std::string_view APP_REQUESTS_FAIL_NEW = "SocialNetworkEvents::APP_REQUESTS_FAIL_NEW";
constexpr std::string_view PUBLISH_STORY_SUCCESS = "SocialNetworkEvents::PUBLISH_STORY_SUCCESS";
constexpr std::string_view PUBLISH_STORY_FAIL = "SocialNetworkEvents::PUBLISH_STORY_FAIL";
constexpr std::string_view FEED_SUCCESS = "SocialNetworkEvents::FEED_SUCCESS";
constexpr std::string_view FEED_FAIL = "SocialNetworkEvents::FEED_FAIL";
constexpr std::string_view FRIENDS_INVITE_DONE = "SocialNetworkEvents::FRIENDS_INVITE_DONE";  // {uids}
constexpr std::string_view LOGGED_OUT = "SocialNetworkEvents::LOGGED_OUT";
constexpr std::string_view LOGIN_FAILED = "SocialNetworkEvents::LOGIN_FAILED";
constexpr std::string_view SOCIAL_NETWORK_CHANGED =
    "SocialNetworkEvents::SOCIAL_NETWORK_CHANGED";  // the setup server's answer
constexpr std::string_view SOCIAL_NETWORK_NOT_CHANGED = "SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED";
constexpr std::string_view SOCIAL_NETWORK_CHOOSE_BALANCE =
    "SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE";  // the same
constexpr std::string_view NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK =
    "SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK";
constexpr std::string_view NEED_TO_SHOW_CONNECT_TO_SOCIAL_NETWORK =
    "SocialNetworkEvents::NEED_TO_SHOW_CONNECT_TO_SOCIAL_NETWORK";
constexpr std::string_view PERMISSIONS_UPDATED = "SocialNetworkEvents::PERMISSIONS_UPDATED";

}  // namespace SocialNetworkEvents

}  // namespace ravelo
