#pragma once

#include <array>
#include <string_view>

namespace ravelo {

// The promotions that servers may send. The game shows those of DEALS and CALLS, and nothing comes of the
// others.
namespace PromoCodes {

constexpr std::string_view INVITE2 = "invite_2";
constexpr std::string_view ASK_GIFT_LIVES = "ask_lives";
constexpr std::string_view SEND_GIFT_LIVES = "send_lives";
constexpr std::string_view SUPER_DEAL = "super_deal";
constexpr std::string_view SUPER_DEAL2 = "super_deal2";
constexpr std::string_view LIKE = "like";

// Limited offers, each with its window in Shops.cpp. While one runs, the map's sale key opens it, and no
// other promotion comes.
inline constexpr std::array DEALS{SUPER_DEAL, SUPER_DEAL2};
// Calls to action. They have no limit; Promotions.cpp knows what opens.
inline constexpr std::array CALLS{LIKE, INVITE2, SEND_GIFT_LIVES, ASK_GIFT_LIVES};

// Never shown.
constexpr std::string_view SURVEY = "survey";
constexpr std::string_view COMMUNITY = "community";
constexpr std::string_view ASK_FOR_BOOSTERS = "ask_for_boosters";
constexpr std::string_view ASK_FOR_COINS = "ask_for_coins";
constexpr std::string_view ASK_FOR_CREDITS = "ask_for_credits";
constexpr std::string_view ASK_FRIENDS_FOR_BOOSTERS = "ask_friends_for_boosters";
constexpr std::string_view BOOSTERS_SUPER_PACK = "boosters_super_pack";
constexpr std::string_view BUY_BOOSTERS = "buy_boosters";
constexpr std::string_view BUY_DOUBLE_PACK = "buy_double_pack";
constexpr std::string_view CONNECT_TO_FACEBOOK = "connect_to_facebook";
constexpr std::string_view CONNECT_TO_FACEBOOK_REWARD = "connect_to_facebook_reward";
constexpr std::string_view CUSTOM_DAUBERS = "custom_daubers";
constexpr std::string_view DOUBLE_CREDITS_AND_UNLIMITED_BOOSTERS = "double_credits_and_unlimited_boosters";
constexpr std::string_view FACEBOOK_OWN = "facebook_own";
constexpr std::string_view FAIRY_LAND = "fairy_land";
constexpr std::string_view FIRST_TIME_BUYER_SPECIAL = "first_time_buyer_special";
constexpr std::string_view FIRST_TIME_BUYER_SPECIAL_COINS = "first_time_buyer_special_coins";
constexpr std::string_view GET_EMAIL = "get_email";
constexpr std::string_view HAPPY_BIRTHDAY = "happy_birthday";
constexpr std::string_view INVITE = "invite";
constexpr std::string_view INVITE_FRIENDS = "invite_friends";
constexpr std::string_view MANUAL_COMBO_PACK = "manual_combo_pack";
constexpr std::string_view MANUAL_COMBO_PACK_SIMPLE = "manual_combo_pack_simple";
constexpr std::string_view NEW_ROOM = "new_room";
constexpr std::string_view OUT_OF_CREDITS_FOR_NON_BUYERS = "out_of_credits_for_non_buyers";
constexpr std::string_view PLAY_MOBILE = "play_mobile";
constexpr std::string_view RATE_US = "rate_us";
constexpr std::string_view SALE = "sale";
constexpr std::string_view SEND_GIFT_BOOSTERS = "send_gift_boosters";
constexpr std::string_view SEND_GIFT_CREDITS = "send_gift_credits";
constexpr std::string_view SPECIAL_FOR_ALL = "special_for_all";
constexpr std::string_view SPECIAL_FOR_BUYERS_2 = "special_for_buyers_2";
constexpr std::string_view SPECIAL_FOR_NON_BUYERS = "special_for_non_buyers";
constexpr std::string_view SUBSCRIBE = "subscribe";
constexpr std::string_view SURPRIZE_SALE = "surprize_sale";
constexpr std::string_view TELL_FRIENDS_ABOUT_GAME = "tell_friends_about_game";
constexpr std::string_view UNLIMITED_BOOSTERS = "unlimited_boosters";
constexpr std::string_view WEB_MOBILE = "web_mobile";
constexpr std::string_view DAILY_BONUS_SHOWED = "daily_bonus_showed";
constexpr std::string_view WEEKEND_SALE = "weekend_sale";
constexpr std::string_view GAME_DAY_SALE = "game_day_sale";
constexpr std::string_view MIDWEEK_SALE = "midweek_sale";
constexpr std::string_view AUTUMN_SALE = "autumn_sale";
constexpr std::string_view SPOTTERS = "spotters";
constexpr std::string_view VIDEO_SPOTS = "video_spots";
constexpr std::string_view HUMP_DAY_SALE = "hump_day_sale";
constexpr std::string_view EXCLUSIVE_STARTER_PACK = "exclusive_starter_pack";
constexpr std::string_view COLECTION = "collection";
constexpr std::string_view YAHOO_CLOSED = "yahoo_closed";
constexpr std::string_view REWARDS_COLLECT_FIRST_BUY = "rewards_collect_first_buy";
constexpr std::string_view PUSH_NOTIFICATION_PERMISSION = "push_notification_permission";
constexpr std::string_view REMIND = "remind";
constexpr std::string_view BONUS_LINK_RATE_US = "bonus_link_rate_us";
constexpr std::string_view BONUS_LINK_SHARE = "bonus_link_share";

}  // namespace PromoCodes

}  // namespace ravelo
