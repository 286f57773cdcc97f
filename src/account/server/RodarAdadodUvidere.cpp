#include "account/server/RodarAdadodUvidere.h"

#include <memory>
#include <string>
#include <utility>

#include "account/levels/LocationList.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "account/player/UserBoosters.h"
#include "account/server/Application.h"
#include "account/server/LevelReport.h"
#include "account/server/ScreenHooks.h"
#include "account/shop/DepositsList.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/LocalNotification.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

namespace {

constexpr std::string_view EXTRA_MOVES = "extra_moves_";
constexpr std::string_view PREFAIL_BOOSTER = "pfb_";

void parseResponse(const Value& answer) {
  if (!answer.has("account")) return;
  CommonVariables::MainApp().updateUserFW(answer["account"]);
  Framework::dispatchEventWith(ApplicationEventType::CHANGE_LIVES_COUNT);
  Framework::dispatchEventWith(ApplicationEventType::UPDATE_BOOSTERS_COUNT);
}

// False if the server has refused. Its account then puts right what the game has taken for granted; where no
// answer could be had, the account is asked for.
bool accept(const Value& answer) {
  parseResponse(answer);
  if (!Http::isRefusal(answer)) return true;
  if (!answer.has("account")) CommonVariables::MainApp().updateUserData();
  return false;
}

auto acceptOrTell(std::string_view refusal, std::function<void()> whenRefused = {}) {
  return [refusal, whenRefused = std::move(whenRefused)](const Value& answer) {
    if (!accept(answer)) Message::showError(refusal, "oops", "OK", whenRefused);
  };
}

// A life is taken at once; the server does the same when it hears of the level.
void takeLife() {
  auto& user = Framework::user();
  const auto& application = CommonVariables::MainApp();
  const auto pass = user.items().getItemBySubCode("unlimited_lives");
  if (!Settings::MOBILE() || user.Life() <= 0 || (pass && !pass->expired)) return;

  // Full lives don't count time, so the next one begins to grow only now.
  if (user.Life() >= application.MAX_LIVES_COUNT) user.LifeTime = static_cast<int>(Time::serverUnixTime());
  user.Life = user.Life() - 1;
  LocalNotification::cancelLocalNotification(LocalNotification::NOTIFICATION_RETURN_LIVES_RECHARGED_ID);
  if (user.Life() == 0)
    LocalNotification::scheduleNotification(LocalNotification::NOTIFICATION_RETURN_LIVES_RECHARGED_ID,
                                            application.TIME_REGENERATION_LIFE * application.MAX_LIVES_COUNT,
                                            "NOTIFICATION_RETURN_LIVES_RECHARGED_");
}

// The player's furthest level was won: the next one opens.
void openNextLevel(int level) {
  const auto& map = LocationList::getInstance();
  if (!map.validatePlayLevel(level + 1)) return;
  auto& user = Framework::user();
  user.setLevel(level + 1);
  user.lastLevelwasWon = true;
  user.anotherWorld = map.isLevelsInDifferentWorlds(level, level + 1);
}

// Buys a product for coins. With too few of them the coin shop opens; a refusal is told. `whenDone` comes
// once, whatever happens.
void buy(const std::shared_ptr<Product>& product, std::function<void(bool hasBought)> whenDone) {
  if (!product) return whenDone(false);
  if (Framework::user().Money() < product->priceCoins) {
    ScreenHooks::get().showCoinShop();
    return whenDone(false);
  }
  const auto onAnswer = [product, whenDone](const Value& answer) {
    if (!accept(answer) || !answer.has("success"))
      return Message::showError("purchase_failed_try_again", "purchase_failed_title", "OK",
                                [whenDone] { whenDone(false); });
    ScreenHooks::get().sendSpentCredits(*product);
    whenDone(true);
  };
  CommonVariables::MainApp().callLobby("buy_product_by_coins", Value::map({{"product_code", product->code}}),
                                       onAnswer);
}

void tellNewCount(std::string_view type, int count) {
  Framework::dispatchEventWith(ApplicationEventType::CHANGE_BOOSTER_COUNT,
                               Value::map({{"type", type}, {"count", count}}));
}

// Moves of a pack go to the level on the screen. Its panel counts them up and then calls back.
void addMoves(int count, std::function<void()> callback) {
  auto* mode = GameModelConfig::gameMode();
  if (!mode || count <= 0) return callback();
  const bool hasPanel = GameModelConfig::events().hasEventListener(Match3EventType::UPDATE_MOVES);
  mode->addMoves(count, hasPanel ? callback : nullptr);
  if (!hasPanel) callback();
}

}  // namespace

RodarAdadodUvidere& RodarAdadodUvidere::instance() {
  return Run::get<RodarAdadodUvidere>();
}

// Levels.

