#include "screens/mail/MailGroupSB.h"

#include <memory>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/start/Message.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/text/TextField.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/friends/FriendIcon.h"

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
  if (const auto sender = SocialNetwork::getUser(_group.mails.front().from))
    sender->FirstName.changed.addListener(*this, &MailGroupSB::showText);
}

void MailGroupSB::showSenders() {
  const auto senders = _group.senders();
  for (std::size_t i = 0; i < MailGroup::MOST; ++i) {
    const auto place = getDialogElement<Container>("user_" + std::to_string(i + 1));
    const std::string from = i < senders.size() ? senders[i] : "";
    const auto sender = SocialNetwork::getUser(from);
    const auto photo = place->childNamed<Image>("photo");
    place->setVisible(sender || from == UserMail::FROM_GAME);
    if (sender)
      place->replaceChild(*photo, std::make_shared<FriendIcon>(sender, photo->width(), photo->height()));
    else
      photo->fitTexture(Framework::assetManager().getTexture("avatar_lion"));
  }
}

void MailGroupSB::showText() {
  const auto others = static_cast<double>(_group.senders().size() - 1);
  const auto words = Locale::T("friends");
  const std::string kind = _group.mails.front().type == UserMail::TYPE_HELP_REQUEST ? "help" : "gift";
  Value values = _group.mails.front().tokensValues.clone();
  if (!values.isMap()) values = Value::map();
  values.set("amount", _group.amount());
  values.set("currency", _group.mails.front().currency);
  values.set("amount_friends", others);
  values.set("friends", Locale::declOfNum(others, Text::split(words, "|")));
  // "..." until the network has told the name. Whatever that is, it is no token.
  constexpr std::string_view NAME = "friends_name";
  const std::string& from = _group.mails.front().from;
  if (from == UserMail::FROM_GAME) values.set(NAME, "t|NAME_OF_GAME");
  const auto sender = SocialNetwork::getUser(from);
  const std::string firstName(sender ? Text::trim(sender->FirstName()) : "");
  if (!firstName.empty())
    values.erase(NAME);
  else if (!values.has(NAME))
    values.set(NAME, "...");
  const auto* count = others == 0 ? "_one" : others == 1 ? "_two" : "_several";
  const auto text = Locale::replaceTokens(Locale::T("messages_" + kind + count), values);
  Locale::applyText(*getDialogElement<TextField>("message"),
                    Text::replaceAll(text, "{friends_name}", firstName));
}

// Meanwhile its button waits; a row that was answered is on its way out by then.
void MailGroupSB::accept() {
  if (!_group.accept(alive([this] { _acceptButton.setEnabled(isTouchable()); })))
    return Message::showMessage("max_lives_description");
  _acceptButton.setEnabled(false);
}

void MailGroupSB::sendHelp() {
  _group.sendHelp(alive([this] { _sendButton.setEnabled(isTouchable()); }));
  _sendButton.setEnabled(false);
}

}  // namespace ravelo
