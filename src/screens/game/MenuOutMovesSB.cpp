/*
 * Fills the dialog that appears when the moves run out: why the level failed, which pack is
 * offered, what it costs and what is in it. The dialog decides nothing itself, and hands the
 * answers to buy() and giveUp() of its OutOfMoves. While it is open the music is turned down to 0,
 * and onHide() brings it back. The offer may have no pack, and then there is neither a buy button
 * nor a list of contents.
 */
#include "screens/game/MenuOutMovesSB.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "account/shop/ItemsPackData.h"
#include "base/MathUtils.h"
#include "base/Text.h"
#include "board/scene/EndGameManager.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Quad.h"
#include "platform/text/TextField.h"
#include "screens/game/GameField.h"
#include "screens/shop/Shops.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

// The pointer must not be null, and its object has to outlive the dialog. OutOfMoves sees to the
// latter by closing the dialog in its destructor.
MenuOutMovesSB::MenuOutMovesSB(OutOfMoves* level, MovesOffer offer)
    : UIContainerSB("dialog_out_moves_h", MODAL), _level(*level), _offer(std::move(offer)) {
  soundShow = SoundNames::OUT_OF_MOVES;
  soundHide = {};
}

void MenuOutMovesSB::initialize() {
  keepOpen(Shops::showCoins());
  describe(EndGameManager::getFailData());
  showPrice();
  onClick("BTN_CLOSE", [this] { _level.giveUp(); });
  // showContents() reads the code of the pack without a check, so it must not run without one.
  if (_offer.pack) showContents();
  if (GameModelConfig::levelInfo()->hardLevel) dressForHardLevel();
  GameField::getInstance().showCharactersIn(keepStill(getDialogElement<Container>("characters")));
  keepOpen(GameField::getInstance().light());
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC, 0);
}

void MenuOutMovesSB::onHide() {
  // Undoes the 0 set in initialize(), using the player's own setting.
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC,
                                            Framework::user().musicLevel() / 100);
}

// A plain failure needs only its code to find a description. A near miss also names the number
// that was missing, together with the noun that fits it.
void MenuOutMovesSB::describe(const Value& fail) {
  const std::string code = fail["code"].toText();
  if (!fail["soClose"].toFlag()) {
    setText("TXT_TITLE", Locale::T("out_of_moves_title"));
    return setText("TXT_DESC", Locale::T("out_of_moves_description_" + code));
  }
  const int missing = fail["value"].toInt();
  // The translation holds the forms of the noun, separated by "|", and declOfNum() picks the one
  // for the number.
  const std::string words = Locale::T("game_mode_target_" + code);
  const std::string what = Locale::declOfNum(missing, Text::split(words, "|"));
  setText("TXT_TITLE", Locale::T(MathUtils::random() < 0.5 ? "so_close_title_1" : "so_close_title_2"));
  setText("TXT_DESC", Locale::TEx("so_close_description_" + code, missing, what));
}

void MenuOutMovesSB::showPrice() {
  // An old price of 0 means that there is none to compare with. With a pack exactly one of the two
  // buttons shows, without a pack neither does.
  const bool isCheaper = _offer.oldPrice > 0;
  setVisible("BTN_BUY", _offer.pack && !isCheaper);
  setVisible("BTN_BUY_OFFER", _offer.pack && isCheaper);
  if (!_offer.pack) return;
  const std::string price = std::to_string(_offer.pack->priceCoins);
  setText("BTN_BUY|price|TXT_BUY", price);
  setText("BTN_BUY_OFFER|price|TXT_NEW_PRICE", price);
  setText("BTN_BUY_OFFER|price|TXT_OLD_PRICE", std::to_string(_offer.oldPrice));
  const bool isSpecial = _offer.pack->code == "prefail_pack_extra";
  setVisible("OFFER_CONTAINER", isSpecial);
  // The discount is a fraction: 0.25 becomes 25. Rounding matters, since 0.29 * 100 comes out just
  // below 29 and would be cut to 28.
  setText("OFFER_CONTAINER|offer|txt_special_offer",
          Locale::TEx("special_offer_discount", std::lround(_offer.pack->discount * 100)));

  const std::string_view name = isCheaper ? "BTN_BUY_OFFER" : "BTN_BUY";
  onPurchase(name, [this] { _level.buy(); });
  if (const auto button = getDialogElement(name)) animationButton(*button);
}

// One picture for each thing, with a plus between them.
void MenuOutMovesSB::showContents() {
  // "end" is the right edge of the row so far. With two things and a plus 30 wide, the pictures
  // are centred at 45, 113 and 181, and the row ends at 226.
  constexpr double SIZE = 90, GAP = 8;
  const auto row = getDialogElement<Container>("boosters_group");
  if (!row) return;
  double end = 0;
  const auto add = [&](const std::string& texture, double size) {
    const auto image = row->addChild(std::make_shared<Image>(Framework::assetManager().getTexture(texture)));
    image->alignPivot();
    // The longer side is fitted to the size, so a picture of 180 by 120 becomes 90 by 60 but still
    // takes up 90. A size of 0 keeps the picture as it is.
    if (size > 0) image->setScale(size / std::max(image->width(), image->height()));
    const double width = size > 0 ? size : image->width();
    image->setX(end + width / 2);
    end += width;
  };
  for (const auto& item : ItemsPackData::getPackItemsByName(_offer.pack->code)) {
    // Only the first picture finds the row empty, so a plus stands before each later one.
    if (end > 0) {
      end += GAP;
      add("orange_plus", 0);
      end += GAP;
    }
    add(Assets::getBoosterIcon(item.type), SIZE);
  }
  // The row's width is known only now; the pivot in its middle centres it on its place in the
  // layout.
  row->setPivot(end / 2, 0);
}

void MenuOutMovesSB::dressForHardLevel() {
  constexpr Color PURPLE = 0x7C09B6;
  // Title and text are recoloured only if the layout has them.
  if (const auto title = getDialogElement<Quad>("back|title_bg")) title->setColor(PURPLE);
  if (const auto text = getDialogElement<TextField>("TXT_DESC")) text->setColor(PURPLE);
  setPicture("back|border_top", "shadow_purple_border_top");
  setPicture("back|border_bottom", "shadow_purple_border_bottom");
}

}  // namespace ravelo
