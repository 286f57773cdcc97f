#include "board/effects/BoardEffects.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <utility>

#include "base/MathUtils.h"
#include "board/effects/AnimationParser.h"
#include "board/effects/FireFly.h"
#include "board/effects/FlyPaintEffect.h"
#include "board/effects/Pictures.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "platform/clips/Clip.h"
#include "platform/display/Container.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

using std::numbers::pi;
using Callback = BoardEffects::Callback;
using Pictures::putLight;

// A clip plays its frames once; a picture, which has no frame rate, grows and fades evenly.
struct Traits {
  std::string_view art;  // a texture, or what the names of the frames begin with
  double framesPerSecond = 0;
  bool beneath = false;     // under the other effects
  bool underDrops = false;  // one must see what is born
  std::string_view sound = {};
  double fromScale = 1, toScale = 1, fromAlpha = 1, toAlpha = 1, seconds = 0;
};
constexpr std::array<Traits, static_cast<std::size_t>(BoardEffect::COUNT)> EFFECTS{{
    {.art = "Boom", .framesPerSecond = 25},
    {.art = "clear_tiles", .framesPerSecond = 24, .beneath = true},
    {.art = "musical_explosion", .framesPerSecond = 25},
    {.art = "color_bomb_activation", .framesPerSecond = 25, .beneath = true},
    {.art = "color_bomb_final", .framesPerSecond = 25, .beneath = true},
    {.art = "ColorBombGenerator_start", .framesPerSecond = 30},
    {.art = "ColorBombGenerator_end",
     .framesPerSecond = 30,
     .beneath = true,
     .sound = SoundNames::DESTROY_COLORING_BOMB},
    {.art = "ColorBomb_add_over", .framesPerSecond = 30},
    {.art = "drop_glow", .underDrops = true, .toScale = 1.6},
    {.art = "blue_glow_effect", .fromScale = 0.4, .fromAlpha = 0.5, .seconds = 0.3},
    {.art = "booster_pick_wave", .fromScale = 0.1, .toScale = 2, .toAlpha = 0.35, .seconds = 0.3},
    {.art = "stripe_blow_center", .toScale = 1.6, .toAlpha = 0.2, .seconds = 0.4},
    {.art = "big_wave", .fromScale = 0.1, .toAlpha = 0.35},
}};
const Traits& traitsOf(BoardEffect effect) {
  return EFFECTS[static_cast<std::size_t>(effect)];
}

constexpr double AFTERGLOW_TIME = 0.1;
constexpr AnimationData LASER{.name = "color_bomb_laser", .framesPerSecond = 25};
constexpr double STRIKE_TIME = 0.1;
constexpr double LINE_MOVE_TIME = 0.6, LINE_WAIT_TIME = 0.2;
constexpr double LINE_REACH = 1.2;   // of the way to the drop: it takes hold of it
constexpr double LINE_ANCHOR = 0.9;  // the rest of the picture lies behind the bomb
constexpr double SPLASH_LENGTH = 576, SPLASH_TIME = 0.5;
constexpr double SPLASH_SWEEP_TIME = 0.3;  // by then it has left the board, and goes out
constexpr double WAVE_SECONDS_PER_CELL = 1.0 / 30;

// Light that stops at its brightest would blink.
void fadeOut(Node& light, double seconds = AFTERGLOW_TIME, double delay = 0) {
  frames().tween(light, seconds)->to(Property::ALPHA, 0).delay(delay).ownedBy(light).onComplete([&light] {
    light.removeFromParent(true);
  });
}

double angleOf(Point way) {
  return std::atan2(way.y, way.x);
}

// An arm of light grows to a length, or shrinks back from it. One that is shorter than its picture is also
// thinner.
Tween& stretch(Clip& arm, double length, bool isBack = false) {
  return frames()
      .tween(arm, LINE_MOVE_TIME)
      ->onUpdate([&arm, length, isBack](double progress) {
        const double scale = length * (isBack ? 1 - progress : progress) / arm.ownBounds().width;
        arm.setScaleX(scale);
        arm.setScaleY(std::min(scale, 1.0));
      })
      .ownedBy(arm);
}

}  // namespace

