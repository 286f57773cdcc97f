#include "account/server/SetupLoader.h"

#include <exception>
#include <string>
#include <string_view>
#include <utility>

#include "account/player/FwUser.h"
#include "account/player/KnownServer.h"
#include "account/player/Login.h"
#include "account/player/Statistic.h"
#include "account/server/SetupCopies.h"
#include "account/server/WaitingCalls.h"
#include "base/JsonUtil.h"
#include "base/StringUtils.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Exception.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

struct SetupLoader::Load {
  std::string_view errorEvent, fatalEvent, failure;

  static const Load SETTINGS, USER_DATA, USER_AUTH_DATA;
};

const SetupLoader::Load SetupLoader::Load::SETTINGS{Settings::EVENT_SETTINGS_LOAD_ERROR,
                                                    Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL,
                                                    "Settings not loaded "};
const SetupLoader::Load SetupLoader::Load::USER_DATA{Settings::EVENT_USER_DATA_LOAD_ERROR,
                                                     Settings::EVENT_USER_DATA_LOAD_ERROR_FATAL,
                                                     "User data not loaded "};
const SetupLoader::Load SetupLoader::Load::USER_AUTH_DATA{Settings::EVENT_USER_AUTH_DATA_LOAD_ERROR,
                                                          Settings::EVENT_USER_AUTH_DATA_LOAD_ERROR_FATAL,
                                                          "User auth data not loaded "};

namespace {

constexpr int TRIES = 5;
constexpr int PAUSE = 1000;  // milliseconds

Value request(std::string_view act) {
  return Value::map({
      {"act", act},
      {"network", Settings::NETWORK()},
      {"vendor", CapabilitiesFW::getVendor()},
      {"v", Versions::getVersion()},
      {"t", Run::device().clock().unixMilliseconds()},
  });
}

// How the game was opened: a link may carry parameters, which the server wants to know.
void addStartParameters(Value fields) {
  for (const auto* name : {"additional_data", "external_data"})
    if (Settings::FLASHVARS().has(name)) fields.set(name, Settings::FLASHVARS()[name]);
  if (!fields.has("additional_data")) return;
  const auto parameters = JsonUtil::decode(StringUtils::B64Decode(fields["additional_data"].toText()));
  if (parameters.isMap()) Settings::ADDITIONAL_DATA() = parameters;
}

// Any link can hold these, so no others become settings.
void takeStartSettings() {
  constexpr std::pair<const char*, const char*> NAMES[] = {
      {"maudau", "MAUDAU"}, {"ads", "ADS"}, {"run_level", "RUN_LEVEL"}};
  for (const auto& [parameter, setting] : NAMES)
    if (const auto& value = Settings::ADDITIONAL_DATA()[parameter]; !value.isMissing())
      Settings::setSetting(setting, value);
}

bool isAuthData(const Value& data) {
  return !data["authKey"].toText().empty() && !data["idExternal"].toText().empty();
}
// An account may lack anything; a server writes an empty one as a list.
bool isUserData(const Value& data) {
  return data["account"].isMap() || data["account"].isList();
}

}  // namespace

// Requests.

// An account shall hold what has waited.
void SetupLoader::loadSettings(bool withUserData, bool withUserAuthData) {
  auto& self = Run::get<SetupLoader>();
  const std::function<void()> load =
      self.alive([=, &self] { self.askForSettings(withUserData, withUserAuthData); });
  if (!withUserData || withUserAuthData || !Framework::userRegistered() || WaitingCalls::isEmpty())
    return load();
  if (!Urls::HTTP_SERVER().empty()) return WaitingCalls::tell(load);
  // On a web page nobody has asked for the addresses yet.
  self._whenSettingsLoaded = [load] { WaitingCalls::tell(load); };
  self.askForSettings(false, false);
}
void SetupLoader::loadUserData(bool sendFullUserData, bool isSilent) {
  auto& self = Run::get<SetupLoader>();
  self._loadingErrorsCount = 0;
  self.askForUserData(sendFullUserData, isSilent);
}
void SetupLoader::loadUserAuthData() {
  auto& self = Run::get<SetupLoader>();
  self._loadingErrorsCount = 0;
  self.askForUserAuthData();
}

Value SetupLoader::settingsRequest(bool withUserData, bool withUserAuthData) {
  auto fields = request("getGameData");
  fields.set("gdv", Settings::getSetting("VERSION_GAME_DATA_CLIENT"));
  fields.set("tv", Settings::getSetting("VERSION_TOKENS_CLIENT"));
  fields.set("lang", Settings::LANGUAGE());
  fields.set("timezone", Statistic::userTimeZone());
  const auto& player = Settings::USER_AUTH_DATA();
  if (withUserData || withUserAuthData) fields.set("eid", player["idExternal"]);
  if (withUserAuthData) fields.set("loadUserAuthData", true);
  if (!withUserData) return fields;
  fields.set("ak", player["authKey"]);
  addStartParameters(fields);
  takeStartSettings();
  return fields;
}

