#include "account/server/PopupsProcessor.h"

#include "account/server/Application.h"
#include "account/server/ServerNews.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/start/Message.h"

namespace ravelo {

namespace {

// What the bonus of a coupon says besides the coins that it has won.
constexpr double OWN_COUPON = -1, NOTHING_WON = 0;

void showCoupon(const Value& bonus) {
  if (bonus.toNumber() == OWN_COUPON) return Message::showMessage("gratz_wp_coupon_own");
  if (bonus.toNumber() == NOTHING_WON) return Message::showMessage("gratz_wp_coupon_loose");
  Message::showMessage(Locale::TEx("gratz_wp_coupon_win", bonus));
  CommonVariables::MainApp().updateUserData();
}

}  // namespace

Value& PopupsProcessor::dataForPopups() {
  return Run::get<PopupsProcessor>()._dataForPopups;
}
bool PopupsProcessor::popupsStarted() {
  return Run::get<PopupsProcessor>()._popupsStarted;
}

void PopupsProcessor::startPopups() {
  const auto& data = dataForPopups();
  ServerNews::showNextNotification(data["userNotifications"]);
  if (data["BonusPost"].isMap()) showCoupon(data["BonusPost"]["bonus"]);
  Run::get<PopupsProcessor>()._popupsStarted = true;
}

void PopupsProcessor::initPopupListeners(const Value& listenersObject, const Listener& listenerFunction) {
  for (const auto& event : listenersObject.entries())
    Framework::addEventListener(event.key, listenerFunction);
}
void PopupsProcessor::removePopupListeners(const Value& listenersObject, const Listener& listenerFunction) {
  for (const auto& event : listenersObject.entries())
    Framework::removeEventListener(event.key, listenerFunction);
}

}  // namespace ravelo
