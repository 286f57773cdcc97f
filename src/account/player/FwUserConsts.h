#pragma once

#include <array>
#include <string_view>

namespace ravelo {

// Words that records of players, social profiles and servers share.
namespace FwUserConsts {

constexpr std::string_view EVENT_VALUE_CHANGED = "FwUser::EVENT_VALUE_CHANGED";

// FwUser::Network of a player without one.
constexpr std::string_view GUEST_NETWORK = "gst";

// FwUser::Sex; 0 is not given.
constexpr int FEMALE = 1, MALE = 2;

// Fields of a social profile.
constexpr std::string_view FIRST_NAME = "firstName", LAST_NAME = "lastName", NICKNAME = "nickname",
                           SEX = "sex", LINK = "link", LOCALE = "locale", BIRTHDAY = "birthday",
                           CITY = "city", COUNTRY = "country", CURRENT_LOCATION = "currentLocation",
                           EMAIL = "email", PHOTO = "photo", PHOTO_SAD = "photoSad",
                           PHOTO_HAPPY = "photoHappy", GEOIP = "geoip";
inline constexpr std::array SOCIAL_FIELDS{BIRTHDAY,  CITY, COUNTRY, CURRENT_LOCATION, EMAIL, FIRST_NAME,
                                          LAST_NAME, LINK, LOCALE,  NICKNAME,         PHOTO, PHOTO_HAPPY,
                                          PHOTO_SAD, SEX,  GEOIP};

}  // namespace FwUserConsts

// How much a player has paid last, as shops and offers tell players apart.
namespace UserCohort {

constexpr std::string_view NOT_PAYER = "not_payer", PAYER_2 = "payer_2", PAYER_5 = "payer_5",
                           PAYER_10 = "payer_10", PAYER_20 = "payer_20", PAYER_30 = "payer_30";

}  // namespace UserCohort

}  // namespace ravelo
