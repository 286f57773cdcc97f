/*
 * Fills a dialog with friends to check and sends something to those who were chosen. A Purpose
 * supplies the document, the title, the source of friends and the way to send, so the pickers
 * differ only in that constant. initialize() asks for permission, then either lists the friends or
 * loads them behind a preloader. Search, tabs and loading all end in updateList(), which rebuilds
 * the rows, and onSelected() then brings the buttons in line with the check marks. send() closes
 * the dialog and hands the chosen ids to sendTo(), which works through them in batches.
 */
#include "screens/friends/FriendPickers.h"

#include <algorithm>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/PermissionsManager.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/start/LoaderClip.h"
#include "engine/start/Message.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"
#include "ui/friends/FriendIcon.h"
#include "ui/layout/UISpriteSB.h"

namespace ravelo {

namespace {

using Ids = MenuFriendsSB::Ids;
using Purpose = MenuFriendsSB::Purpose;

// Signed, because std::min in sendTo compares it with std::ssize and needs both arguments to be of
// one type.
constexpr std::ptrdiff_t MAX_SEND = 49;
constexpr int LOADING_TIME = 15000;  // milliseconds
constexpr std::size_t COLUMNS = 2;
constexpr double COLUMN_WIDTH = 230;

// Takes its list by value: the erasing happens in a copy, and the lists that Friends hands out
// stay as they are. The order of those who remain is kept.
Ids without(Ids ids, const Ids& others) {
  std::erase_if(ids, [&](const auto& id) { return std::ranges::find(others, id) != others.end(); });
  return ids;
}

constexpr std::string_view TAB_ALL = "tab_all", TAB_GAME = "tab_game";

const Ids& friendsOf(bool all) {
  return all ? Friends::allFriends() : Friends::inAppFriends();
}

// The purposes must be objects of static lifetime. The dialog keeps a reference to its own, and
// the callbacks in sendTo still use it between batches, when the dialog may be gone.
constexpr Purpose SEND_LIVES{"dialog_request_friends", "send_lives_title",
                             [](bool all) { return without(friendsOf(all), Friends::giftedFriends()); },
                             [](const Ids& ids, std::function<void()> next) {
                               MessageCenter::sendGift(
                                   ids, UserMail::CURRENCY_LIFE, 1, [next](const Ids&) { next(); },
                                   MessageCenter::Route::NETWORK_THEN_GAME);
                             }};
constexpr Purpose ASK_LIVES{"dialog_request_friends", "ask_lives_title",
                            [](bool all) { return without(friendsOf(all), Friends::helpRequestedFriends()); },
                            [](const Ids& ids, std::function<void()> next) {
                              MessageCenter::sendHelpRequest(
                                  ids, UserMail::CURRENCY_LIFE, 1, [next](const Ids&) { next(); },
                                  MessageCenter::Route::NETWORK_THEN_GAME);
                            }};
// Ignores the flag, so the choice of tab makes no difference to who can be invited.
constexpr Purpose INVITE{"dialog_invite_friends", "invite_friends_title",
                         [](bool) { return without(Friends::notInAppFriends(), Friends::invitedFriends()); },
                         [](const Ids& ids, std::function<void()> next) { ViralManager::invite(ids, next); }};

// The dialog has gone by then.
void sendTo(const Purpose& purpose, const Ids& ids, const std::function<void()>& whenSent) {
  if (ids.empty()) return;
  // With 120 ids the first call sends 49 and keeps 71, the second sends 49 and keeps 22, the third
  // sends 22, and the fourth finds an empty list and ends the chain. Each batch waits for the
  // callback of the one before. Only the first carries whenSent, the others get an empty function,
  // so it runs at most once, and not at all if nobody was chosen.
  const auto end = ids.begin() + std::min(MAX_SEND, std::ssize(ids));
  purpose.send({ids.begin(), end}, [&purpose, whenSent, others = Ids(end, ids.end())] {
    if (whenSent) whenSent();
    sendTo(purpose, others, {});
  });
}

}  // namespace

MenuFriendsSB::MenuFriendsSB(const Purpose& purpose, std::function<void()> whenSent)
    : UIContainerSB(purpose.document, MODAL), _purpose(purpose), _whenSent(std::move(whenSent)) {}
MenuSendLivesSB::MenuSendLivesSB(std::function<void()> whenSent)
    : MenuFriendsSB(SEND_LIVES, std::move(whenSent)) {}
MenuAskLivesSB::MenuAskLivesSB(std::function<void()> whenSent)
    : MenuFriendsSB(ASK_LIVES, std::move(whenSent)) {}
MenuInviteFriendsSB::MenuInviteFriendsSB(std::function<void()> whenSent)
    : MenuFriendsSB(INVITE, std::move(whenSent)) {}

void MenuFriendsSB::initialize() {
  setText("title|txt_title", Locale::T(_purpose.title));
  onClick("btn_send", &MenuFriendsSB::send).setEnabled(false);
  _search = getDialogElement<TextInput>("search|input");
  _search->addEventListener(TextInput::CHANGED, listener(&MenuFriendsSB::updateList));
  _checkAll = getDialogElement<CheckBox>("select_all");
  _checkAll->addEventListener(CheckBox::CHANGED, listener(&MenuFriendsSB::selectAll));
  for (const auto tab : {TAB_ALL, TAB_GAME})
    if (getDialogElement(tab)) onClick(tab, [this, tab] { onTab(tab); });
  // Called directly because onTab() refuses to switch until the friends are loaded. The first list
  // therefore holds only friends who play, where the purpose tells them apart.
  activateTab(TAB_GAME);
  // The answer may come after the dialog has closed, hence alive(). Without the permission nothing
  // is loaded.
  PermissionsManager::requestPermission("user_friends", alive([this](bool isGranted) {
                                          if (!isGranted) return;
                                          Friends::friendsLoaded() ? onFriendsLoaded() : load();
                                        }));
}

// Loading.

void MenuFriendsSB::load() {
  showPreloader();
  // Both listeners are in place before the loading starts, so an answer that comes at once is not
  // missed.
  SocialNetwork::addEventListener(SocialNetworkEvents::INTERNAL_FRIENDS_DATA_READY,
                                  listener(&MenuFriendsSB::onFriendsLoaded));
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED,
                                  listener(&MenuFriendsSB::onFriendsLoadFailed));
  Friends::loadFriendsInfo();
}

