#include "server/Endpoints.h"

#include <algorithm>

#include "server/Accounts.h"
#include "server/Friends.h"
#include "server/Inventory.h"
#include "server/Levels.h"
#include "server/Mail.h"
#include "server/Networks.h"
#include "server/Promotions.h"
#include "server/Reports.h"
#include "server/Setup.h"
#include "server/Shop.h"
#include "server/Wheel.h"

namespace ravelo {
namespace {

constexpr bool ONCE = true;
constexpr bool CAN_WAIT = true;

constexpr Action SETUP[] = {
    {"getGameData", Setup::sendGameData}, {"getUserData", Setup::sendAccount, !ONCE, Setup::readRecord},
    {"loadUserAuthData", Setup::sendKey}, {"takeFoundGame", Setup::giveFoundGame},
    {"changeNetwork", Networks::change},  {"setActiveBalance", Networks::chooseBalance},
    {"disconnect", Networks::leave},
};

constexpr Action LOBBY[] = {
    {"auth", Accounts::refresh},
    {"new_game", Levels::start, ONCE, nullptr, CAN_WAIT},
    {"end_game", Levels::end, ONCE, nullptr, CAN_WAIT},
    {"buy_product_by_coins", Shop::buyForCoins, ONCE},
    {"decrease_booster", Inventory::useBooster, ONCE, nullptr, CAN_WAIT},
    {"stop_wheel", Wheel::stop, ONCE},
    {"info_wheel", Wheel::inform},
    {"get_share_bonus", Accounts::giveShareBonus, ONCE},
    {"changeSoundLevel", Accounts::storeSoundLevel, !ONCE, nullptr, CAN_WAIT},
    {"updateUserDescription", Accounts::acknowledge},
    {"checkDeposit", Shop::findPayment},
    {"notificationViewed", Friends::forgetNews},
    {"getInvitedIds", Friends::listInvited},
    {"friendsInvited", Friends::noteInvited},
    {"qaLikeClicked", Accounts::acknowledge},
    {"qaShareClicked", Accounts::acknowledge},
    {"get_friends_levels_for_map", Friends::listLevels},
    {"get_4_best_scores", Friends::listBestScores},
};

constexpr Action MESSAGES[] = {
    {"get_messages", Mail::list},         {"send_message", Mail::send, ONCE},
    {"handle_message", Mail::open, ONCE}, {"handle_messages", Mail::open, ONCE},
    {"ignore_message", Mail::drop},       {"read_message", Mail::markAsRead},
};

constexpr Action PROMOS[] = {
    {"loadPromos", Promotions::list},
    {"promoForUserShowed", Promotions::noteShown},
    {"promoForUserCompleted", Promotions::noteCompleted},
    {"promoDontShowAgain", Promotions::noteNeverAgain},
};

constexpr Action FRIENDS[] = {{"", Friends::describe}};
constexpr Action POST_ID[] = {{"", Friends::makePostId}};
constexpr Action CATALOGUE[] = {{"", Shop::sendCatalogue}};
constexpr Action TEST_PAYMENT[] = {{"", Shop::payNothing, ONCE}};
constexpr Action RECEIPT[] = {{"", Shop::refuseReceipt}};
constexpr Action CRASH[] = {{"", Reports::storeCrash}};
constexpr Action NETWORK_ERROR[] = {{"", Reports::storeNetworkError}};
constexpr Action LETTER[] = {{"", Reports::storeLetter, !ONCE, Reports::readLetter}};
constexpr Action ANALYTICS[] = {{"", Reports::storeAnalytics, ONCE, Reports::readAnalytics}};

constexpr bool JSON = true;

constexpr Endpoint ENDPOINTS[] = {
    {"setup.php", "act", "", SETUP},
    {"lobby.php", "action", "authKey", LOBBY},
    {"messageCenter.php", "action", "authKey", MESSAGES},
    {"promos.php", "action", "authKey", PROMOS},
    {"friends.php", "", "auth_key", FRIENDS},
    {"pid.php", "", "ak", POST_ID},
    {"depositData.php", "", "ak", CATALOGUE},
    {"billing_debug.php", "", "ak", TEST_PAYMENT, JSON},
    {"billing.php", "", "", RECEIPT, JSON},
    {"exception.php", "", "", CRASH},
    {"graphproxy.php", "", "", NETWORK_ERROR},
    {"zendesk.php", "", "", LETTER},
    {"analytics.php", "", "ak", ANALYTICS},
};

}  // namespace

const Endpoint* Endpoint::find(std::string_view name) {
  const auto* found = std::ranges::find(ENDPOINTS, name, &Endpoint::name);
  return found == std::end(ENDPOINTS) ? nullptr : found;
}

const Action* Endpoint::findAction(std::string_view action) const {
  const auto found = std::ranges::find(actions, action, &Action::name);
  return found == actions.end() ? nullptr : &*found;
}

}  // namespace ravelo
