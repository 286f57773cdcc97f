#include "screens/start_end/ScoreList.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkPool.h"
#include "account/friends/ViralManager.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/JsonUtil.h"
#include "base/Text.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "engine/transport/HttpChecker.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Image.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/friends/FriendIcon.h"

namespace ravelo {

namespace {

constexpr int MEDALS = 3;

void setText(const UISpriteSB& row, std::string_view field, std::string_view text) {
  if (const auto element = row.getDialogElement<TextField>(field)) Locale::applyText(*element, text);
}

std::shared_ptr<Node> makeRow(std::string_view document, int place, const std::shared_ptr<FwUser>& user,
                              std::string_view name, int score) {
  const auto row = std::make_shared<UISpriteSB>(document);
  setText(*row, "TXT_SCORE", Text::grouped(score));
  setText(*row, "TXT_NAME", name);
  setText(*row, "TXT_PLACE", place > MEDALS ? std::to_string(place) : "");
  if (const auto medal = row->getDialogElement<Image>("mike")) {
    medal->setVisible(place <= MEDALS);
    if (place <= MEDALS)
      medal->fitTexture(Framework::assetManager().getTexture(Assets::getMikeByPlace(place)));
  }
  if (const auto frame = row->getDialogElement("PHOTO")) {
    const auto photo = std::make_shared<FriendIcon>(user, frame->width(), frame->height());
    photo->setPosition(frame->x(), frame->y());
    frame->parent()->replaceChild(*frame, photo);
  }
  return row;
}

std::vector<ScoreListSB::Entry> readFriends(const Value& answer) {
  std::vector<ScoreListSB::Entry> friends;
  if (!answer.has("level")) return friends;
  for (const Value& entry : answer["friends"].items())
    friends.push_back({entry["idExternal"].toText(), entry["score"].toInt()});
  std::ranges::stable_sort(friends, std::greater(), &ScoreListSB::Entry::score);
  return friends;
}

}  // namespace

ScoreListSB::ScoreListSB(std::shared_ptr<ScrollContainer> container, const LevelInfo& level, const Rows& rows)
    : _container(container), _level(level.level), _starPoints(level.starPoints), _rows(rows) {
  if (!Settings::FB_ENABLED() || !HttpChecker::connectionAvailable()) {
    build({});
    return;
  }
  auto friends = Value::list();
  for (const auto& id : Friends::inAppFriends())
    friends.push(id);
  const auto show = alive([this](const Value& answer) { build(readFriends(answer)); });
  Application::askLobby(
      "get_4_best_scores",
      Value::map({{"level", std::to_string(_level)}, {"friends", JsonUtil::encode(friends)}}), show, show);
}

std::vector<ScoreListSB::Entry> ScoreListSB::merge(std::vector<Entry> friends, const Entry& player,
                                                   const std::vector<int>& starPoints) {
  // Behind the one that was put in before.
  auto from = std::size_t{0};
  const auto insert = [&](const Entry& entry) {
    const auto start = friends.begin() + static_cast<std::ptrdiff_t>(from);
    const auto place =
        std::find_if(start, friends.end(), [&](const Entry& one) { return one.score <= entry.score; });
    const auto made = friends.insert(place, entry);
    from = static_cast<std::size_t>(made - friends.begin()) + 1;
  };
  std::erase_if(friends, [&](const Entry& entry) { return entry.id == player.id; });
  if (player.score > 0) insert(player);
  from = 0;
  for (std::size_t star = starPoints.size(); star-- > 0;)
    insert({"bot_" + std::to_string(star + 1), starPoints[star]});
  return friends;
}

void ScoreListSB::build(std::vector<Entry> friends) {
  const auto container = _container.lock();
  if (!container) return;
  const auto me = Framework::user().ExternalID();
  int place = 0;
  for (const Entry& entry :
       merge(std::move(friends), {me, Userlevels::getLevelById(_level).score}, _starPoints)) {
    ++place;
    if (entry.score <= 0) continue;
    const bool isMine = entry.id == me;
    if (!Friends::isBotId(entry.id)) SocialNetworkPool::addIDToPool(entry.id);
    const auto user = SocialNetwork::getUser(entry.id);
    const auto name = isMine ? Locale::T("HIGHSCORES_BUTTON_I") : user ? user->FirstName() : "";
    const auto row = makeRow(isMine ? _rows.mine : _rows.other, place, user, name, entry.score);
    if (isMine) _myRow = row;
    container->addChild(row);
  }
  container->arrange();
  frames().delayCall(1, alive([this] { tryToScroll(); }));
}

void ScoreListSB::scrollingToUser() {
  _mayScroll = true;
  tryToScroll();
}

void ScoreListSB::tryToScroll() {
  const auto container = _container.lock();
  const auto row = _myRow.lock();
  if (!_mayScroll || !container || !row) return;
  _mayScroll = false;
  const double top = row->y(), bottom = top + row->height(), height = container->ownBounds().height;
  if (top < 0 || bottom > height) container->scrollTo(container->position() + top);
}

ScorePanelSB::ScorePanelSB(const LevelInfo& level)
    : UISpriteSB("highscore_list_h"), _invite(getDialogElement<Container>("BTN_CONNECT")) {
  _list = std::make_unique<ScoreListSB>(getDialogElement<ScrollContainer>("scroll_container"), level,
                                        ScoreListSB::SMALL);
  _list->scrollingToUser();
  if (Settings::FB_ENABLED()) {
    UIContainerSB::animationButton(*_invite.container());
    _invite.addEventListener(SBButton::CLICK, listener([](const Event&) { ViralManager::invite(); }));
  } else {
    _invite.setEnabled(false);
    setText(*this, "BTN_CONNECT|invite", Locale::T("COMING_SOON"));
  }
}

}  // namespace ravelo