BoardEffects::BoardEffects(Container& effectsLayer, Container& middleEffectsLayer)
    : _layer(effectsLayer.addChild(std::make_shared<Container>())),
      _blasts(effectsLayer.addChild(std::make_shared<Container>())),
      _middleLayer(middleEffectsLayer) {}

void BoardEffects::clear() {
  hideSwapGlow();
  for (Container* layer : {_layer.get(), _blasts.get()})
    while (layer->childCount() > 0)
      layer->children().back()->removeFromParent(true);
}

void BoardEffects::show(BoardEffect effect, FieldCoord cell, const Options& options) {
  const Traits& traits = traitsOf(effect);
  showOn(traits.underDrops ? _middleLayer : traits.beneath ? *_layer : *_blasts, effect, cell, options);
}

void BoardEffects::showOn(Container& layer, BoardEffect effect, FieldCoord cell, const Options& options) {
  const Traits& traits = traitsOf(effect);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, traits.sound);
  if (traits.framesPerSecond > 0) {
    const auto clip = AnimationParser::get(
        {.name = traits.art, .framesPerSecond = traits.framesPerSecond, .selfDestroy = true}, layer,
        centerOf(cell), options.onEnd);
    clip->setScale(options.scale);
    clip->setColor(options.color);
    if (traits.beneath) layer.setChildIndex(*clip, 0);
    return;
  }
  const auto image = putLight(layer, traits.art, centerOf(cell));
  image->setColor(options.color);
  frames()
      .tween(*image, options.seconds > 0 ? options.seconds : traits.seconds)
      ->from(Property::SCALE, traits.fromScale, traits.toScale * options.scale)
      .from(Property::ALPHA, traits.fromAlpha, traits.toAlpha)
      .ownedBy(*image)
      .onComplete([&node = *image, onEnd = options.onEnd] {
        fadeOut(node);
        if (onEnd) onEnd();
      });
}

void BoardEffects::radiusBlowWave(FieldCoord cell, double radius) {
  show(BoardEffect::RADIUS_BLOW_WAVE, cell, {.scale = radius, .seconds = 0.2 * radius});
}

void BoardEffects::stripeSplash(FieldCoord cell, bool isVertical, ItemColor color) {
  show(BoardEffect::STRIPE_BLOW, cell);
  const auto splash = _blasts->addChild(std::make_shared<Container>());
  splash->setTouchable(false);
  splash->setPosition(centerOf(cell).x, centerOf(cell).y);
  if (isVertical) splash->setRotation(pi / 2);
  // Each has a white heart, or it would look like a painted bar.
  for (const double way : {1, -1})
    for (const auto& [thickness, tint] : {std::pair(1.0, ColorsView::breathOf(color, 0.6)), {0.45, WHITE}}) {
      const auto wave = putLight(*splash, "stripe_blow_wave", {});
      wave->alignPivot(HorizontalAlign::LEFT);
      wave->setColor(tint);
      wave->setScaleY(thickness);
      frames()
          .tween(*wave, SPLASH_TIME, Ease::OUT)
          ->from(Property::SCALE_X, 0, way * SPLASH_LENGTH / wave->ownBounds().width)
          .ownedBy(*wave);
    }
  fadeOut(*splash, SPLASH_TIME - SPLASH_SWEEP_TIME, SPLASH_SWEEP_TIME);

  // What it hits plays with it, or right after it.
  constexpr double NEW_TIME = 0.05;
  _newWaves.push_back({cell, isVertical});
  frames().delayCall(NEW_TIME, alive([this] { _newWaves.erase(_newWaves.begin()); }));
}

