#include "screens/mail/MailGroupSB.h"

#include <memory>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/locale/Locale.h"
#include "engine/start/Message.h"
#include "platform/text/TextField.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/friends/FriendIcon.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

MailGroupSB::MailGroupSB(MailGroup group)
    : UISpriteSB("mail_list_icon"),
      _group(std::move(group)),
      _acceptButton(getDialogElement<Container>("btn_accept")),
      _sendButton(getDialogElement<Container>("btn_send")) {
  const bool isGift = _group.kind == MailGroup::Kind::GIFT;
  _acceptButton.setVisible(isGift);
  _sendButton.setVisible(!isGift);
  _acceptButton.addEventListener(SBButton::CLICK, listener(&MailGroupSB::accept));
  _sendButton.addEventListener(SBButton::CLICK, listener(&MailGroupSB::sendHelp));
  UIContainerSB::animationButton(*(isGift ? _acceptButton : _sendButton).container());
  showSenders();
  showText();
}

void MailGroupSB::showSenders() {
  for (std::size_t i = 0; i < MailGroup::MOST; ++i) {
    const auto place = getDialogElement<Container>("user_" + std::to_string(i + 1));
    const auto sender = i < _group.mails.size() ? SocialNetwork::getUser(_group.mails[i].from) : nullptr;
    place->setVisible(sender != nullptr);
    if (!sender) continue;
    const auto photo = place->childNamed("photo");
    place->replaceChild(*photo, std::make_shared<FriendIcon>(sender, photo->width(), photo->height()));
  }
}

void MailGroupSB::showText() {
  const auto others = static_cast<double>(_group.mails.size() - 1);
  const auto words = Locale::T("friends");
  const std::string kind = _group.mails.front().type == UserMail::TYPE_HELP_REQUEST ? "help" : "gift";
  Value values = _group.mails.front().tokensValues.clone();
  if (!values.isMap()) values = Value::map();
  values.set("amount", _group.amount());
  values.set("amount_friends", others);
  values.set("friends", Locale::declOfNum(others, Text::split(words, "|")));
  if (!values.has("friends_name")) values.set("friends_name", friendsName());
  const auto* count = others == 0 ? "_one" : others == 1 ? "_two" : "_several";
  Locale::applyText(*getDialogElement<TextField>("message"),
                    Locale::replaceTokens(Locale::T("messages_" + kind + count), values));
}

// "..." until the network has told it.
std::string MailGroupSB::friendsName() {
  const auto sender = SocialNetwork::getUser(_group.mails.front().from);
  if (!sender) return {};
  if (!sender->FirstName().empty()) return sender->FirstName();
  sender->FirstName.changed.addListener(*this, &MailGroupSB::showText);
  return "...";
}

void MailGroupSB::accept() {
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK);
  if (!_group.accept()) Message::showMessage("max_lives_description");
}

void MailGroupSB::sendHelp() {
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK);
  _group.sendHelp();
}

}  // namespace ravelo
