#include "account/shop/Shop.h"

#include <string>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

namespace {

constexpr std::string_view EXTRA_MOVES = "extra_moves_";  // and their number
constexpr std::string_view PREFAIL_BOOSTER = "pfb_";      // a special drop on the board, not an item

int movesIn(const Product& product) {
  int moves = 0;
  for (const auto& [name, item] : product.notRandom())
    if (item.type.starts_with(EXTRA_MOVES))
      moves += item.total * Text::leadingInt(std::string_view(item.type).substr(EXTRA_MOVES.size()));
  return moves;
}

// Tells the screens what has come, but for the moves.
void tellContents(const Product& product) {
  for (const auto& [name, item] : product.notRandom())
    if (!item.type.starts_with(EXTRA_MOVES) && item.type.find(PREFAIL_BOOSTER) == std::string::npos)
      Framework::dispatchEventWith(ApplicationEventType::CHANGE_BOOSTER_COUNT,
                                   Value::map({{"type", item.type}, {"count", item.total}}));
}

// The level's panel counts them up and then calls back.
void addMoves(int count, const std::function<void()>& callback) {
  auto* mode = GameModelConfig::gameMode();  // the level may have ended meanwhile
  if (!mode || count <= 0) return callback();
  const bool hasPanel = GameModelConfig::events().hasEventListener(Match3EventType::UPDATE_MOVES);
  mode->addMoves(count, hasPanel ? callback : nullptr);
  if (!hasPanel) callback();
}

}  // namespace

Shop& Shop::instance() {
  return Run::get<Shop>();
}

void Shop::buy(std::string_view code, WhenDone whenDone) {
  buy(DepositsList::getProductByCode(code), std::move(whenDone));
}

void Shop::buy(const std::shared_ptr<Product>& product, WhenDone whenDone) {
  if (!product) return whenDone(Purchase::REFUSED);
  if (Framework::user().Money() < product->priceCoins) return whenDone(Purchase::TOO_FEW_COINS);
  ++_waiting;
  CommonVariables::MainApp().callLobby(
      "buy_product_by_coins", Value::map({{"product_code", product->code}}),
      [this, product, whenDone](const Value& answer) { onAnswer(product, answer, whenDone); },
      [this, product, whenDone](const Value&) { findOut(product, false, whenDone); });
}

void Shop::onAnswer(const Item& product, const Value& answer, const WhenDone& whenDone) {
  const bool isAccepted = CommonVariables::MainApp().accept(answer);
  const bool isSold = isAccepted && answer.has("success");
  if (!isAccepted || answer.has("account")) return finish(product, isSold, whenDone);
  findOut(product, isSold, whenDone);
}

// The server has not said what the player has now, and maybe not even whether it has sold this. Then the
// coins tell.
void Shop::findOut(const Item& product, bool isSold, const WhenDone& whenDone) {
  CommonVariables::MainApp().callLobby("auth", {}, [=, this](const Value& answer) {
    const auto before = Framework::user().Money();
    CommonVariables::MainApp().applyAccount(answer);
    finish(product, isSold || Framework::user().Money() + product->priceCoins <= before, whenDone);
  });
}

void Shop::finish(const Item& product, bool isBought, const WhenDone& whenDone) {
  --_waiting;
  if (!isBought) {
    const bool isPoor = Framework::user().Money() < product->priceCoins;
    return whenDone(isPoor ? Purchase::TOO_FEW_COINS : Purchase::REFUSED);
  }
  AnalyticsManager::sendSpentCredits(*product);
  tellContents(*product);
  addMoves(movesIn(*product), [whenDone] { whenDone(Purchase::BOUGHT); });
}

void Shop::giveMoves(const Product& pack, const std::function<void()>& whenDone) {
  addMoves(movesIn(pack), whenDone);
}

}  // namespace ravelo