double BoardEffects::secondsUntilWave(FieldCoord cell) const {
  int cells = 0;
  for (const auto& [from, isVertical] : _newWaves) {
    const int beside = isVertical ? cell.x - from.x : cell.y - from.y;
    const int along = std::abs(isVertical ? cell.y - from.y : cell.x - from.x);
    if (beside == 0 && (cells == 0 || along < cells)) cells = along;
  }
  return cells * WAVE_SECONDS_PER_CELL;
}

void BoardEffects::showSwapGlow(FieldCoord from, FieldCoord to) {
  hideSwapGlow();
  const auto glow = Pictures::put(_middleLayer, "swap_glow_effect", centerOf(from));  // also seen on ice
  glow->setPivot(glow->ownBounds().width / 2, HALF_CELL_SIZE);  // the picture hangs down to the other cell
  glow->setRotation(angleOf({double(to.x - from.x), double(to.y - from.y)}) - pi / 2);
  _swapGlow = glow;
}

void BoardEffects::hideSwapGlow() {
  if (const auto glow = _swapGlow.lock()) glow->removeFromParent(true);
  _swapGlow.reset();
}

std::shared_ptr<Node> BoardEffects::markForSwap(FieldCoord cell, bool isSecond) {
  const auto mark = Pictures::put(*_layer, "swap_mark", centerOf(cell));
  if (isSecond) mark->setScaleX(-1);
  return mark;
}

void BoardEffects::lightningStrike(FieldCoord to, FieldCoord from) {
  const auto strike = AnimationParser::get(LASER, *_blasts, centerOf(from));
  const Point way = centerOf(to) - centerOf(from);
  strike->alignPivot(HorizontalAlign::RIGHT);
  strike->setScaleX(way.length() / strike->ownBounds().width);
  strike->setRotation(pi + angleOf(way));
  fadeOut(*strike, AFTERGLOW_TIME, STRIKE_TIME);
}

void BoardEffects::lightingLine(FieldCoord to, FieldCoord from, Callback onReached, Callback onEnd) {
  const auto arm = AnimationParser::get(LASER, *_layer, centerOf(from));
  _layer->setChildIndex(*arm, 0);
  const Point way = centerOf(to) - centerOf(from);
  arm->setPivot(arm->ownBounds().width * LINE_ANCHOR, arm->pivotY());
  arm->setRotation(pi + angleOf(way));
  arm->setScaleX(0);
  arm->goToAndPlay(static_cast<int>(arm->frameCount() * MathUtils::random()));  // no two arms alike
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::COLOR_BOMB_TENTACLES,
                     {.instance = "parallel", .restart = false});

  const double length = way.length() * LINE_REACH;
  stretch(*arm, length)
      .onComplete([&arm = *arm, length, onReached = std::move(onReached), onEnd = std::move(onEnd)] {
        stretch(arm, length, true).delay(LINE_WAIT_TIME).onComplete([&arm, onEnd] {
          arm.removeFromParent(true);
          if (onEnd) onEnd();
        });
        if (onReached) onReached();
      });
}

void BoardEffects::flyPaint(FieldCoord from, FieldCoord to, ItemColor color, double seconds, double sweep,
                            Callback onEnd) {
  FlyPaintEffect::show(*_blasts, {centerOf(from), centerOf(to), seconds, sweep}, color, std::move(onEnd));
}

std::shared_ptr<FireFly> BoardEffects::fireFly(const FireFlyLook& look) {
  auto& known = _fireFlies[look.id];
  auto fly = known.lock();
  if (!fly) known = fly = FireFly::create(*_blasts, look);
  return fly;
}

void BoardEffects::removeFireFly(int id) {
  const auto entry = _fireFlies.extract(id);
  const auto fly = entry ? entry.mapped().lock() : nullptr;
  if (fly) fly->removeFromParent(true);
}

void BoardEffects::removeAllFireFlies() {
  while (!_fireFlies.empty())
    removeFireFly(_fireFlies.begin()->first);
}

}  // namespace ravelo
