#include "screens/mail/MapPanelsRightSB.h"

#include <algorithm>
#include <string>

#include "account/boosters/UserBoosters.h"
#include "account/friends/ViralManager.h"
#include "account/lives/Lives.h"
#include "account/mail/Inbox.h"
#include "account/mail/MailGroup.h"
#include "board/view/Assets.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/FwEventType.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Image.h"
#include "platform/display/Quad.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/mail/MailGroupSB.h"
#include "screens/mail/MailListSB.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"
#include "ui/text/MoneyField.h"

namespace ravelo {

namespace {

constexpr double X_POSITION_HIDE = 540, X_POSITION_SHOW = 0;  // from its place in the document
constexpr double HIDE_TIME = 0.2, SHOW_TIME = 0.3, FLIGHT_TIME = 0.5, POP_TIME = 0.3;  // seconds

// The one that friends give each other.
std::string giftBooster() {
  return CommonVariables::PowerUps()[0]["code"].toText();
}

}  // namespace

MapPanelsRightSB::MapPanelsRightSB() : UIContainerSB("map_panels_right_h", MODAL) {
  soundShow = soundHide = "";
  showTime = hideTime = 0;
}

MapPanelsRightSB::~MapPanelsRightSB() = default;

void MapPanelsRightSB::initialize() {
  setVisible("btn_message|map_button_bg_idle", false);
  setVisible("btn_map", false);
  onClick("btn_message|map_btn_message", [this] { openMessageMenu(!_isOpened); });
  animationButton(*getDialogElement("btn_message|map_btn_message"));

  auto& invite = onClick("btn_invite", [] { ViralManager::invite(); });
  if (Settings::FB_ENABLED()) {
    animationButton(*getDialogElement("btn_invite"));
  } else {
    invite.setEnabled(false);
    setText("btn_invite|invite", Locale::T("COMING_SOON"));
  }

  const auto list = getDialogElement<ScrollContainer>("message_list");
  _mailList = std::make_unique<MailListSB>(list, [this](const MailGroupSB& gift) { collect(gift); });
  _listHeight = list->height();
  _inviteY = getDialogElement("btn_invite")->y();
  stretch();
  CommonVariables::UsersMessages().changed.addListener(*this, &MapPanelsRightSB::showCount);
  showCount();
  MoneyField::initField(getDialogElement<TextField>("stock|coins|count"));
  setPicture("stock|boosters|icon", Assets::getBoosterIcon(giftBooster()));
  Lives::instance().changed.addListener(*this, &MapPanelsRightSB::showStock);
  Framework::addEventListener(ApplicationEventType::UPDATE_BOOSTERS_COUNT,
                              listener(&MapPanelsRightSB::showStock));
  showStock();

  _isOpened = false;
  _slide = 0;
  slideTo(X_POSITION_HIDE);
  dialog()->modalFon()->setVisible(false);
  onTouchBeside([this] { closeMenu(); });
  Framework::addEventListener(FwEventType::BACK_KEY_PRESSED, listener(&MapPanelsRightSB::closeMenu));
}

void MapPanelsRightSB::onHide() {
  if (_isOpened) ButtonSettingsSB::getInstance().setDisable(false);
}

void MapPanelsRightSB::onHideCompleted() {
  _mailList.reset();
}

void MapPanelsRightSB::openMessageMenu(bool open) {
  if (!MC() || _isOpened == open) return;
  _isOpened = open;
  dialog()->modalFon()->setVisible(open);
  changePlaceWithSettings();
  ButtonSettingsSB::getInstance().setDisable(open);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS,
                     open ? SoundNames::SETTINGS_OPEN : SoundNames::SETTINGS_CLOSE);
  const double from = _slide, to = open ? X_POSITION_SHOW : X_POSITION_HIDE;
  auto& clock = frames();
  clock.removeTweens(*MC());
  clock.tween(*MC(), open ? SHOW_TIME : HIDE_TIME, open ? Ease::IN : Ease::OUT)
      ->onUpdate([=, this](double progress) { slideTo(from + (to - from) * progress); })
      .onComplete([this, open] { open ? _mailList->show() : _mailList->hide(); });
}

// Whichever of the two is open shades the other one's key.
void MapPanelsRightSB::changePlaceWithSettings() {
  const auto& settings = ButtonSettingsSB::getInstance().dialog();
  auto* scene = dialog()->parent();
  if (!scene || settings->parent() != scene) return;
  const int place = scene->indexOf(*settings);
  if ((scene->indexOf(*dialog()) < place) == _isOpened) scene->setChildIndex(*dialog(), place);
}

void MapPanelsRightSB::slideTo(double x) {
  MC()->setX(MC()->x() - _slide + x);
  _slide = x;
}

void MapPanelsRightSB::showCount() {
  const auto groups = MailGroup::of(CommonVariables::UsersMessages().list());
  std::ptrdiff_t count = 0;
  for (const auto& group : groups)
    count += std::ranges::count_if(group.mails,
                                   [](const Mail& mail) { return mail.type != UserMail::TYPE_MESSAGE; });
  setText("btn_message|TEXT_COUNT_MESSAGE", std::to_string(count));
  setVisible("btn_message|TEXT_COUNT_MESSAGE", count > 0);
  setVisible("btn_message|map_counter_bg", count > 0);
  setVisible("txt_empty", groups.empty());
}

// The open panel covers what the map shows of it.
void MapPanelsRightSB::showStock() {
  setText("stock|life|count", std::to_string(Lives::instance().count()));
  setText("stock|boosters|count", std::to_string(UserBoosters::getCountByName(giftBooster())));
}

// A gift flies from its row to the others of its kind.
void MapPanelsRightSB::collect(const MailGroupSB& gift) {
  const auto icon = getDialogElement<Image>("stock|" + gift.group().mails.front().currency + "|icon");
  const auto key = gift.getDialogElement("btn_accept");
  if (!icon || !key) return;
  const auto from = key->boundsIn(*MC()).center(), to = icon->boundsIn(*MC()).center();
  const auto flying = MC()->addChild(std::make_shared<Image>(icon->texture()));
  flying->setTouchable(false);
  flying->setPivot(flying->width() / 2, flying->height() / 2);
  flying->setScale(icon->boundsIn(*MC()).width / flying->width());
  flying->setPosition(from.x, from.y);
  auto& clock = frames();
  clock.tween(*flying, FLIGHT_TIME, Ease::IN_OUT)
      ->to(Property::X, to.x)
      .to(Property::Y, to.y)
      .onComplete(icon->alive([&clock, flying, &target = *icon, size = icon->scale()] {
        flying->removeFromParent(true);
        clock.removeTweens(target);
        clock.tween(target, POP_TIME, Ease::OUT)->from(Property::SCALE, size * 1.4, size);
      }));
}

void MapPanelsRightSB::onResize() {
  UIContainerSB::onResize();
  stretch();
}

// The scene may be higher than the document.
void MapPanelsRightSB::stretch() {
  for (const auto* part : {"message_panel_back", "border_left", "border_right"})
    getDialogElement("body|" + std::string(part))->setHeight(Settings::SCENE_HEIGHT());
  const double more = Settings::SCENE_HEIGHT() - Settings::APP_HEIGHT();
  _mailList->setListHeight(_listHeight + more);
  getDialogElement("btn_invite")->setY(_inviteY + more);
}

}  // namespace ravelo
