#include "screens/start_end/MenuLevelWonSB.h"

#include <string>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "base/Text.h"
#include "board/effects/ParticleFactory.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "match3/level/LevelInfo.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Container.h"
#include "platform/display/Quad.h"
#include "platform/time/FrameClock.h"
#include "screens/game/GameField.h"
#include "screens/start_end/ScoreList.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double KEYS_TIME = 2;  // until they can be pressed
constexpr const char* KEYS[] = {"btn_next", "btn_retry", "top_panel|btn_close"};
constexpr double STAR_INTERVAL = 1.2;  // seconds
constexpr Color HARD_GROUND = 0x9B28D5;
constexpr double RAYS_TURN = 60;  // seconds
constexpr double TURN = 6.283185307;

std::string starPath(int star, std::string_view part) {
  return "top_panel|star" + std::to_string(star) + "_" + std::string(part);
}

}  // namespace

MenuLevelWonSB::MenuLevelWonSB(const LevelEnd& end, const LevelDialogs::Ways& ways)
    : LevelDialogSB("dialog_level_won_h", end.level, ways), _end(end) {
  soundShow = SoundNames::BONUS_END;
  soundHide = {};
}

MenuLevelWonSB::~MenuLevelWonSB() = default;

void MenuLevelWonSB::initialize() {
  if (!makeReady()) return;
  keepOpen(GameField::getInstance().light());
  SoundManager::stopAll(SoundManager::COLLECTION_MUSIC);

  showTitle("top_panel|title|txt_title");
  for (int star = 1; star <= 3; ++star)
    for (const auto* part : {"inner", "outer"})
      setVisible(starPath(star, part), false);
  _isLocked = true;  // again, after a shop that stood before it
  for (const auto* key : KEYS)
    if (const auto element = getDialogElement(key)) element->setAlpha(0);
  if (_info->hardLevel) dressHard();
  _scores = std::make_unique<ScoreListSB>(getDialogElement<ScrollContainer>("list"), *_info,
                                          ScoreListSB::LEADER_BOARD);

  onClick("btn_next", [this] {
    if (!_isLocked) leave(_ways.toNextLevel);
  });
  onClick("btn_retry", [this] {
    if (!_isLocked) play();
  });
  if (Settings::FB_ENABLED()) offerToFriends();

  if (const auto rays = getDialogElement("rays"))
    frames().tween(*rays, RAYS_TURN)->to(Property::ROTATION, TURN).repeat(0).ownedBy(*rays);
}

void MenuLevelWonSB::dressHard() {
  if (const auto ground = getDialogElement<Quad>("top_panel|back|body")) ground->setColor(HARD_GROUND);
  setTexture("top_panel|title|title_bg", "title_purple_bg");
  setTexture("top_panel|back|border_top", "small_purple_border_universal");
  setTexture("top_panel|back|border_bottom", "small_purple_border_top");
}

// The keys fade in, and can be pressed once they are there.
void MenuLevelWonSB::onShowCompleted() {
  if (!_info) return;
  const double time = KEYS_TIME - showTime;
  for (const auto* key : KEYS)
    if (const auto element = getDialogElement(key))
      frames().tween(*element, time, Ease::IN)->to(Property::ALPHA, 1).ownedBy(*element);
  frames().delayCall(time, alive([this] { begin(); }));
}

void MenuLevelWonSB::begin() {
  for (int star = 1; star <= _end.stars; ++star)
    showStar(star);
  for (const auto* key : {"btn_next", "btn_retry"})
    animationButton(*getDialogElement(key));
  _scores->scrollingToUser();
  _isLocked = false;
}

// It falls into its hole, foil flies up, and like a lamp that catches it begins to shine.
void MenuLevelWonSB::showStar(int star) {
  constexpr double FALLS_FROM = 2, FALL_TIME = 0.45, SHINES_AFTER = 0.7, SHINE_TIME = 1.4;
  const auto inner = getDialogElement(starPath(star, "inner")),
             outer = getDialogElement(starPath(star, "outer"));
  const auto air = getDialogElement<Container>("confetti");
  if (!inner || !outer || !air) return;
  const double wait = STAR_INTERVAL * (star - 1), scale = inner->scale();
  for (const auto& part : {inner, outer}) {
    part->setAlpha(0);
    part->setVisible(true);
  }
  frames()
      .tween(*inner, FALL_TIME, Ease::IN)
      ->to(Property::ALPHA, 1)
      .from(Property::SCALE, scale * FALLS_FROM, scale)
      .delay(wait)
      .ownedBy(*inner)
      .onStart([star] {
        SoundManager::play(SoundManager::COLLECTION_SOUNDS,
                           std::string(SoundNames::LEVEL_UP_STAR) + std::to_string(star),
                           {.instance = "parallel"});
      })
      .onComplete([&air = *air, place = Point{inner->x(), inner->y()}] {
        ParticleFactory::throwConfetti(air, place);
      });
  frames()
      .tween(*outer, SHINE_TIME, Ease::OUT_BOUNCE)
      ->to(Property::ALPHA, 1)
      .delay(wait + SHINES_AFTER)
      .ownedBy(*outer);
}

// Friends can be invited, and told.
void MenuLevelWonSB::offerToFriends() {
  onClick("btn_invite", [] { ViralManager::invite(); }).setVisible(true);
  onClick("btn_share", &MenuLevelWonSB::share).setVisible(true);
}

void MenuLevelWonSB::share() {
  button("btn_share")->setEnabled(false);
  for (const auto end : {SocialNetworkEvents::PUBLISH_STORY_SUCCESS, SocialNetworkEvents::PUBLISH_STORY_FAIL})
    SocialNetwork::addEventListener(end, listener(&MenuLevelWonSB::onShared));
  ViralManager::publishStory("games.celebrate", "victory",
                             Value::map({{"ref", "complete_level"},
                                         {"level", std::to_string(_end.level)},
                                         {"score", Text::grouped(_end.score)}}),
                             true);
}

// Once is enough; what has failed can be tried again.
void MenuLevelWonSB::onShared(const Event& event) {
  button("btn_share")->setEnabled(event.type == SocialNetworkEvents::PUBLISH_STORY_FAIL);
}

void MenuLevelWonSB::onBack() {
  if (!_isLocked) leave(_ways.toMap);
}

}  // namespace ravelo
