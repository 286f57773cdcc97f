#include "board/view/FlyWords.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "base/MathUtils.h"
#include "board/view/ColorsView.h"
#include "board/view/FieldContainer.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "match3/level/GameFieldData.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/text/FontManager.h"

namespace ravelo {

namespace {

struct Word {
  std::string_view key, token;  // the key is also its sound
  Color light, color;           // upper and lower half of its letters
};
constexpr Color CREAM = 0xFFF3D0;
constexpr double BREATH = 0.22;  // of the animal's colour in its points

constexpr Word WORDS[] = {{"combo_3", "PRAISE_COOL", 0xA4F0FF, 0x2FA4F4},
                          {"combo_5", "PRAISE_DIVINE", 0xFFC8EA, 0xF0569F},
                          {"combo_7", "PRAISE_EXCELLENT", 0xFFF08A, 0xFFAA2A},
                          {"shuffle", "PRAISE_SHUFFLE", 0xCFFA92, 0x62C83E}};

// Large letters with a white rim and a dark one round that.
std::shared_ptr<Container> makeWord(const Word& word) {
  constexpr double WIDTH = FieldContainer::WINDOW, HEIGHT = 150, SIZE = 92;
  const auto made = std::make_shared<Container>();
  const auto add = [&](Color color, double outline) {
    const auto letters = made->addChild(
        FontManager::createLabel(WIDTH, HEIGHT, Locale::T(word.token), SIZE, color, "Enter Sansman"));
    TextFormat format = letters->format();
    format.bold = true;
    format.outline = outline;
    format.outlineColor = color;
    letters->setFormat(format);
    letters->setWordWrap(false);
    letters->setPivot(WIDTH / 2, HEIGHT / 2);
    return letters;
  };
  constexpr Color VIOLET = 0x24145E;
  add(VIOLET, 10);
  add(WHITE, 5);
  add(word.color, 0);
  add(word.light, 0)->setClip(Rectangle{0, 0, WIDTH, HEIGHT / 2});
  return made;
}

class FlyingPoints : public Container {
 public:
  explicit FlyingPoints(Color color) : _label(addChild(FontManager::createLabelForFlyText({}, color))) {}
  void add(int points) {
    _points += points;
    _label->setText(std::to_string(_points));
  }

 private:
  const std::shared_ptr<TextField> _label;
  int _points = 0;
};

// They pop up, rise a little and shrink away, never two labels quite alike.
void scoreFly(Node& points) {
  constexpr double RISE = 64, SMALL = 0.4, LAST = 0.2;
  const double wait = 0.2 * MathUtils::random(), time = 0.9 + 0.2 * MathUtils::random();
  points.setScale(SMALL);
  frames().tween(points, 0.6 * time, Ease::OUT_ELASTIC)->to(Property::SCALE, 1).delay(wait);
  frames().tween(points, 0.4 * time, Ease::IN)->to(Property::SCALE, LAST).delay(wait + 0.6 * time);
  frames()
      .tween(points, time, Ease::OUT_IN)
      ->to(Property::Y, points.y() - RISE)
      .delay(wait)
      .ownedBy(points)
      .onComplete([&points] { points.removeFromParent(true); });
}

constexpr double MOVE = 0.6, REST = 0.3;  // seconds of a word

// It comes up to the middle of the window, rests there and leaves at the top.
void animateWithFreeze(Node& word) {
  constexpr double PALE = 0.2;
  constexpr double BOTTOM = FieldContainer::WINDOW, MIDDLE = BOTTOM / 2, TOP = 0;
  word.setPosition(MIDDLE, BOTTOM);
  frames().tween(word, MOVE, Ease::OUT)->from(Property::ALPHA, PALE, 1).to(Property::Y, MIDDLE);
  frames()
      .tween(word, MOVE, Ease::IN)
      ->to(Property::ALPHA, PALE)
      .to(Property::Y, TOP)
      .delay(MOVE + REST)
      .ownedBy(word)
      .onComplete([&word] { word.removeFromParent(true); });
}

}  // namespace

void FlyWords::score(int points, ItemColor color, Point place) {
  if (points == 0) return;
  // Side by side, two numbers would read as one.
  constexpr double WIDTH = 80, HEIGHT = 40;
  const auto isNear = [place](const auto& flying) {
    return std::abs(flying->x() - place.x) < WIDTH && std::abs(flying->y() - place.y) < HEIGHT;
  };
  if (const auto near = std::ranges::find_if(children(), isNear); near != children().end()) {
    if (const auto others = std::dynamic_pointer_cast<FlyingPoints>(*near)) others->add(points);
    return;
  }
  const auto flying = addChild(std::make_shared<FlyingPoints>(ColorsView::breathOf(color, BREATH, CREAM)));
  flying->add(points);
  flying->setPosition(place.x, place.y);
  scoreFly(*flying);
}

void FlyWords::show(std::string_view key) {
  const auto word = std::ranges::find(WORDS, key, &Word::key);
  if (word == std::end(WORDS)) return;
  if (const auto before = _word.lock()) before->removeFromParent(true);
  const auto picture = addChild(makeWord(*word));
  _word = picture;
  animateWithFreeze(*picture);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, key);
}

void FlyWords::showCascade(const Match3Logic& level) {
  // Few colours make long cascades easy.
  const int matches = std::exchange(_cascade, 0) - (level.gdata().spawnPointColors.size() <= 5 ? 1 : 0);
  if (matches < 3 || level.endGame().isGameFinished()) return;
  show(matches >= 7 ? "combo_7" : matches >= 5 ? "combo_5" : "combo_3");
}

}  // namespace ravelo
