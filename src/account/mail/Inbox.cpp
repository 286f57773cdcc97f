#include "account/mail/Inbox.h"

#include <algorithm>
#include <iterator>

#include "account/friends/SocialNetworkPool.h"
#include "base/ObjectUtils.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"

namespace ravelo {

namespace {

// What its text names. Servers may leave out what the mail says anyway.
Value valuesOf(const Value& message) {
  auto values = message["tokensValues"].isMap() ? message["tokensValues"].clone() : Value::map();
  if (message["actions"].has("currency")) values.set("currency", message["actions"]["currency"]);
  if (message["from"].text() == UserMail::FROM_GAME) values.set("friends_name", "t|NAME_OF_GAME");
  return values;
}

Mail read(const Value& message) {
  const Value& brings = message["actions"];
  return {.id = message["id"].leadingInt(),
          .type = message["type"].toText(),
          .from = message["from"].toText(),
          .currency = brings["currency"].toText(),
          .amount = brings["amount"].leadingInt(),
          .isRead = message["readed"].looselyEquals(1),
          .tokensValues = valuesOf(message)};
}

}  // namespace

void Inbox::replace(const Value& answer) {
  std::vector<Mail> list;
  for (const Value& message : ObjectUtils::getValues(answer)) {
    auto mail = read(message);
    if (_done.contains(mail.id)) continue;
    if (mail.from != UserMail::FROM_GAME) SocialNetworkPool::addIDToPool(mail.from);
    list.push_back(std::move(mail));
  }
  const bool hasChanged = list != _list;
  _list = std::move(list);
  tell(hasChanged);
}

std::vector<Mail> Inbox::remove(const std::set<int>& ids) {
  _done.insert(ids.begin(), ids.end());
  const auto removed = std::stable_partition(_list.begin(), _list.end(),
                                             [&](const Mail& mail) { return !ids.contains(mail.id); });
  std::vector<Mail> mails(std::make_move_iterator(removed), std::make_move_iterator(_list.end()));
  _list.erase(removed, _list.end());
  tell(!mails.empty());
  return mails;
}

void Inbox::markAsRead(int id) {
  const auto mail = std::ranges::find(_list, id, &Mail::id);
  if (mail != _list.end()) mail->isRead = true;
}

void Inbox::tell(bool hasChanged) {
  if (hasChanged) changed.brodcaste();
  Framework::dispatchEventWith(FwEventType::MESSAGES_UPDATED);
}

}  // namespace ravelo
