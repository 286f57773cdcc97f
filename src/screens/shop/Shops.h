#pragma once

#include <memory>
#include <string_view>

#include "account/shop/Shop.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
class Node;
}

// The game's shops, as other screens open them.
namespace ravelo::Shops {

// In front of all other popups.
PopupManager::Request showPacks();                          // coins for money
PopupManager::Request showBoosters(std::string_view code);  // one kind, for coins
PopupManager::Request showLives();
PopupManager::Request pushLives();  // when its turn comes

// The limited offer of the promotion with that code, for as long as it runs.
PopupManager::Request showSuperDeal(std::string_view promotion);
PopupManager::Request pushSuperDeal(std::string_view promotion);
bool hasSuperDeal(std::string_view promotion, std::string_view place);  // for this player, there

// For whoever has sold something for coins: says why nothing was bought. Those who have too few coins find
// themselves in the shop. True if it was bought.
bool tell(Purchase result);

// The player's coins stand above the screen for as long as somebody holds this.
std::shared_ptr<void> showCoins();
// What stands in their place is hidden meanwhile.
void makeRoomForCoins(Node& node);
// Some of them fly to what they pay for, or to the others from where they were won.
void spendCoinsOn(const Node& thing);
void earnCoinsFrom(const Node& thing);

// How purchases for money end is shown from now on.
void begin();

}  // namespace ravelo::Shops
