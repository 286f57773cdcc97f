#include "board/effects/BoardEffects.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "base/MathUtils.h"
#include "board/effects/AnimationParser.h"
#include "board/effects/FireFly.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/clips/Clip.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/graphics/Renderer.h"
#include "platform/particles/ParticleSystem.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

using std::numbers::pi;
using Callback = BoardEffects::Callback;

// A clip plays its frames once; a picture, which has no frame rate, grows and fades evenly.
struct Traits {
  std::string_view art;  // a texture, or what the names of the frames begin with
  double framesPerSecond = 0;
  bool beneath = false;  // under the other effects
  double fromScale = 1, toScale = 1, fromAlpha = 1, toAlpha = 1, seconds = 0;
};
constexpr std::array<Traits, static_cast<std::size_t>(BoardEffect::COUNT)> EFFECTS{{
    {.art = "Boom", .framesPerSecond = 25},
    {.art = "clear_tiles", .framesPerSecond = 24, .beneath = true},
    {.art = "musical_explosion", .framesPerSecond = 25},
    {.art = "color_bomb_activation", .framesPerSecond = 25, .beneath = true},
    {.art = "color_bomb_final", .framesPerSecond = 25, .beneath = true},
    {.art = "ColorBombGenerator_start", .framesPerSecond = 30},
    {.art = "ColorBombGenerator_end", .framesPerSecond = 30, .beneath = true},
    {.art = "ColorBomb_add_over", .framesPerSecond = 30},
    {.art = "drop_glow", .toScale = 1.6},
    {.art = "blue_glow_effect", .fromScale = 0.4, .fromAlpha = 0.5, .seconds = 0.3},
    {.art = "booster_pick_wave", .fromScale = 0.1, .toScale = 2, .seconds = 0.3},
    {.art = "stripe_blow_center", .toScale = 1.6, .toAlpha = 0.2, .seconds = 0.4},
    {.art = "big_wave", .fromScale = 0.1},
}};

constexpr double AFTERGLOW_TIME = 0.1;
constexpr AnimationData LASER{.name = "color_bomb_laser", .framesPerSecond = 25};
constexpr double STRIKE_TIME = 0.1;
constexpr double LINE_MOVE_TIME = 0.6, LINE_WAIT_TIME = 0.2;
constexpr double LINE_REACH = 1.2;   // of the way to the drop: it takes hold of it
constexpr double LINE_ANCHOR = 0.9;  // the rest of the picture lies behind the bomb
constexpr double SPLASH_LENGTH = 576, SPLASH_TIME = 0.5;
constexpr double SPLASH_SWEEP_TIME = 0.3;  // by then it has left the board, and goes out
constexpr double PAINT_STAR_SIZE = 48, PAINT_SWEEP = 320;

FrameClock& frames() {
  return Framework::fStarling()->clock();
}

// Brightens what lies beneath it.
class Light : public Image {
 public:
  using Image::Image;
  void draw(Renderer& renderer, const DrawState& state) override {
    DrawState own = state;
    own.blend = BlendMode::ADD;
    Image::draw(renderer, own);
  }
};

template <class Picture = Light>
std::shared_ptr<Image> put(Container& layer, std::string_view texture, Point center) {
  const auto image = layer.addChild(std::make_shared<Picture>(Framework::assetManager().getTexture(texture)));
  image->alignPivot();
  image->setPosition(center.x, center.y);
  image->setTouchable(false);
  return image;
}

void end(Node& effect, const Callback& onEnd) {
  effect.removeFromParent(true);
  if (onEnd) onEnd();
}

// Light that stops at its brightest would blink.
void fadeOut(Node& light, double seconds = AFTERGLOW_TIME, double delay = 0) {
  frames().tween(light, seconds)->to(Property::ALPHA, 0).delay(delay).ownedBy(light).onComplete([&light] {
    light.removeFromParent(true);
  });
}

double angleOf(Point way) {
  return std::atan2(way.y, way.x);
}

// An arm of light between two cells, drawn from right to left: its root is at the right end.
struct Line {
  std::shared_ptr<Clip> clip;
  double fullWidth;
  void stretch(double length) const {
    const double scale = length / fullWidth;
    clip->setScaleX(scale);
    clip->setScaleY(std::min(scale, 1.0));
  }
};

}  // namespace

BoardEffects::BoardEffects(Container& effectsLayer, Container& middleEffectsLayer)
    : _layer(effectsLayer), _middleLayer(middleEffectsLayer) {}

void BoardEffects::show(BoardEffect effect, FieldCoord cell, const Options& options) {
  showOn(_layer, effect, cell, options);
}

void BoardEffects::showOn(Container& layer, BoardEffect effect, FieldCoord cell, const Options& options) {
  const Traits& traits = EFFECTS[static_cast<std::size_t>(effect)];
  if (traits.framesPerSecond > 0) {
    const auto clip = AnimationParser::get(
        {.name = traits.art, .framesPerSecond = traits.framesPerSecond, .selfDestroy = true}, layer,
        centerOf(cell), options.onEnd);
    clip->setScale(options.scale);
    if (traits.beneath) layer.setChildIndex(*clip, 0);
    return;
  }
  const auto image = put(layer, traits.art, centerOf(cell));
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
  const auto splash = _layer.addChild(std::make_shared<Container>());
  splash->setTouchable(false);
  splash->setPosition(centerOf(cell).x, centerOf(cell).y);
  if (isVertical) splash->setRotation(pi / 2);
  // Each has a white heart, or it would look like a painted bar.
  for (const double way : {1, -1})
    for (const auto& [thickness, tint] : {std::pair(1.0, ColorsView::getColor(color)), {0.45, WHITE}}) {
      const auto wave = put(*splash, "stripe_blow_wave", {});
      wave->alignPivot(HorizontalAlign::LEFT);
      wave->setColor(tint);
      wave->setScaleY(thickness);
      frames()
          .tween(*wave, SPLASH_TIME)
          ->from(Property::SCALE_X, 0, way * SPLASH_LENGTH / wave->ownBounds().width)
          .ownedBy(*wave);
    }
  fadeOut(*splash, SPLASH_TIME - SPLASH_SWEEP_TIME, SPLASH_SWEEP_TIME);
}