void RodarAdadodUvidere::newGame(int level, std::function<void()> whenRefused) {
  if (GameModelConfig::isTestLevel()) return;
  Userlevels::startLevel(level);
  takeLife();
  CommonVariables::MainApp().callLobby("new_game", Value::map({{"level", level}, {"isLevelRequest", true}}),
                                       acceptOrTell("level_not_started", std::move(whenRefused)));
  ScreenHooks::get().sendStartLevel(Userlevels::getLevelById(level));
}

void RodarAdadodUvidere::endGame(int level, int score, int star, int success, bool surrender) {
  if (GameModelConfig::isTestLevel() || !GameModelConfig::isLoaded()) return;
  const auto& mode = *GameModelConfig::gameMode();
  const auto& board = *GameModelConfig::gdata();
  const int so_close = mode.isSoClose();
  const int used_boosters = board.getUsedBoostersCount(), buyed_moves = board.getBuyedMovesCount();
  if (success)
    Userlevels::winLevel(level, score, star, so_close, used_boosters, buyed_moves);
  else
    Userlevels::loseLevel(level, so_close, used_boosters, buyed_moves);

  auto& user = Framework::user();
  const auto& hooks = ScreenHooks::get();
  const auto record = Userlevels::getLevelById(level);
  user.total_moves = user.total_moves() + static_cast<unsigned>(mode.steps());
  user.isAnotherLvl = level != user.Level();
  if (!user.isAnotherLvl() && success) {
    openNextLevel(level);
    hooks.sendAchievedLevel(record);
  }
  if (success)
    hooks.sendWinLevel(record);
  else
    hooks.sendLoseLevel(record, surrender);

  CommonVariables::MainApp().callLobby(
      "end_game",
      Value::map({{"level", level},
                  {"score", score},
                  {"star", star},
                  {"success", success},
                  {"so_close", so_close},
                  {"used_boosters", used_boosters},
                  {"buyed_moves", buyed_moves},
                  {"used_moves", mode.steps()},
                  {"roundStatData", LevelReport::pack(level, score, star, success, surrender)}}),
      acceptOrTell("level_not_counted"));
}

// For coins.

void RodarAdadodUvidere::buyBooster(std::string_view code) {
  const auto product = DepositsList::getProductByCode(code);
  buy(product, [product](bool hasBought) {
    if (!hasBought) return;
    ScreenHooks::get().showSuccessfulBuy(product);
    for (const auto& [name, item] : product->notRandom())
      tellNewCount(item.type, item.total);
  });
}

void RodarAdadodUvidere::buyLife() {
  buy(DepositsList::getProductByCode("life"), [](bool hasBought) {
    if (!hasBought) return;
    Framework::dispatchEventWith(ApplicationEventType::CHANGE_LIVES_COUNT);
    LocalNotification::cancelLocalNotification(LocalNotification::NOTIFICATION_RETURN_LIVES_RECHARGED_ID);
  });
}

void RodarAdadodUvidere::buyPackItem(std::string_view type, std::string_view, OnPackBought callback) {
  const auto product = DepositsList::getProductByCode(type);
  buy(product, [product, callback = std::move(callback)](bool hasBought) {
    if (!hasBought) return callback(false);
    int moves = 0;
    for (const auto& [name, item] : product->notRandom())
      if (item.type.starts_with(EXTRA_MOVES))
        moves += item.total * Text::leadingInt(std::string_view(item.type).substr(EXTRA_MOVES.size()));
      else if (item.type.find(PREFAIL_BOOSTER) == std::string::npos)
        tellNewCount(item.type, item.total);
    addMoves(moves, [callback] { callback(true); });
  });
}

// What the player owns and may win.

void RodarAdadodUvidere::decreaseBoosterCount(std::string_view code) {
  const auto booster = UserBoosters::getUserBoosterByName(code);
  if (!booster) return;
  CommonVariables::MainApp().callLobby("decrease_booster", Value::map({{"booster_id", code}}), parseResponse);
  ScreenHooks::get().sendUseBooster(*booster);
}

void RodarAdadodUvidere::stopWheel() {
  CommonVariables::MainApp().callLobby(
      "stop_wheel", Value::map({{"timezone", Statistic::userTimeZone()}}), [](const Value& answer) {
        ScreenHooks::get().setWheelInfo(answer, [answer] { parseResponse(answer); });
      });
}

void RodarAdadodUvidere::infoWheel() {
  CommonVariables::MainApp().callLobby(
      "info_wheel", {}, [](const Value& answer) { ScreenHooks::get().setWheelInfo(answer, [] {}); });
}

void RodarAdadodUvidere::getShareBonus() {
  CommonVariables::MainApp().callLobby(
      "get_share_bonus", Value::map({{"reward_name", Settings::getSetting("SHARE_BONUS_REWARD_NAME")}}),
      parseResponse);
}

}  // namespace ravelo
