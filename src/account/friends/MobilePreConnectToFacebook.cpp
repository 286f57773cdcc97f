#include "account/friends/MobilePreConnectToFacebook.h"

#include <utility>

#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoaderClip.h"
#include "engine/start/MobilePreloader.h"
#include "engine/start/StartLayouts.h"
#include "platform/controls/Button.h"
#include "platform/display/Quad.h"
#include "platform/figures/Figure.h"
#include "platform/input/Keyboard.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

// The sign's two keys, where they are drawn.
struct MobilePreConnectToFacebook::Choice {
  const char *name, *label, *text;
  Rectangle area;
};
const MobilePreConnectToFacebook::Choice MobilePreConnectToFacebook::LOG_IN{
    "btnFacebook", "innerSelector|loginFb|txt", "log_in", {260, 400, 520, 85}};
const MobilePreConnectToFacebook::Choice MobilePreConnectToFacebook::GUEST{
    "btnGuest", "innerSelector|guest|txt", "as_guest", {345, 500, 345, 85}};

namespace {

constexpr int PATIENCE = 5000;          // milliseconds
constexpr int KEYBOARD_PRIORITY = 999;  // after message boxes, before the game's own keys
constexpr double LAMPS_SIZE = 64;

void setText(const Figure& sign, std::string_view path, std::string_view key) {
  const auto& body = sign.children().front();
  std::dynamic_pointer_cast<TextField>(LayoutBuilder::find(body, path))
      ->setText(key.empty() ? "" : MobileSetup::hardcodedToken(key, Settings::LANGUAGE()));
}

}  // namespace

void MobilePreConnectToFacebook::enter(std::function<void()> whenSettled) {
  auto& self = Run::get<MobilePreConnectToFacebook>();
  self._whenSettled = std::move(whenSettled);
  if (SocialNetwork::isGuest() || Settings::USER_AUTH_DATA()["connected"].toText() != "1") return self.show();

  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
                                  self.listener(&MobilePreConnectToFacebook::onUserId));
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED,
                                  self.listener(&MobilePreConnectToFacebook::show));
  SocialNetwork::getUserId(Settings::NETWORK());
  // The server knows him without the network, too. Once that is there, it may be asking him something.
  Run::device().timers().callAfter(PATIENCE, self.alive([&self] {
    if (SocialNetwork::giveUpUserId(Settings::NETWORK())) self.finish();
  }));
}

// Somebody else may have logged in to the network since: he plays his own game.
void MobilePreConnectToFacebook::onUserId(const Event& event) {
  const auto person = SocialNetwork::identityOf(event.data["eid"].toText(), event.data["network"].toText());
  if (person == Framework::user().ExternalID()) return leave();
  silence();
  waitFor(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
          &MobilePreConnectToFacebook::show);
  SocialNetwork::changeNetwork(Settings::NETWORK());
}

void MobilePreConnectToFacebook::show() {
  const auto screen = MobilePreloader::preloaderSprite();
  if (Settings::STANDALONE() || !screen) return onSelect(GUEST);
  MobilePreloader::hideProgressMc();
  _sign = screen->addChild(StartLayouts::buildFigure("MobileDialogs_PreConnectToFacebook"));
  setText(*_sign, "innerSelector|message", "log_in_or_not");
  _sign->play("wait", true);
  offer();
}

void MobilePreConnectToFacebook::offer() {
  silence();
  if (_keys) _keys->removeFromParent(true);
  _keys = MobilePreloader::preloaderSprite()->addChild(std::make_shared<Container>());
  for (const auto* choice : {&LOG_IN, &GUEST}) {
    setText(*_sign, choice->label, choice->text);
    const auto key = _keys->addChild(std::make_shared<Button>(Framework::fonts()));
    key->name = choice->name;
    key->setPosition(choice->area.x, choice->area.y);
    key->addChild(std::make_shared<Quad>(choice->area.width, choice->area.height))->setAlpha(0);
    key->addEventListener(Button::TRIGGERED, listener([this, choice](const Event&) { onSelect(*choice); }));
  }
  Run::device().keyboard().addEventListener(Keyboard::DOWN, listener(&MobilePreConnectToFacebook::onKey),
                                            KEYBOARD_PRIORITY);
}

void MobilePreConnectToFacebook::onKey(const Event& event) {
  auto& key = KeyEvent::of(event);
  key.preventDefault();
  if (key.keyCode == Key::ENTER) onSelect(LOG_IN);
  if (key.keyCode == Key::BACK) onSelect(GUEST);
}

// There is no second choice until this one has failed.
void MobilePreConnectToFacebook::onSelect(const Choice& choice) {
  silence();
  if (_sign) {
    setText(*_sign, choice.label, "");
    _keys->removeChildren(true);
    const auto lamps = _keys->addChild(std::make_shared<LoaderClip>());
    lamps->setScale(LAMPS_SIZE / lamps->width());
    lamps->setPosition(choice.area.center().x, choice.area.center().y);
  }
  if (&choice == &LOG_IN) {
    waitFor(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
            &MobilePreConnectToFacebook::offer);
    SocialNetwork::changeNetwork(SocialNetwork::SNCODE_FACEBOOK);
  } else {
    waitFor(SocialNetworkEvents::LOGGED_OUT, SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
            &MobilePreConnectToFacebook::leave);  // a guest has nothing to log out of
    SocialNetwork::disconnect();
  }
}

void MobilePreConnectToFacebook::waitFor(std::string_view success, std::string_view failure,
                                         void (MobilePreConnectToFacebook::*onFailure)()) {
  SocialNetwork::addEventListener(success, listener(&MobilePreConnectToFacebook::leave));
  SocialNetwork::addEventListener(failure, listener(onFailure));
}

void MobilePreConnectToFacebook::leave() {
  silence();
  if (!_sign) return finish();
  std::exchange(_keys, nullptr)->removeFromParent(true);
  _sign->addEventListener(Figure::COMPLETE, listener(&MobilePreConnectToFacebook::finish));
  _sign->play("leave");
}

void MobilePreConnectToFacebook::finish() {
  silence();
  if (_sign) std::exchange(_sign, nullptr)->removeFromParent(true);
  if (const auto whenSettled = std::exchange(_whenSettled, nullptr)) whenSettled();
}

}  // namespace ravelo
