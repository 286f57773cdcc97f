/*
 * Connects the buttons and the menu of the surrounding page with the game. addCallbacks registers
 * a function under each name the page may call; most answer nothing, while "topMenuClick" hands
 * the result of menuButtonPressed back to the page. Likes and shares go to the lobby server first,
 * and the account is read again when it replies.
 */
#include "screens/page/WebPage.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <memory>
#include <utility>

#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/ViralManager.h"
#include "account/mail/MessageCenter.h"
#include "account/promotions/PromoCodes.h"
#include "account/promotions/PromoManager.h"
#include "account/server/Application.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/settings/Settings.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "screens/promotions/Promotions.h"
#include "screens/shop/Shops.h"
#include "screens/support/SupportDialogs.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// Wraps a function without a result, so that the page gets null as its answer.
void add(std::string_view name, std::function<void(const Value& arguments)> function) {
  ExternalInterfaceManager::addCallback(name, [function = std::move(function)](const Value& arguments) {
    function(arguments);
    return nullptr;
  });
}

// The server has a gift for whoever likes the game or shares it. However it answers, the account tells.
void likeClick(const Value& arguments) {
  // The page reports both ways with the same call, and the flag tells which; taking a like back
  // changes nothing here.
  if (!arguments[0].toFlag()) return;  // he likes it no more
  // Done before the server is asked, so the promo counts as completed even if no reply comes.
  PromoManager::setPromoAsCompleted(PromoCodes::LIKE);
  CommonVariables::MainApp().callLobby("qaLikeClicked", {},
                                       [](const Value&) { CommonVariables::MainApp().updateUserData(); });
}
void shareClick(const Value&) {
  CommonVariables::MainApp().callLobby("qaShareClicked", {},
                                       [](const Value&) { CommonVariables::MainApp().doAuthUser(); });
}

// Friends have sent something: "/?request_ids=1,2". The network itself knows best what.
void onUpdateMessageCenter(const Value& arguments) {
  if (!SocialNetwork::isFacebook()) return;
  // From "/?a=b&request_ids=1%2C2" this leaves "a=b&request_ids=1%2C2", and the loop stores "1,2".
  // Other variables are passed over.
  const auto path = Text::replaceAll(arguments[0].toText(), "/?", "");
  for (const auto variable : Text::split(path, "&"))
    if (variable.starts_with("request_ids="))
      Settings::FLASHVARS().set("request_ids", Text::percentDecode(variable.substr(variable.find('=') + 1)));
  SocialNetwork::getSNProcesor().checkInvitor();
  MessageCenter::updateMessages(false);
}

// Both must hold: a level is being played and a dialog stands over it. Before there is a game
// model the answer is false.
bool isBusyInLevel() {
  const auto* game = GameFacade::model();
  return game && game->state() == GameState::GAME && PopupManager::isNowPopupDisplayed();
}

}  // namespace

void WebPage::addCallbacks() {
  add("likeHide", [](const Value&) { Promotions::hideLike(); });
  add("likeClick", likeClick);
  add("shareClick", shareClick);
  add("doAuthUser", [](const Value&) { CommonVariables::MainApp().doAuthUser(); });
  add("showSendGift", [](const Value&) {});  // pages ask for it, but there is no such window
  add("onUpdateMessageCenter", onUpdateMessageCenter);
  ExternalInterfaceManager::addCallback(
      "topMenuClick", [](const Value& arguments) { return menuButtonPressed(arguments[0].toText()); });
}

bool WebPage::menuButtonPressed(std::string_view buttonName) {
  const auto isOneOf = [=](std::initializer_list<std::string_view> names) {
    return std::ranges::find(names, buttonName) != names.end();
  };
  // Comes before all names, so even those that need no window are refused until the game is ready.
  if (!Framework::applicationIsReady()) return false;  // no window could open yet
  // Nothing is done here for these; the page just gets its consent.
  if (isOneOf({"game", "tops", "fun_page"})) return true;
  // Opens nothing either, but consent depends on whether a dialog stands over a level.
  if (buttonName == "send_gifts") return !isBusyInLevel();
  if (isOneOf({"store", "buy_credits", "buy_coins"})) {
    Shops::showPacks();
    return true;
  }
  if (buttonName == "invite_friends") {
    // The check comes before the invitation, so a refused command has no effect.
    if (isBusyInLevel()) return false;
    ViralManager::invite();
    return true;
  }
  if (buttonName == "playMobile") {
    PromoManager::showPromoPopup(PromoCodes::PLAY_MOBILE);
    return true;
  }
  if (buttonName == "support") {
    PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>());
    return true;
  }
  return false;
}

}  // namespace ravelo
