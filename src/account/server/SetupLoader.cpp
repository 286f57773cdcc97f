#include "account/server/SetupLoader.h"

#include <algorithm>
#include <exception>
#include <string>
#include <string_view>
#include <utility>

#include "account/player/FwUser.h"
#include "account/player/Login.h"
#include "account/player/PlayerName.h"
#include "account/player/Statistic.h"
#include "account/server/SetupCopies.h"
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
#include "engine/storage/DeviceSettingsManager.h"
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

void SetupLoader::loadSettings(bool withUserData, bool withUserAuthData) {
  Run::get<SetupLoader>().askForSettings(withUserData, withUserAuthData);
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

void SetupLoader::askForSettings(bool withUserData, bool withUserAuthData) {
  if (!HttpChecker::connectionAvailable()) {
    NextFrameEvent(alive([=, this] { onSettingsLoaded(SetupCopies::answer(withUserAuthData)); }));
    return;
  }
  auto fields = request("getGameData");
  fields.set("gdv", Settings::getSetting("VERSION_GAME_DATA_CLIENT"));
  fields.set("tv", Settings::getSetting("VERSION_TOKENS_CLIENT"));
  fields.set("lang", Settings::LANGUAGE());
  fields.set("timezone", Statistic::userTimeZone());
  const auto& player = Settings::USER_AUTH_DATA();
  if (withUserData || withUserAuthData) fields.set("eid", player["idExternal"]);
  if (withUserAuthData) fields.set("loadUserAuthData", true);
  if (withUserData) {
    fields.set("ak", player["authKey"]);
    addStartParameters(fields);
    takeStartSettings();
  }

  // A server that doesn't know the player by that name may know the device.
  const bool hasOtherName = withUserAuthData && player["idExternal"].toText() != PlayerName::ofDevice();
  const auto isAnswer = [=](const Value& answer) {
    if (hasOtherName && Http::isRefusal(answer)) return true;
    return answer.isMap() && (!withUserData || isUserData(answer["userData"])) &&
           (!withUserAuthData || isAuthData(answer["userAuthData"]));
  };
  ask(
      Load::SETTINGS, Urls::SETUP_URL(), fields, isAnswer,
      [=, this](const Value& answer) {
        if (!hasOtherName || !Http::isRefusal(answer)) {
          if (!Settings::OFFLINE_BEHAVIOUR()) return onSettingsLoaded(answer);
          SetupCopies::keep(answer);
          onSettingsLoaded(answer);
          return Urls::renewUrls();  // the game may have begun with older ones
        }
        Settings::USER_AUTH_DATA().set("idExternal", PlayerName::ofDevice());
        askForSettings(withUserData, withUserAuthData);
      },
      [=, this] { askForSettings(withUserData, withUserAuthData); });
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
  ask(
      Load::USER_DATA, Urls::SETUP_URL() + "?t=" + fields["t"].toText(), fields, isUserData,
      [=, this](const Value& answer) {
        if (Settings::OFFLINE_BEHAVIOUR()) registerUser(answer["account"]);
        if (!isSilent) onUserDataLoaded(answer);
      },
      [=, this] { askForUserData(sendFullUserData, isSilent); });
}

void SetupLoader::askForUserAuthData() {
  if (!HttpChecker::connectionAvailable()) {
    NextFrameEvent(alive([this] { onUserAuthDataLoaded(SetupCopies::answer(true)["userAuthData"]); }));
    return;
  }
  auto fields = request("loadUserAuthData");
  fields.set("eid", Settings::USER_AUTH_DATA()["idExternal"]);
  ask(
      Load::USER_AUTH_DATA, Urls::SETUP_URL(), fields, isAuthData,
      [this](const Value& answer) { onUserAuthDataLoaded(answer); }, [this] { askForUserAuthData(); });
}

void SetupLoader::ask(const Load& load, const std::string& url, const Value& fields,
                      std::function<bool(const Value&)> isAnswer, Answer onAnswer,
                      std::function<void()> askAgain) {
  HttpOptions options;
  options.useSuffix = false;
  options.isAnswer = std::move(isAnswer);
  if (Settings::OFFLINE_BEHAVIOUR()) options.tries = 1;  // the game goes on without
  const auto onError = alive([this, &load, askAgain = std::move(askAgain)](const Value& report) {
    onFailed(load, report, askAgain);
  });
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
  Exception::onServerKnown();

  for (const auto& [name, table] : answer["gameData"].entries())
    if (!table.isNone()) Settings::GAME_DATA().set(name, table);
  if (answer["gameTokens"].isMap()) Settings::GAME_TOKENS() = answer["gameTokens"];
  if (answer["viralTokens"].isMap()) GameData::viralTokens() = answer["viralTokens"];
  Framework::dispatchEventWith(Settings::EVENT_SETTINGS_LOADED);

  if (answer.contains("userData")) onUserDataLoaded(answer["userData"]);
  if (answer.contains("userAuthData")) onUserAuthDataLoaded(answer["userAuthData"]);
  Debug::log(Versions::getVersion());
}

void SetupLoader::onUserDataLoaded(const Value& userData) {
  Debug::log("onUserDataLoaded");
  Settings::USER_DATA() = userData;
  Framework::dispatchEventWith(Settings::EVENT_USER_DATA_LOADED);
}

// The server has heard how far the player has come without it. Whom it did not know yet gets a key.
void SetupLoader::registerUser(const Value& account) {
  Framework::userRegistered() = true;
  DeviceSettingsManager::setSetting("user_registered", "true");
  auto& user = Framework::user();
  if (account.has("Money")) user.Money = account["Money"].toNumber();
  user.setLevel(std::max(user.Level(), account["Level"].toInt()));  // it may still wait for reports of levels
  if (!account.has("AuthKey")) return;
  auto player = Settings::USER_AUTH_DATA().clone();
  player.set("authKey", account["AuthKey"]);
  player.set("idExternal", account["ExternalID"]);
  Login::confirm(player);
  DeviceSettingsManager::saveUserAuthData(Settings::USER_AUTH_DATA());
}

void SetupLoader::onUserAuthDataLoaded(const Value& authData) {
  if (!authData.isNone()) Login::confirm(authData);
  Framework::dispatchEventWith(Settings::EVENT_USER_AUTH_DATA_LOADED, authData);
}

}  // namespace ravelo
