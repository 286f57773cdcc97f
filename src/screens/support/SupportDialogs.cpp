#include "screens/support/SupportDialogs.h"

#include <string>

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "base/StringUtils.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "engine/transport/Http.h"
#include "platform/controls/TextInput.h"
#include "ui/dialogs/GamePreloader.h"

namespace ravelo {

namespace {

constexpr std::string_view SENDING = "SUPPORT_SEND";

bool isTaken(const Value& answer) {
  const bool isEmpty = answer.isText() && answer.text().empty();
  return !isEmpty && !answer.contains("error") && !Http::isRefusal(answer);
}

}  // namespace

Value MenuSupportSB::report(std::string_view message, std::string_view email) {
  auto& user = Framework::user();
  const std::string vendor = CapabilitiesFW::getVendor(), product = Settings::getSetting("PNAME").toText();
  Value report =
      Value::map({{"pname", product},
                  {"server_path", Urls::HTTP_SERVER()},
                  {"ak", user.AuthKey()},
                  {"eid", user.ExternalID()},
                  {"network", Settings::NETWORK()},
                  {"lang", Settings::LANGUAGE()},
                  {"vendor", vendor},
                  {"subject", product + "_" + Settings::MODE() + "_" + vendor + "_" + Settings::NETWORK()},
                  {"message", message},
                  {"email", email},
                  {"debug", Debug::getAllLog("\n")},
                  {"capabilities", CapabilitiesFW::capabilitiesString()},
                  {"v", Versions::getVersion()},
                  {"data", Json::write(Application::errorAdditionalData())},
                  {"payerStatus", user.PayerStatus()},
                  {"userLevel", user.Level()},
                  {"userData", Framework::userStateText()}});
  const bool isMobile = Settings::MOBILE();
  if (isMobile) report.set("gid", Settings::FLASHVARS()["fv_gid"]);
  report.set("deviceInfoString", isMobile ? Value(CapabilitiesFW::deviceInfoString())
                                          : ExternalInterfaceManager::call("getDeviceInfoString"));
  return report;
}

void MenuSupportSB::initialize() {
  _message = getDialogElement<TextInput>("text_area_message");
  _email = getDialogElement<TextInput>("text_input_email");
  _send = &onClick("btn_send", &MenuSupportSB::send);
  setText("txt_user_id", "UID: " + Framework::user().ExternalIDClean());
  _message->addEventListener(TextInput::CHANGED, listener(&MenuSupportSB::onMessageChanged));
  onMessageChanged();
}

void MenuSupportSB::onMessageChanged() {
  _send->setEnabled(!_message->text().empty());
}

void MenuSupportSB::lock(bool isSending) {
  _message->setEditable(!isSending);
  _email->setEditable(!isSending);
  _send->setEnabled(!isSending);
}

// The player may close the dialog before the answer is there, and still hears how it went.
void MenuSupportSB::send() {
  if (_message->text().empty()) return;
  const std::string letter = Json::write(report(_message->text(), _email->text()));
  lock(true);
  GamePreloader::preloaderShowForAction(SENDING);
  const std::function<void()> unlock = alive([this] { lock(false); }), close = alive([this] { hide(); });
  const auto fail = [unlock](const Value&) {
    GamePreloader::preloaderHideForAction(SENDING);
    unlock();
    Message::showError("request_error_description");
  };
  const auto complete = [fail, close](const Value& answer) {
    if (!isTaken(answer)) return fail(answer);
    GamePreloader::preloaderHideForAction(SENDING);
    close();
    Message::showMessage("support_info_description", "support_info_title");
  };
  Http::SyncRequest(Urls::TECH_SUPPORT_URL(), Value::map({{"p", StringUtils::B64Encode(letter, true)}}),
                    complete, {}, fail, fail);
}

void MenuGDPRSB::initialize() {
  const auto openPage = [](const char* page) {
    return [page] { Http::navigateToUrl(Settings::getSetting("LANDING_PAGE").toText() + page, "_blank"); };
  };
  onClick("btn_ok", &MenuGDPRSB::hide);
  onClick("btn_terms_of_service", openPage("pdf/Terms_of_Service.pdf"));
  onClick("btn_privacy_policy", openPage("pdf/Privacy_Policy.pdf"));
}

}  // namespace ravelo
