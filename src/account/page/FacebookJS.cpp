#include "account/page/FacebookJS.h"

#include <exception>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Base64.h"
#include "base/Json.h"
#include "base/JsonUtil.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/setup/Urls.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

constexpr std::string_view NO_ANSWER = "-1";

void report(const Value& data, const Value& answer, std::string_view message = {}) {
  auto fault = Value::map({{"function", "FacebookJS::callBack"}, {"call", data}, {"result", answer}});
  if (!message.empty()) fault.set("message", message);
  FacebookError::handle(FacebookError::ANSWER, fault);
}

}  // namespace

FacebookJS& FacebookJS::getInstance() {
  return Run::get<FacebookJS>();
}

FacebookJS::FacebookJS() {
  ExternalInterfaceManager::addCallback("FBJSCallBack", [this](const Value& arguments) {
    callBack(arguments[0].toText(), arguments[1], arguments[2]);
    return nullptr;
  });
}

void FacebookJS::request(std::string_view fbFunction, const Value& data, Reply reply) {
  std::string id(NO_ANSWER);
  if (reply) {
    id = std::to_string(++_requestId);
    _requests[id] = std::move(reply);
  }
  ExternalInterfaceManager::call("FBRequest", Value::list({fbFunction, data, id}));
}

void FacebookJS::callBack(const std::string& requestId, const Value& data, Value answer) {
  if (const auto text = answer.text(); text.starts_with('{') && text.ends_with('}'))
    answer = JsonUtil::parse(text);
  if (answer.contains("error")) report(data, answer);

  const auto request = _requests.extract(requestId);  // each is answered once
  const auto reply = request ? request.mapped() : _lateReply;
  if (!reply) return;
  try {
    reply(data, answer);
  } catch (const std::exception& error) {
    report(data, answer, error.what());
  } catch (...) {
    report(data, answer, "unknown error");
  }
}

void FacebookError::handle(int subCode, const Value& data) {
  Http::Request(Urls::HTTP_SERVER() + "graphproxy.php",
                Value::map({{"error", true},
                            {"subcode", subCode},
                            {"eid", Framework::user().ExternalID()},
                            {"vendor", CapabilitiesFW::getVendor()},
                            {"p", Base64::encode(Json::write(data))}}));
}

}  // namespace ravelo