void SetupLoader::askForSettings(bool withUserData, bool withUserAuthData) {
  HttpChecker::whenKnown(alive([=, this] {
    if (HttpChecker::connectionAvailable())
      askServerForSettings(withUserData, withUserAuthData);
    else
      NextFrameEvent(alive([=, this] { useCopies(withUserData, withUserAuthData); }));
  }));
}

void SetupLoader::askServerForSettings(bool withUserData, bool withUserAuthData) {
  const auto name = Settings::USER_AUTH_DATA()["idExternal"].toText();
  // A server that doesn't know the player by that name may know the device.
  const bool hasOtherName = withUserAuthData && name != Login::nameOfDevice();
  const auto isAnswer = [=](const Value& answer) {
    if (hasOtherName && Http::isRefusal(answer)) return true;
    return answer.isMap() && (!withUserData || isUserData(answer["userData"])) &&
           (!withUserAuthData || isAuthData(answer["userAuthData"]));
  };
  const auto askAs = [=, this](const std::string& otherName) {
    Settings::USER_AUTH_DATA().set("idExternal", otherName);
    askForSettings(withUserData, withUserAuthData);
  };
  const auto onAnswer = [=, this](const Value& answer) {
    if (hasOtherName && Http::isRefusal(answer)) return askAs(Login::nameOfDevice());
    // Another server than the one that was expected may know him by another name.
    const bool isAnother = KnownServer::isAnother(answer["gameConfig"]);
    KnownServer::meet(answer["gameConfig"]);
    if (isAnother && withUserAuthData && Login::name() != name) return askAs(Login::name());
    takeSettings(answer);
  };
  const std::function<void()> useCopies = [=, this] { this->useCopies(withUserData, withUserAuthData); };
  ask(Load::SETTINGS, Urls::SETUP_URL(), settingsRequest(withUserData, withUserAuthData), isAnswer, onAnswer,
      Settings::OFFLINE_BEHAVIOUR() ? useCopies : nullptr);
}

void SetupLoader::useCopies(bool withUserData, bool withUserAuthData) {
  Framework::userRegistered() = false;
  onSettingsLoaded(SetupCopies::answer(withUserData, withUserAuthData));
}

void SetupLoader::takeSettings(const Value& answer) {
  SetupCopies::keep(answer);
  if (answer.contains("userAuthData")) Framework::userRegistered() = true;
  onSettingsLoaded(answer);
}

// In the middle of the game nobody else can take over.
void SetupLoader::meetServer(std::function<void()> whenDone) {
  auto& self = Run::get<SetupLoader>();
  const auto onAnswer = self.alive([&self, whenDone](const Value& answer) {
    const Value &config = answer["gameConfig"], &player = answer["userAuthData"];
    if (!isAuthData(player) || KnownServer::isAnother(config)) return whenDone();
    KnownServer::meet(config);
    SetupCopies::keep(answer);
    self.onSettingsLoaded(Value::map({{"gameConfig", config}}));
    Login::confirm(player);
    Framework::userRegistered() = true;
    WaitingCalls::tell(self.alive([whenDone] {
      loadUserData(true, true);
      whenDone();
    }));
  });
  const auto onError = [whenDone](const Value&) { whenDone(); };
  HttpOptions options{.useSuffix = false, .tries = 1};
  Http::SyncRequest(Urls::SETUP_URL(), settingsRequest(false, true), onAnswer, {}, onError, onError, options);
}

void SetupLoader::askForKey(std::string_view player, std::function<void(const Value& login)> whenKnown) {
  auto fields = request("loadUserAuthData");
  fields.set("eid", player);
  const auto onAnswer = [whenKnown](const Value& answer) {
    whenKnown(isAuthData(answer) ? answer : Value());
  };
  const auto onError = [whenKnown](const Value&) { whenKnown({}); };
  HttpOptions options{.useSuffix = false, .tries = 1};
  Http::SyncRequest(Urls::SETUP_URL(), fields, onAnswer, {}, onError, onError, options);
}

