/*
 * Fills the dialog that asks for a like: an animated hand, the present number of likes and a
 * rounded goal above it. Each number is set before its text is measured, because the labels are
 * placed by the width of what is shown.
 */
#include "screens/promotions/LikePromo.h"

#include <algorithm>
#include <cstdint>
#include <string>

#include "account/friends/SocialNetwork.h"
#include "engine/core/Framework.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "platform/display/Quad.h"
#include "platform/figures/Figure.h"
#include "platform/text/TextField.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

namespace {

constexpr double HAND_SCALE = 0.2;
// The gap between a number and its label, on whichever side the label stands.
constexpr double OFFSET_X_LABEL_LIKES = 6;

}  // namespace

int LikePromo::targetOf(int likes) {
  // Rounded up, in 64 bits because twelve times the likes may not fit an int: 83,334 gives
  // 100,001.
  const auto wanted = (std::int64_t{likes} * 12 + 9) / 10;  // a fifth more
  // Goals above 100,000 go up to full ten thousands, others to full thousands: 83,333 likes give
  // 100,000, but 83,334 give 110,000.
  const int unit = std::int64_t{likes} * 12 > 1'000'000 ? 10'000 : 1000;
  return static_cast<int>(std::min<std::int64_t>((wanted + unit - 1) / unit * unit, INT32_MAX));
}

void LikePromo::hidePageButton() {
  Framework::fullscreenModeOff();
  ExternalInterfaceManager::call("likeHide");
}

void LikePromo::initialize() {
  Framework::fullscreenModeOff();  // there the page's button would be out of sight
  const auto place = getDialogElement<Container>("hand");
  if (const auto hand = place ? SBuilder::buildFigure("like_promo") : nullptr) {
    hand->setScale(HAND_SCALE);
    place->addChild(hand);
    hand->play("press", true);
  }
  showLikes(SocialNetwork::likes());
  onTouchBeside([this] { hide(); });
}

// The first label follows its number, the second number ends before its label.
void LikePromo::showLikes(int likes) {
  setText("current_like", std::to_string(likes));
  setText("target_like", std::to_string(targetOf(likes)));
  const auto current = getDialogElement<TextField>("current_like"),
             target = getDialogElement<TextField>("target_like");
  const auto currentLabel = getDialogElement("label_like_current"),
             targetLabel = getDialogElement("label_like_target");
  if (current && currentLabel)
    currentLabel->setX(current->x() + current->textBounds().width + OFFSET_X_LABEL_LIKES);
  // With the label at 400 and a text 90 wide, the number starts at 304.
  if (target && targetLabel)
    target->setX(targetLabel->x() - target->textBounds().width - OFFSET_X_LABEL_LIKES);
}

}  // namespace ravelo
