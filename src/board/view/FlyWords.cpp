#include "board/view/FlyWords.h"

#include <map>
#include <utility>

#include "base/MathUtils.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/ColorsView.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/level/GameFieldData.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/Mesh.h"
#include "platform/text/TextField.h"
#include "ui/sound/SoundManager.h"
#include "ui/text/FontManager.h"

namespace ravelo {
namespace {

FrameClock& frames() {
  return Framework::fStarling()->clock();
}
std::shared_ptr<Image> image(std::string_view name) {
  return std::make_shared<Image>(Framework::assetManager().getTexture(name));
}

}  // namespace

void FlyWords::score(int points, ItemColor color, Point place) {
  if (points == 0) return;
  const auto label = FontManager::createLabelForFlyText(
      std::to_string(points), color == ItemColor::NONE ? WHITE : ColorsView::getColor(color));
  label->setPosition(place.x, place.y);
  addChild(label);
  label->setScale(0.4);
  const double wait = 0.2 * MathUtils::random(), time = 0.9 + 0.2 * MathUtils::random();
  frames().tween(*label, 0.6 * time, Ease::OUT_ELASTIC)->to(Property::SCALE, 1).delay(wait);
  frames().tween(*label, 0.4 * time, Ease::IN)->to(Property::SCALE, 0.2).delay(wait + 0.6 * time);
  frames()
      .tween(*label, time, Ease::OUT_IN)
      ->to(Property::Y, place.y - 64)
      .delay(wait)
      .onComplete([&n = *label] { n.removeFromParent(true); })
      .ownedBy(*label);
}
void FlyWords::show(std::string_view key) {
  static const std::map<std::string_view, std::string_view> WORDS{{"combo_3", "text_cool"},
                                                                  {"combo_5", "text_divine"},
                                                                  {"combo_7", "text_excellent"},
                                                                  {"shuffle", "text_shuffle"}};
  const auto texture = WORDS.find(key);
  if (texture == WORDS.end()) return;
  if (const auto old = _word.lock()) old->removeFromParent(true);
  const auto word = image(texture->second);
  _word = word;
  word->alignPivot();
  word->setPosition(288, 576);
  addChild(word);
  frames().tween(*word, 0.6, Ease::OUT)->from(Property::ALPHA, 0.2, 1).to(Property::Y, 288);
  frames()
      .tween(*word, 0.6, Ease::IN)
      ->to(Property::ALPHA, 0.2)
      .to(Property::Y, 0)
      .delay(0.9)
      .onComplete([&n = *word] { n.removeFromParent(true); })
      .ownedBy(*word);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, key);
}
void FlyWords::showCascade(const Match3Logic& level) {
  // Few colours make long cascades easy.
  const int matches = std::exchange(_cascade, 0) - (level.gdata().spawnPointColors.size() <= 5 ? 1 : 0);
  if (matches < 3 || level.endGame().isGameFinished()) return;
  show(matches >= 7 ? "combo_7" : matches >= 5 ? "combo_5" : "combo_3");
}

}  // namespace ravelo