void MenuFriendsSB::onFriendsLoaded() {
  hidePreloader();
  _isLoadComplete = true;
  updateList();
}

void MenuFriendsSB::onFriendsLoadFailed() {
  // Both the failure event and the timer lead here, and _loader decides which counts. The first to
  // arrive clears it through hidePreloader(), so the error appears once, and a failure reported
  // after a successful load is ignored.
  if (!_loader) return;
  hidePreloader();
  hide();
  Message::showError("error_description");
}

void MenuFriendsSB::showPreloader() {
  const auto list = getDialogElement("friend_list");
  // The loader becomes a child of MC(), not of the list, so the middle is measured in the
  // coordinates of MC().
  const Point middle = list->boundsIn(*MC()).center();
  _loader = MC()->addChild(std::make_shared<LoaderClip>());
  _loader->setPosition(middle.x, middle.y);
  _loaderTimeout = Run::device().timers().callAfter(LOADING_TIME, alive([this] { onFriendsLoadFailed(); }));
  setEnabled(false);
}

void MenuFriendsSB::hidePreloader() {
  if (!_loader) return;
  std::exchange(_loader, nullptr)->removeFromParent(true);
  Run::device().timers().cancel(_loaderTimeout);
  // This enables the send button too, whatever is checked. onFriendsLoaded() calls updateList()
  // afterwards, and onSelected() sets the button by the check marks again.
  setEnabled(true);
}

void MenuFriendsSB::setEnabled(bool enabled) {
  _search->setEditable(enabled);
  _checkAll->setEnabled(enabled);
  for (const auto key : {TAB_ALL, TAB_GAME, std::string_view("btn_send")})
    if (auto* found = button(key)) found->setEnabled(enabled);
}

// Tabs. Not every picker has them.

