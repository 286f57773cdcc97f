#include "screens/support/SupportDialogs.h"

#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "base/StringUtils.h"
#include "base/WithoutKeys.h"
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
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

constexpr std::string_view SENDING = "SUPPORT_SEND";
constexpr int TRIES = 3;  // then the player may keep his letter for later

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
                  {"userData", Framework::user().stateText()}});
  const bool isMobile = Settings::MOBILE();
  if (isMobile) report.set("gid", Settings::FLASHVARS()["fv_gid"]);
  report.set("deviceInfoString", isMobile ? Value(CapabilitiesFW::deviceInfoString())
                                          : ExternalInterfaceManager::call("getDeviceInfoString"));
  return report;
}

void MenuSupportSB::initialize() {
  if (_letter->state == SupportLetter::State::SENT) return hide();
  _message = getDialogElement<TextInput>("text_area_message");
  _email = getDialogElement<TextInput>("text_input_email");
  _send = &onClick("btn_send", &MenuSupportSB::send);
  setText("txt_user_id", "UID: " + withoutKeys(Framework::user().ExternalIDClean()));
  _message->setText(_letter->message);
  _email->setText(_letter->email);
  for (const auto& field : {_message, _email})
    field->addEventListener(TextInput::CHANGED, listener(&MenuSupportSB::onWritten));
  update();
}

void MenuSupportSB::onWritten() {
  _letter->message = _message->text();
  _letter->email = _email->text();
  update();
}

void MenuSupportSB::update() {
  const bool isSending = _letter->state == SupportLetter::State::SENDING;
  _message->setEditable(!isSending);
  _email->setEditable(!isSending);
  _send->setEnabled(!isSending && !_letter->message.empty());
}

// The answer may find the dialog closed, or made anew after a message. However it is, the player hears how it
// went.
void MenuSupportSB::send() {
  if (_letter->message.empty()) return;
  const std::string content = Json::write(report(_letter->message, _letter->email));
  _letter->state = SupportLetter::State::SENDING;
  update();
  GamePreloader::preloaderShowForAction(SENDING);
  const auto end = [letter = _letter](SupportLetter::State state) {
    GamePreloader::preloaderHideForAction(SENDING);
    letter->state = state;
    const auto dialog = std::dynamic_pointer_cast<MenuSupportSB>(PopupManager::current());
    if (!dialog || dialog->_letter != letter) return;
    state == SupportLetter::State::SENT ? dialog->hide() : dialog->update();
  };
  const auto fail = [end](const Value&) {
    end(SupportLetter::State::WRITTEN);
    Message::showError("request_error_description");
  };
  const auto complete = [end, fail](const Value& answer) {
    if (!isTaken(answer)) return fail(answer);
    end(SupportLetter::State::SENT);
    Message::showMessage("support_info_description", "support_info_title");
  };
  Http::SyncRequest(Urls::TECH_SUPPORT_URL(), Value::map({{"p", StringUtils::B64Encode(content, true)}}),
                    complete, {}, fail, fail, {.tries = TRIES});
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
