/*
 * Lets a won prize fly from its picture into a slot, then shows how much of it the player has.
 * take() opens the slot with the old count and sends a copy of the picture on its way; when that
 * lands, onTaken() shows the real icon and reads the count again. The player's record has to
 * change between the two, or the number stays the same.
 */
#include "screens/wheel/PrizeSlot.h"

#include <string>

#include "account/boosters/UserBoosters.h"
#include "account/lives/Lives.h"
#include "account/wheel/WheelController.h"
#include "base/StringUtils.h"
#include "engine/core/Framework.h"
#include "platform/display/Image.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double OPENING_TIME = 0.2, FLIGHT_TIME = 0.5, PULSE = 1.2, PULSE_TIME = 0.12;
constexpr double READING_TIME = 2, FADING_TIME = 0.3;

}  // namespace

void PrizeSlot::take(const WheelReward& reward, const Image& picture) {
  // A fade from the last prize may still be waiting, and its end would hide the slot under the new
  // one.
  frames().removeTweens(*root());
  setVisible(true);
  root()->setAlpha(1);
  frames().tween(*root(), OPENING_TIME, Ease::OUT_BACK)->from(Property::SCALE, 0.3, 1);
  const auto icon = getDialogElement<Image>("icon");
  icon->fitTexture(picture.texture());
  // Transparent until the flying copy lands on it; its width already serves as the copy's final
  // size.
  icon->setAlpha(0);
  showCount(reward);

  auto& layer = *root()->parent();
  const Rectangle start = picture.boundsIn(layer);
  const auto flying = layer.addChild(std::make_shared<Image>(picture.texture()));
  flying->alignPivot();
  flying->setTouchable(false);
  const double size = flying->width();
  // Scales are relative to the copy's own width: with a texture of 60, a picture shown at 120
  // starts at 2, and an icon of 45 ends at 0.75. The reward is captured by value because the
  // flight outlasts this call.
  frames()
      .tween(*flying, FLIGHT_TIME, Ease::IN_OUT)
      ->from(Property::X, start.center().x, root()->x())
      .from(Property::Y, start.center().y, root()->y())
      .from(Property::SCALE, start.width / size, icon->width() / size)
      .ownedBy(*flying)
      .onComplete(alive([this, reward, &node = *flying] {
        node.removeFromParent(true);
        onTaken(reward);
      }));
}

void PrizeSlot::onTaken(const WheelReward& reward) {
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::COLLECT_AWARD);
  getDialogElement("icon")->setAlpha(1);
  showCount(reward);
  frames().tween(*root(), PULSE_TIME, Ease::OUT)->from(Property::SCALE, 1, PULSE).repeat(2, true);
  frames()
      .tween(*root(), FADING_TIME)
      ->to(Property::ALPHA, 0)
      .delay(READING_TIME)
      .ownedBy(*this)
      .onComplete([this] { setVisible(false); });
}

// Of boosters their number, of unlimited lives the time.
void PrizeSlot::showCount(const WheelReward& reward) {
  const auto& lives = Lives::instance();
  const int count = UserBoosters::getCountByName(reward.name);
  std::string text;
  if (count > 0) text = std::to_string(count) + "x";
  // Running unlimited lives replace the number by the time left; with neither, the text is empty.
  if (reward.type == "unlimited_lives" && lives.isUnlimited())
    text = StringUtils::getTextTime(lives.timeLeft());
  getDialogElement<TextField>("txt")->setText(text);
}

}  // namespace ravelo