void SetupLoader::askForUserData(bool sendFullUserData, bool isSilent) {
  auto fields = request("getUserData");
  fields.set("lang", Settings::LANGUAGE());
  fields.set("ak", Settings::USER_AUTH_DATA()["authKey"]);
  fields.set("eid", Settings::USER_AUTH_DATA()["idExternal"]);
  if (sendFullUserData) {
    auto state = Framework::user().getState();
    if (Settings::isRavelo()) state.set("UserLevels", Value::map());
    fields.set("full_user_data", StringUtils::B64Encode(JsonUtil::encode(state), true));
  }
  addStartParameters(fields);
  ask(Load::USER_DATA, Urls::SETUP_URL() + "?t=" + fields["t"].toText(), fields, isUserData,
      [=, this](const Value& answer) {
        isSilent ? Debug::log("onUserDataLoaded") : onUserDataLoaded(answer);
      });
}

void SetupLoader::askForUserAuthData() {
  if (!HttpChecker::connectionAvailable()) {
    NextFrameEvent(alive([this] { onUserAuthDataLoaded(SetupCopies::answer(false, true)["userAuthData"]); }));
    return;
  }
  auto fields = request("loadUserAuthData");
  fields.set("eid", Settings::USER_AUTH_DATA()["idExternal"]);
  ask(Load::USER_AUTH_DATA, Urls::SETUP_URL(), fields, isAuthData,
      [this](const Value& answer) { onUserAuthDataLoaded(answer); });
}

void SetupLoader::ask(const Load& load, const std::string& url, const Value& fields,
                      std::function<bool(const Value&)> isAnswer, Answer onAnswer,
                      std::function<void()> goOn) {
  const auto askAgain = [=, this, &load] { ask(load, url, fields, isAnswer, onAnswer, goOn); };
  HttpOptions options;
  options.useSuffix = false;
  options.isAnswer = std::move(isAnswer);
  const auto onError =
      alive([=, this, &load](const Value& report) { goOn ? goOn() : onFailed(load, report, askAgain); });
  Http::SyncRequest(url, fields, alive([this, &load, onAnswer = std::move(onAnswer)](const Value& answer) {
                      _loadingErrorsCount = 0;
                      take(load, answer, onAnswer);
                    }),
                    {}, onError, onError, std::move(options));
}

// Whatever goes wrong with it, the player can try again.
void SetupLoader::take(const Load& load, const Value& answer, const Answer& onAnswer) {
  try {
    onAnswer(answer);
  } catch (...) {
    Framework::uncaughtErrorHandler(std::current_exception());
    Framework::dispatchEventWith(load.fatalEvent);
  }
}

void SetupLoader::onFailed(const Load& load, const Value& report, std::function<void()> askAgain) {
  Debug::error(report);
  Framework::dispatchEventWith(load.errorEvent);
  if (++_loadingErrorsCount < TRIES) {
    Run::device().timers().callAfter(PAUSE, alive(std::move(askAgain)));
    return;
  }
  Framework::dispatchEventWith(load.fatalEvent);
  Debug::error(std::string(load.failure) + std::to_string(_loadingErrorsCount) + " times.");
}

// Answers.

void SetupLoader::onSettingsLoaded(const Value& answer) {
  Debug::log("onSettingsLoaded");
  Settings::addConfiguration(answer["gameConfig"]);
  Urls::setUrls();
  Exception::onServerKnown();

  for (const auto& [name, table] : answer["gameData"].entries())
    if (!table.isNone()) Settings::GAME_DATA().set(name, table);
  if (answer["gameTokens"].isMap()) Settings::GAME_TOKENS() = answer["gameTokens"];
  if (answer["viralTokens"].isMap()) GameData::viralTokens() = answer["viralTokens"];
  Framework::dispatchEventWith(Settings::EVENT_SETTINGS_LOADED);

  if (answer.contains("userData")) onUserDataLoaded(answer["userData"]);
  if (answer.contains("userAuthData")) onUserAuthDataLoaded(answer["userAuthData"]);
  Debug::log(Versions::getVersion());
  if (const auto next = std::exchange(_whenSettingsLoaded, nullptr)) next();
}

void SetupLoader::onUserDataLoaded(const Value& userData) {
  Debug::log("onUserDataLoaded");
  Settings::USER_DATA() = userData;
  Framework::dispatchEventWith(Settings::EVENT_USER_DATA_LOADED);
}

// Before anybody is asked who plays, the server hears what has waited.
void SetupLoader::onUserAuthDataLoaded(const Value& authData) {
  if (!authData.isNone()) Login::confirm(authData);
  const std::function<void()> goOn =
      alive([authData] { Framework::dispatchEventWith(Settings::EVENT_USER_AUTH_DATA_LOADED, authData); });
  if (Framework::userRegistered())
    WaitingCalls::tell(goOn);
  else
    goOn();
}

}  // namespace ravelo
