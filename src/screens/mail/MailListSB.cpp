#include "screens/mail/MailListSB.h"

#include <algorithm>
#include <utility>

#include "account/mail/MailGroup.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "platform/time/FrameClock.h"
#include "screens/mail/MailGroupSB.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double FADE_TIME = 0.12, CLOSE_TIME = 0.16;  // seconds

// The gap closes a little later: a second touch must not meet the next row's button.
void takeOut(const std::shared_ptr<MailGroupSB>& row) {
  if (row->group().kind == MailGroup::Kind::GIFT)
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::COLLECT_AWARD);
  row->setTouchable(false);
  auto& clock = frames();
  clock.tween(*row, FADE_TIME)->to(Property::ALPHA, 0);
  clock.tween(*row, CLOSE_TIME, Ease::IN_OUT)->delay(FADE_TIME).to(Property::SCALE_Y, 0).onComplete([row] {
    row->removeFromParent(true);
  });
}

}  // namespace

MailListSB::MailListSB(std::shared_ptr<ScrollContainer> list, Taken whenTaken)
    : _list(std::move(list)), _whenTaken(std::move(whenTaken)) {
  CommonVariables::UsersMessages().changed.addListener(*this, &MailListSB::update);
}

void MailListSB::show() {
  _isShown = true;
  update();
}

void MailListSB::hide() {
  _isShown = false;
  _rows.clear();
  _list->removeChildren(true);
}

// What hasn't changed stays where it is: a finger may be on it.
void MailListSB::update() {
  if (!_isShown) return;
  const auto& inbox = CommonVariables::UsersMessages().list();
  Rows rows;
  for (auto& group : MailGroup::of(inbox)) {
    const auto known = std::ranges::find_if(_rows, [&](const auto& row) { return row->group() == group; });
    rows.push_back(known == _rows.end() ? std::make_shared<MailGroupSB>(std::move(group)) : *known);
  }
  const auto isListed = [&](const auto& row) { return std::ranges::find(rows, row) != rows.end(); };
  for (const auto& row : _rows) {
    if (isListed(row)) continue;
    const auto& mails = row->group().mails;
    const auto left = std::ranges::count_if(
        mails, [&](const Mail& mail) { return std::ranges::find(inbox, mail.id, &Mail::id) != inbox.end(); });
    if (row->group().kind == MailGroup::Kind::GIFT && left < std::ssize(mails)) _whenTaken(*row);
    if (left == 0)
      takeOut(row);
    else
      row->removeFromParent(true);
  }
  int place = 0;
  for (const auto& row : rows) {
    while (place < _list->childCount() && !isListed(_list->childAt(place)))
      ++place;  // on its way out
    if (row->parent())
      _list->setChildIndex(*row, place++);
    else
      _list->addChildAt(row, place++);
  }
  _rows = std::move(rows);
}

}  // namespace ravelo
