/*
 * Leads the player from the last move either back into the level or to its loss. offer() chooses a
 * pack and opens the dialog, which answers through buy() or giveUp(). A purchase that succeeds
 * ends in goOn(), and one that fails shows an error and then the same offer again. _times counts
 * the offers of this level and sets the size of the pack, while _offer holds the pack until the
 * next offer().
 */
#include "screens/game/OutOfMoves.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "account/analytics/AnalyticsManager.h"
#include "account/billing/DepositsList.h"
#include "account/boosters/UserBoosters.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "account/shop/ItemsPackData.h"
#include "account/shop/Shop.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/EndGameManager.h"
#include "engine/core/Framework.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/level/GameModelConfig.h"
#include "engine/start/Message.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelInfo.h"
#include "match3/objects/SpecElementVO.h"
#include "screens/game/MenuOutMovesSB.h"
#include "screens/shop/Shops.h"

namespace ravelo {

namespace {

// The special drops of a pack. They come onto the board when the level goes on.
std::vector<SpecElementVO> specialsOf(const Product& pack) {
  // Things without this beginning are left out. For the others the rest of the name, after the
  // four characters, gives the type of the drop.
  constexpr std::string_view PREFIX = "pfb_";
  std::vector<SpecElementVO> specials;
  for (const auto& [type, data] : ItemsPackData::getPackItemsByName(pack.code))
    if (type.starts_with(PREFIX))
      specials.push_back({objectTypeByName(type.substr(PREFIX.size())), data["amount"].toInt()});
  return specials;
}

// Works on a copy, because the product from the list must keep its price.
std::shared_ptr<Product> freeOf(const Product& pack) {
  auto free = std::make_shared<Product>(pack);
  free->priceCoins = 0;
  return free;
}

}  // namespace

MovesOffer MovesOffer::choose(int time) {
  const FwUser& user = Framework::user();
  const bool isBeginner = user.Level() < UserBoosters::minLevelForPrefailBoosters;
  // With four packs, the times 1 to 5 give the sizes 0, 1, 2, 3 and 3. Should there be no packs
  // the result is -1, which the next line raises to 0.
  const int size = isBeginner ? 0 : std::min(time, ItemsPackData::lengthPack()) - 1;
  const auto pack = DepositsList::getProductByCode("prefail_pack_" + std::to_string(std::max(size, 0)));
  if (pack && GameModelConfig::isTestLevel()) return {freeOf(*pack)};
  // Only the first pack has a cheaper substitute; larger ones are offered even to a player who
  // can't pay them.
  if (!pack || size > 0 || user.Money() >= pack->priceCoins) return {pack};

  const bool hasPaid = user.PayerStatus() != "not_payer";
  const auto cheaper =
      DepositsList::getProductByCode(hasPaid ? "prefail_pack_discount" : "prefail_pack_extra");
  // A player who has paid before also sees the old price. For the others it stays 0, so the dialog
  // uses its plain button. If the cheaper pack isn't found, the normal one is offered.
  return cheaper ? MovesOffer{cheaper, hasPaid ? pack->priceCoins : 0} : MovesOffer{pack};
}

OutOfMoves::~OutOfMoves() {
  close();
}

void OutOfMoves::offer() {
  // Counted up first, so the first offer of a level is number 1.
  _offer = MovesOffer::choose(++_times);
  if (!GameModelConfig::isTestLevel())
    AnalyticsManager::sendOutOfMoves(Userlevels::getLevelById(_scene.level().info().level), _times);
  show();
  NextFrameEvent(
      alive([this] { _scene.level().events().dispatchEventWith(Match3EventType::ON_OUT_OF_MOVES); }));
}

void OutOfMoves::show() {
  // An earlier dialog goes first, as _dialog can hold only one.
  close();
  _dialog = PopupManager::showOverLevel<MenuOutMovesSB>(this, _offer);
}

void OutOfMoves::close() {
  // Emptied before closing, so calling close() again does nothing.
  if (const auto dialog = std::exchange(_dialog, std::nullopt)) dialog->close();
}

// The offer makes way for the answer, and comes back unless it was a yes. While the player looks for coins,
// it stays beneath the shop.
void OutOfMoves::buy() {
  // Needs an offer with a pack; the dialog connects its buy button only if there is one. When the
  // coins don't suffice, _offer stays as it is and buy() can be called again.
  if (Framework::user().Money() < _offer.pack->priceCoins) {
    Shops::showPacks();
    return;
  }
  close();
  // A test level bypasses the purchase and receives the moves directly.
  if (GameModelConfig::isTestLevel()) return Shop::giveMoves(*_offer.pack, alive([this] { goOn(); }));
  Shop::instance().buy(_offer.pack, alive([this](Purchase result) {
                         // Each result other than BOUGHT leads to the error. show() then reopens
                         // the same offer without raising _times.
                         if (result == Purchase::BOUGHT) return goOn();
                         Message::showError("purchase_refused", "purchase_failed_title", "OK",
                                            alive([this] { show(); }));
                       }));
}

// The purchase is counted under the code of its pack. The game is resumed before the event goes
// out, so listeners hear of it afterwards.
void OutOfMoves::goOn() {
  ++_scene.level().gdata().buyedMoves[_offer.pack->code];
  _scene.resumeLostGame(specialsOf(*_offer.pack));
  _scene.level().events().dispatchEventWith(Match3EventType::ON_BUY_MOVES);
}

void OutOfMoves::giveUp() {
  close();
  _scene.level().events().dispatchEventWith(Match3EventType::ON_GIVE_UP);
  _scene.endGameManager().showLoseDialog();
}

}  // namespace ravelo
