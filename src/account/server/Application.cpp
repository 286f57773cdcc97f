#include "account/server/Application.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "account/server/PopupsProcessor.h"
#include "account/server/ScreenHooks.h"
#include "account/server/ServerNews.h"
#include "account/server/SetupLoader.h"
#include "account/server/WaitingCalls.h"
#include "base/JsonUtil.h"
#include "base/StringUtils.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/FwEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/LocationList.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "engine/transport/Time.h"
#include "match3/log/MovesLog.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// Actions whose answers matter. Whatever a server has packed is one, and changes what it names. An empty text
// is none, nor is the page of a hotel's network.
constexpr std::string_view ACCOUNT_ACTIONS[] = {
    "auth",       "new_game",   "end_game",       "buy_product_by_coins", "decrease_booster",
    "stop_wheel", "info_wheel", "get_share_bonus"};

bool isAnswer(const Value& answer) {
  if (!answer.isText()) return true;
  const auto text = answer.text();
  return text == "true" || text == "false" || text.starts_with('{') || text.starts_with('[');
}

// What players do. It waits on the device until the server has answered.
constexpr std::string_view DEEDS[] = {"new_game", "end_game", "decrease_booster", "changeSoundLevel"};

constexpr int NEXT_POLL = 1000;  // milliseconds

// A setting that must be a positive number; anything else leaves the value as it is.
void readPositive(std::string_view name, int& value) {
  if (const int number = Settings::getSetting(name).leadingInt(); number > 0) value = number;
}

}  // namespace

// Calls.

void Application::callLobby(std::string_view action, Value fields, OnAnswer callback, OnAnswer error,
                            int tries) {
  if (!fields.isMap()) fields = Value::map();
  const bool isDeed = std::ranges::find(DEEDS, action) != std::end(DEEDS);
  const bool goesOn = Settings::OFFLINE_BEHAVIOUR();
  if (isDeed && goesOn) addHttpRequestToQueue(action, fields);
  const bool isThere = HttpChecker::connectionAvailable() && Framework::userRegistered();
  if (goesOn && (isDeed || !isThere)) {
    if (callback) callback(Value::map());
    return;
  }
  // A game that goes on without the server takes a lost question for one that was never asked.
  const auto lost = goesOn ? Value::map() : Value::map({{"success", false}});
  if (!error && callback) error = [callback, lost](const Value&) { callback(lost); };
  fields.set("action", action);
  if (isDeed) {
    WaitingCalls::keepUntilAnswered(fields, callback, error);
    Framework::user().forceFlushUserVO();
  }
  send(fields, Framework::user().AuthKey(), std::move(callback), std::move(error), tries);
}

void Application::send(Value fields, std::string_view key, OnAnswer callback, OnAnswer error, int tries) {
  const auto action = fields["action"].toText();
  HttpOptions options{.mark = fields["mark"].toText(), .tries = tries};
  fields.erase("mark");
  fields.set("authKey", key);
  if (std::ranges::find(ACCOUNT_ACTIONS, action) != std::end(ACCOUNT_ACTIONS)) options.isAnswer = isAnswer;
  // Both change nothing.
  options.probe = Value::map({{"authKey", key}, {"action", action == "auth" ? "info_wheel" : "auth"}});
  Http::SyncRequest(Urls::LOBBY_URL(), fields, std::move(callback), {}, error, error, std::move(options));
}

void Application::askLobby(std::string_view action, const Value& fields, OnAnswer callback,
                           const OnAnswer& error) {
  auto question = Value::map({{"authKey", Framework::user().AuthKey()}, {"action", action}});
  for (const auto& [name, value] : fields.entries())
    question.set(name, value);
  Http::Request(Urls::LOBBY_URL(), question, std::move(callback), {}, error, error);
}

// The account.

void Application::updateUserFW(const Value& account) {
  updateUserFW(account, Framework::user());
  if (Framework::applicationIsReady()) Framework::user().forceFlushUserVO();
}

void Application::updateUserFW(const Value& account, FwUser& user) {
  if (account.isNone()) return;
  FwUser::updateUser(account, user);
  readExtras(account);
  dispatchEventWith(FwEventType::USER_UPDATED, Value::native(user.shared_from_this()));
}

void Application::applyAccount(const Value& answer) {
  if (!answer.has("account")) return;
  updateUserFW(answer["account"]);
  Framework::dispatchEventWith(ApplicationEventType::CHANGE_LIVES_COUNT);
  Framework::dispatchEventWith(ApplicationEventType::UPDATE_BOOSTERS_COUNT);
}

bool Application::accept(const Value& answer) {
  applyAccount(answer);
  if (!Http::isRefusal(answer)) return true;
  if (!answer.has("account")) updateUserData();
  return false;
}

// False if the server has given no answer that helps; the player then knows it.
bool Application::applyAnswer(const Value& answer) {
  if (!answer.isSuccess() || Http::isRefusal(answer)) {
    Message::showError("server_error_message");
    return false;
  }
  Time::updateTimes(answer);
  updateUserFW(answer["account"]);
  return true;
}

void Application::updateUserData() {
  callLobby("auth", {}, alive([this](const Value& answer) {
              if (!applyAnswer(answer)) return;
              Framework::dispatchEventWith(FwEventType::USER_DATA_UPDATED);
              Framework::dispatchEventWith(ApplicationEventType::CHANGE_LIVES_COUNT);
              Framework::dispatchEventWith(ApplicationEventType::UPDATE_BOOSTERS_COUNT);
            }));
}

