/*
 * Plays an animal's reactions by name, as the "reactions" of the document under the animal's name
 * describe them: react() lets mime() start the animations, then adds one of the sounds. Without a
 * figure there is no animation, but the voice can still be heard.
 */
#include "ui/characters/Character.h"

#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/figures/Figure.h"
#include "ui/layout/SBuilder.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

constexpr double CHANGES_PER_SECOND = 20;

}  // namespace

Character::Character(std::string_view animal)
    : _animal(animal),
      _figure(SBuilder::buildFigure(animal)),
      _reactions(Framework::assetManager().getObject(animal)["reactions"]) {
  setTouchable(false);
  if (!_figure) return;
  _figure->setChangesPerSecond(CHANGES_PER_SECOND);
  addChild(_figure);
}

void Character::react(std::string_view reaction) {
  mime(reaction);
  const Value& sounds = _reactions[reaction]["sounds"];
  if (sounds.size() == 0) return;
  const double delay = _reactions[reaction]["soundDelay"].toNumber() * 1000;
  // A random 0.7 with three sounds makes 2.1, cut to index 2.
  const auto voice = static_cast<std::size_t>(MathUtils::random() * static_cast<double>(sounds.size()));
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, sounds[voice].text(),
                     {.instance = _animal, .minDelay = delay, .maxDelay = delay});
}

void Character::changeSkin(std::string_view skin) {
  if (_figure) _figure->changeSkin(skin);
}

// Under "play" the first animation breaks in at once and the others queue; under "then" all of
// them queue. If both are there, "play" counts.
void Character::mime(std::string_view reaction) {
  if (!_figure) return;
  const Value& act = _reactions[reaction];
  const bool isAtOnce = act.has("play");
  const Value& animations = act[isAtOnce ? "play" : "then"];
  for (std::size_t i = 0; i < animations.size(); ++i) {
    // Only the last one repeats: of "jump" and "idle", jump runs once.
    const bool repeats = act["repeat"].toFlag() && i + 1 == animations.size();
    if (isAtOnce && i == 0)
      _figure->play(animations[i].text(), repeats);
    else
      _figure->queue(animations[i].text(), repeats);
  }
}

}  // namespace ravelo