void BoardEffects::showSwapGlow(FieldCoord from, FieldCoord to) {
  hideSwapGlow();
  const auto glow = put(_middleLayer, "swap_glow_effect", centerOf(from));
  glow->setPivot(glow->ownBounds().width / 2, HALF_CELL_SIZE);  // the picture hangs down to the other cell
  glow->setRotation(angleOf({double(to.x - from.x), double(to.y - from.y)}) - pi / 2);
  _swapGlow = glow;
}

void BoardEffects::hideSwapGlow() {
  if (const auto glow = _swapGlow.lock()) glow->removeFromParent(true);
  _swapGlow.reset();
}

void BoardEffects::lightningStrike(FieldCoord to, FieldCoord from) {
  const auto strike = AnimationParser::get(LASER, _layer, centerOf(from));
  const Point way = centerOf(to) - centerOf(from);
  strike->alignPivot(HorizontalAlign::RIGHT);
  strike->setScaleX(way.length() / strike->ownBounds().width);
  strike->setRotation(pi + angleOf(way));
  frames().delayCall(STRIKE_TIME, strike->alive([&node = *strike] { end(node, nullptr); }));
}

void BoardEffects::lightingLine(FieldCoord to, FieldCoord from, Callback onReached, Callback onEnd) {
  const auto clip = AnimationParser::get(LASER, _layer, centerOf(from));
  _layer.setChildIndex(*clip, 0);
  const Point way = centerOf(to) - centerOf(from);
  const Rectangle size = clip->ownBounds();
  clip->setPivot(size.width * LINE_ANCHOR, size.height / 2);
  clip->setRotation(pi + angleOf(way));
  clip->goToAndPlay(static_cast<int>(clip->frameCount() * MathUtils::random()));
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::COLOR_BOMB_TENTACLES,
                     {.instance = "parallel", .restart = false});

  const Line line{clip, size.width};
  const double length = way.length() * LINE_REACH;
  line.stretch(0);
  const auto retract = [line, length, onEnd = std::move(onEnd)] {
    frames()
        .tween(*line.clip, LINE_MOVE_TIME)
        ->onUpdate([line, length](double progress) { line.stretch((1 - progress) * length); })
        .ownedBy(*line.clip)
        .onComplete([line, onEnd] { end(*line.clip, onEnd); });
  };
  frames()
      .tween(*clip, LINE_MOVE_TIME)
      ->onUpdate([line, length](double progress) { line.stretch(progress * length); })
      .ownedBy(*clip)
      .onComplete([line, onReached = std::move(onReached), retract] {
        frames().delayCall(LINE_WAIT_TIME, line.clip->alive(retract));
        if (onReached) onReached();
      });
}

void BoardEffects::flyPaint(FieldCoord from, FieldCoord to, ItemColor color, double seconds, double sweep,
                            Callback onEnd) {
  const auto aside = [sweep](Point point) {
    const double angle = 2 * pi * MathUtils::random();
    return point + Point{std::cos(angle), std::sin(angle)} * (PAINT_SWEEP * sweep);
  };
  const Point start = centerOf(from), finish = centerOf(to);
  const Point control1 = aside(start), control2 = aside(finish);

  std::array<std::shared_ptr<ParticleSystem>, 2> tails;
  for (auto& tail : tails)
    tail = ParticleFactory::start(ParticleKind::STAR_SPAKS, _layer, start);
  if (tails[0]) tails[0]->setColor(WHITE);
  if (tails[1]) tails[1]->setColor(ColorsView::getDarkColor(color));

  const auto star = _layer.addChild(std::make_shared<Container>());
  star->setTouchable(false);
  star->setPosition(start.x, start.y);
  for (const std::string_view texture : {"simple_star_12", "simple_star_4"}) {
    const auto picture = put<Image>(*star, texture, {});
    picture->setWidth(PAINT_STAR_SIZE);
    picture->setHeight(PAINT_STAR_SIZE);
  }
  const auto white = star->childAt(0), colored = star->childAt(1);
  static_cast<Image&>(*colored).setColor(ColorsView::getColor(color));

  frames()
      .tween(*star, seconds)
      ->onUpdate([=, &star = *star](double progress) {
        const Point place{bezier(start.x, control1.x, control2.x, finish.x, progress),
                          bezier(start.y, control1.y, control2.y, finish.y, progress)};
        star.setPosition(place.x, place.y);
        for (const auto& tail : tails)
          if (tail) tail->setEmitter(place.x, place.y);
        white->setRotation(2 * pi * progress * seconds);
        colored->setRotation(-2 * pi * progress * seconds);
      })
      .ownedBy(*star)
      .onComplete([tails, &star = *star, onEnd = std::move(onEnd)] {
        for (const auto& tail : tails)
          if (tail) tail->stop();
        end(star, onEnd);
      });
}

std::shared_ptr<FireFly> BoardEffects::fireFly(const FireFlyLook& look) {
  auto& known = _fireFlies[look.id];
  auto fly = known.lock();
  if (!fly) known = fly = FireFly::create(_layer, look);
  return fly;
}

void BoardEffects::removeFireFly(int id) {
  const auto entry = _fireFlies.extract(id);
  const auto fly = entry ? entry.mapped().lock() : nullptr;
  if (fly) fly->removeFromParent(true);
}

}  // namespace ravelo