void MenuFriendsSB::onTab(std::string_view tab) {
  // The tab has to change before updateList(), which reads _activeTab to choose the friends.
  if (!_isLoadComplete || tab == _activeTab) return;
  activateTab(tab);
  _search->setText("");
  updateList();
}

void MenuFriendsSB::activateTab(std::string_view active) {
  constexpr Color PALE_TAB_TEXT = 0xC12E13;
  // A view without a copy is enough, as the tabs passed in are the constants TAB_ALL and TAB_GAME,
  // which view string literals.
  _activeTab = active;
  for (const auto tab : {TAB_ALL, TAB_GAME}) {
    const bool isActive = tab == active;
    const std::string path(tab);
    setVisible(path + "|active_tab", isActive);
    setVisible(path + "|unactive_tab", !isActive);
    if (const auto text = getDialogElement<TextField>(path + "|text"))
      text->setColor(isActive ? WHITE : PALE_TAB_TEXT);
  }
}

// The list.

// Those whose names hold what was searched for.
void MenuFriendsSB::updateList() {
  setVisible("search|prompt", _search->text().empty());
  // Upper case on both sides makes the search blind to case, and outer blanks don't count: " li "
  // looks for "LI". An empty mask is found in every name, so it lists everybody whom SocialNetwork
  // knows.
  const auto mask = Text::toUpper(Text::trim(_search->text()));
  std::vector<std::pair<std::string, std::shared_ptr<FwUser>>> found;
  for (const auto& id : _purpose.friends(_activeTab == TAB_ALL))
    if (const auto user = SocialNetwork::getUser(id);
        user && Text::toUpper(user->FullName()).find(mask) != std::string::npos)
      found.emplace_back(user->FullName(), user);
  std::ranges::stable_sort(found, {}, [](const auto& entry) { return entry.first; });

  const auto list = getDialogElement<ScrollContainer>("friend_list");
  list->removeChildren(true);
  _rows.clear();
  std::shared_ptr<Container> line;
  for (const auto& [name, user] : found) {
    // The rows made so far give the column, which is why _rows is cleared first. Five friends make
    // three lines: columns 0 and 1 twice, then a single 0. The second column starts at x = 230.
    const auto column = _rows.size() % COLUMNS;
    if (column == 0) line = list->addChild(std::make_shared<Container>());
    const auto icon = line->addChild(std::make_shared<UISpriteSB>("invite_friend_icon"));
    icon->setX(static_cast<double>(column) * COLUMN_WIDTH);
    const auto check = icon->getDialogElement<CheckBox>("check");
    const auto photo = check->childNamed("photo");
    const auto portrait = std::make_shared<FriendIcon>(user, photo->width(), photo->height());
    portrait->setPosition(photo->x(), photo->y());
    check->replaceChild(*photo, portrait);
    Locale::applyText(*check->childNamed<TextField>("name"), name);
    // New rows follow "select_all", so a search or a change of tab drops marks that were set one
    // by one. The mark is set before the listener is added, and onSelected() can't run on a
    // half-built list.
    check->setChecked(_checkAll->isChecked());
    check->addEventListener(CheckBox::CHANGED, listener(&MenuFriendsSB::onSelected));
    _rows.push_back({user->ExternalID(), check});
  }
  onSelected();
}

void MenuFriendsSB::selectAll() {
  // Reaches only the rows now listed; friends whom the search has filtered out are not chosen.
  for (const auto& row : _rows)
    row.check->setChecked(_checkAll->isChecked());
  onSelected();
}

void MenuFriendsSB::onSelected() {
  const auto isChosen = [](const Row& row) { return row.check->isChecked(); };
  button("btn_send")->setEnabled(std::ranges::any_of(_rows, isChosen));
  // The box shows whether all rows are checked. An empty list is left out because all_of is true
  // for it, and a search without results would check the box.
  if (!_rows.empty()) _checkAll->setChecked(std::ranges::all_of(_rows, isChosen));
}

void MenuFriendsSB::send() {
  Ids chosen;
  for (const auto& row : _rows)
    if (row.check->isChecked()) chosen.push_back(row.uid);
  hide();
  sendTo(_purpose, chosen, _whenSent);
}

}  // namespace ravelo
