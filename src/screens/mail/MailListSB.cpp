#include "screens/mail/MailListSB.h"

#include <utility>

#include "account/mail/MailGroup.h"
#include "engine/core/CommonVariables.h"
#include "screens/mail/MailGroupSB.h"

namespace ravelo {

MailListSB::MailListSB(std::shared_ptr<ScrollContainer> list) : _list(std::move(list)) {
  CommonVariables::UsersMessages().changed.addListener(*this, &MailListSB::update);
}

void MailListSB::show() {
  _isShown = true;
  update();
}

void MailListSB::hide() {
  _isShown = false;
  _list->removeChildren(true);
}

void MailListSB::update() {
  if (!_isShown) return;
  _list->removeChildren(true);
  for (auto& group : MailGroup::of(CommonVariables::UsersMessages().list()))
    _list->addChild(std::make_shared<MailGroupSB>(std::move(group)));
}

}  // namespace ravelo