void Application::glanceAtUserData() {
  callLobby(
      "auth", {}, alive([this](const Value& answer) {
        Time::updateTimes(answer);
        applyAccount(answer);
      }),
      [](const Value&) {}, 1);
}

void Application::doAuthUser() {
  callLobby("auth", {}, alive([this](const Value& answer) { doAuthUserDone(answer); }));
}

void Application::doAuthUserDone(const Value& answer) {
  ScreenHooks::get().startPopups();
  applyAnswer(answer);
}

// Purchases for money.

void Application::requestBuyDone(std::optional<double> priceUSD) {
  auto& user = Framework::user();
  user.IsActivePayer = true;
  user.setPayerStatus("active_payer");
  if (priceUSD) user.setPayerCohort(*priceUSD);
  callLobby("auth", {}, alive([this](const Value& answer) {
              Framework::user().useLocalMoney = false;  // coins that were paid for count at once
              if (!applyAnswer(answer)) return;
              Framework::dispatchEventWith(ApplicationEventType::UPDATE_BOOSTERS_COUNT);
              Framework::dispatchEventWith(FwEventType::USER_DATA_UPDATED);
            }));
}

// What the server keeps for the player.

void Application::saveSoundLevel(std::string_view volumes) {
  const auto level = volumes.empty() ? Value(Framework::user().soundLevel()) : Value(volumes);
  callLobby("changeSoundLevel", Value::map({{"level", level}}));
}

void Application::updateUserDescription() {
  const auto& user = Framework::user();
  const auto& device = CapabilitiesFW::capabilities();
  const auto description = Value::map({
      {"email", user.Email()},
      {"first_name", user.FirstName()},
      {"last_name", user.LastName()},
      {"age_range", user.AgeRange()},
      {"link", user.Link()},
      {"currency", user.CurrencyCode()},
      {"gender", user.Sex()},
      {"city", user.City()},
      {"country", user.Country()},
      {"timezone", Statistic::userTimeZone()},
      {"locale", Settings::LANGUAGE()},
      {"screen_width", device.screenResolutionX},
      {"screen_height", device.screenResolutionY},
  });
  const auto text = StringUtils::B64Encode(JsonUtil::encode(description));
  callLobby("updateUserDescription", Value::map({{"description", text}}));
}

// The start.

void Application::createUser() {
  readPositive("TIME_REGENERATION_LIFE", TIME_REGENERATION_LIFE);
  readPositive("MAX_LIVES_COUNT", MAX_LIVES_COUNT);
  Framework::user().locale = Settings::LANGUAGE();
  if (!Settings::OFFLINE_BEHAVIOUR()) return;
  if (Framework::userRegistered() && !WaitingCalls::has(Framework::user().ExternalID())) return;
  auto& user = Framework::user();
  user.reReadUserVO();
  user.useLocal(true);
  user.LifeTime =
      std::min(user.LifeTime(), Time::serverUnixTime());  // the device's clock may have been ahead
}

void Application::initializeApplication() {
  GameFacade::initialize();
  auto& map = LocationList::getInstance();
  map.initList(CommonVariables::Locations());

  auto& user = Framework::user();
  user.FirstPlay = user.Level() == 1;
  if (map.maxLevel() > 0 && user.Level() > map.maxLevel()) user.setLevel(map.maxLevel());
  user.currentWorld = map.getWorld(user.Level());

  if (Settings::OFFLINE_BEHAVIOUR()) processHttpRequestsQueue();
}

// What an account says beyond the player's record: news that greet the player.
void Application::readExtras(const Value& account) {
  auto& data = PopupsProcessor::dataForPopups();
  if (account.has("BonusPost")) data.set("BonusPost", account["BonusPost"]);
  if (account["userNotifications"].isList())
    data.set("userNotifications", ServerNews::read(account["userNotifications"]));
}

void Application::ResourceProgress(const Event& event) {
  Framework::setLoadingProgress(event.data["progress"].toInt());
}

Value Application::errorAdditionalData() {
  return GameModelConfig::movesLog().log();
}

// Calls that can wait.

// Nobody else has heard of it, so where there is no room, the player has to make some. A game that is killed
// in between has told less than the server will hear, never more.
void Application::addHttpRequestToQueue(std::string_view action, Value fields) {
  const auto tryAgain =
      alive([this, action = std::string(action), fields] { addHttpRequestToQueue(action, fields); });
  fields.set("action", action);
  WaitingCalls::keep(fields, [tryAgain](bool isKept) {
    if (!isKept) Message::showError("DEVICE_IS_FULL", "ERROR", "BUTTON_TRY_AGAIN", tryAgain);
  });
  Framework::user().useLocal(true);
  Framework::user().forceFlushUserVO();
}

void Application::processHttpRequestsQueue() {
  if (!HttpChecker::connectionAvailable()) return processQueueLater();
  const auto goOn = alive([this] { processQueueLater(); });
  if (!Framework::userRegistered()) return SetupLoader::meetServer(goOn);
  if (WaitingCalls::has(Framework::user().ExternalID())) return WaitingCalls::tell(goOn);
  trustTheServer();
  processQueueLater();
}

// It has heard of everything, so what it says of the player counts again.
void Application::trustTheServer() {
  auto& user = Framework::user();
  if (!user.useLocalLevels) return;
  user.useLocal(false);
  glanceAtUserData();
}

void Application::processQueueLater() {
  Run::device().timers().callAfter(NEXT_POLL, alive([this] { processHttpRequestsQueue(); }));
}

}  // namespace ravelo
