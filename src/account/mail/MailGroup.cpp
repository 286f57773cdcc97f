#include "account/mail/MailGroup.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <tuple>

#include "account/friends/SocialNetwork.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"

namespace ravelo {

namespace {

constexpr std::array CURRENCIES{UserMail::CURRENCY_BOOSTERS, UserMail::CURRENCY_COINS,
                                UserMail::CURRENCY_CREDITS, UserMail::CURRENCY_LIFE};

MailGroup::Kind kindOf(const Mail& mail) {
  const bool isGift = mail.type == UserMail::TYPE_GIFT || mail.type == UserMail::TYPE_HELP_RESPONSE;
  return isGift ? MailGroup::Kind::GIFT : MailGroup::Kind::HELP;
}

}  // namespace

int MailGroup::amount() const {
  return std::accumulate(mails.begin(), mails.end(), 0,
                         [](int sum, const Mail& mail) { return sum + mail.amount; });
}

std::vector<std::string> MailGroup::senders() const {
  std::vector<std::string> senders;
  for (const auto& mail : mails)
    if (std::ranges::find(senders, mail.from) == senders.end()) senders.push_back(mail.from);
  return senders;
}

std::vector<MailGroup> MailGroup::of(const std::vector<Mail>& inbox) {
  std::vector<MailGroup> groups;
  for (const auto kind : {Kind::GIFT, Kind::HELP})
    for (const auto currency : CURRENCIES) {
      std::vector<Mail> mails;
      std::ranges::copy_if(inbox, std::back_inserter(mails), [&](const Mail& mail) {
        return kindOf(mail) == kind && mail.currency == currency;
      });
      for (auto first = mails.begin(); first != mails.end();) {
        const auto last = first + std::min<std::ptrdiff_t>(MOST, mails.end() - first);
        groups.push_back({kind, {first, last}});
        first = last;
      }
    }
  std::ranges::stable_sort(groups, [](const MailGroup& left, const MailGroup& right) {
    return std::tuple(left.kind, right.mails.size()) < std::tuple(right.kind, left.mails.size());
  });
  return groups;
}

bool MailGroup::accept(std::function<void()> whenDone) const {
  const int room = CommonVariables::MainApp().MAX_LIVES_COUNT - Framework::user().Life();
  if (room <= 0) return false;
  std::vector<int> ids;
  for (const auto& mail : mails)
    if (static_cast<int>(ids.size()) < room) ids.push_back(mail.id);

  MessageCenter::handleMessages(ids, [whenDone = std::move(whenDone)](const std::vector<Mail>& accepted) {
    MessageCenter::Receivers senders;
    for (const auto& mail : accepted) {
      const auto sender = SocialNetwork::getUser(mail.from);
      if (sender && sender->Gift() == 1 && std::ranges::find(senders, mail.from) == senders.end())
        senders.push_back(mail.from);
    }
    if (!senders.empty()) MessageCenter::sendGift(senders, accepted.front().currency);
    if (whenDone) whenDone();
  });
  return true;
}

void MailGroup::sendHelp(std::function<void()> whenDone) const {
  std::vector<int> ids;
  for (const auto& mail : mails)
    ids.push_back(mail.id);
  MessageCenter::handleMessages(ids, [whenDone = std::move(whenDone)](const std::vector<Mail>& answered) {
    MessageCenter::Receivers senders;
    for (const auto& mail : answered) {
      const auto sender = SocialNetwork::getUser(mail.from);
      if (sender && (sender->Gift() == 1 || sender->HelpRequest() == 1)) senders.push_back(mail.from);
    }
    if (!senders.empty())
      MessageCenter::sendAppRequest(senders, UserMail::TYPE_GIFT, UserMail::CURRENCY_LIFE);
    if (whenDone) whenDone();
  });
}

}  // namespace ravelo
