#include "account/friends/MobilePreConnectToFacebookChooseLogin.h"

#include <algorithm>
#include <string>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "embedded/loading.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"
#include "engine/start/StartLayouts.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.7;
constexpr double NOTHING_DONE = 5, ALL_DONE = 143;       // where the bar's end stands
constexpr int KEYBOARD_PRIORITY = 1000;                  // as message boxes
constexpr std::string_view PICTURES = "choose_balance";  // the loading screen's, which may have gone

template <class Kind>
std::shared_ptr<Kind> part(const std::shared_ptr<Container>& dialog, std::string_view path) {
  return std::dynamic_pointer_cast<Kind>(LayoutBuilder::find(dialog, path));
}

}  // namespace

void MobilePreConnectToFacebookChooseLogin::show(const Value& chooseBalance) {
  auto& self = Run::get<MobilePreConnectToFacebookChooseLogin>();
  hide();
  self.build(chooseBalance);
  // No key is the usual answer, and nobody leaves without one.
  Run::device().keyboard().addEventListener(Keyboard::DOWN, self.listener([](const Event& event) {
    event.stopImmediatePropagation();
    KeyEvent::of(event).preventDefault();
  }),
                                            KEYBOARD_PRIORITY);
}

void MobilePreConnectToFacebookChooseLogin::build(const Value& balances) {
  auto& assets = Framework::assetManager();
  if (!assets.getTexture("balance_coins")) assets.addPack(embedded::loading, PICTURES);
  _dialog = StartLayouts::build("MobileDialogs_PreConnectToFacebookChooseLogin");
  constexpr std::pair<const char*, const char*> TEXTS[] = {
      {"question", "which_balance"}, {"social", "social_balance"}, {"guest", "guest_balance"}};
  for (const auto& [field, key] : TEXTS)
    part<TextField>(_dialog, std::string("languagedObjects|") + field)
        ->setText(MobileSetup::hardcodedToken(key, Settings::LANGUAGE()));
  fill("social", balances["social"]);
  fill("guest", balances["guest"]);
  for (const auto& [name, balance] : {std::pair("btnSocial", "social"), std::pair("btnGuest", "guest")})
    part<Button>(_dialog, name)
        ->addEventListener(Button::TRIGGERED, listener([balance = balance](const Event&) {
                             hide();
                             SocialNetwork::setActiveBalance(balance);
                           }));

  _shade = StartLayouts::addShade(SHADE);
  StartLayouts::addBox(_dialog);
  Run::device().touches().onInterrupted(2 * TouchRouter::SIGHT);  // nobody asks him again
}

void MobilePreConnectToFacebookChooseLogin::fill(const std::string& side, const Value& balance) {
  const auto write = [&](const std::string& field, const std::string& text) {
    part<TextField>(_dialog, side + field)->setText(text);
  };
  write("Coins", balance["coins"].toText());
  write("Credits", balance["credits"].toText());
  write("Boosters", balance["boosters"].toText());
  write("Progress|level", balance["level"].toText());
  const int percent = std::clamp(balance["progress"].leadingInt(), 0, 100);
  write("Progress|progress", std::to_string(percent) + "%");
  part<Node>(_dialog, side + "Progress|progressLine")
      ->setX(NOTHING_DONE + (ALL_DONE - NOTHING_DONE) * percent / 100);
}

void MobilePreConnectToFacebookChooseLogin::hide() {
  auto& self = Run::get<MobilePreConnectToFacebookChooseLogin>();
  if (self._dialog) self.clear();
}

void MobilePreConnectToFacebookChooseLogin::clear() {
  silence();
  std::exchange(_shade, nullptr)->removeFromParent(true);
  std::exchange(_dialog, nullptr)->removeFromParent(true);
  Framework::assetManager().unload(PICTURES);
}

}  // namespace ravelo
