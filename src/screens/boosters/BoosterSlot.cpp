/*
 * Keeps one slot's picture in step with the player's boosters. refresh() reads level, availability
 * and count anew and shows the elements that go with them; a count change that names this type
 * runs it again. A touch leads to onPress() only where Press::isClick accepts it, given the
 * availability cached by the last refresh() and isEnabled().
 */
#include "screens/boosters/BoosterSlot.h"

#include <utility>

#include "account/boosters/UserBoosters.h"
#include "board/boosters/BoosterManager.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "platform/controls/Press.h"
#include "platform/text/TextField.h"

namespace ravelo {

// Nothing is drawn here: a virtual refresh() called from this constructor would miss a subclass's
// override. Until the first refresh() the slot counts as locked.
BoosterSlot::BoosterSlot(std::shared_ptr<Container> root, std::string type, std::string_view counterText)
    : WrapperSB(std::move(root)),
      _type(std::move(type)),
      _counterText("counter|" + std::string(counterText)) {
  this->root()->setOneTarget(true);
  this->root()->setTouchable(true);
  this->root()->addEventListener(NodeEvent::TOUCH, listener(&BoosterSlot::onTouch));
  Framework::addEventListener(ApplicationEventType::CHANGE_BOOSTER_COUNT,
                              listener(&BoosterSlot::onCountChanged));
}

void BoosterSlot::refresh() {
  const int level = UserBoosters::getNeedLevelBoosterByName(_type);
  _isAvailable = BoosterManager::isBoosterAvailable(_type);
  _count = UserBoosters::getCountByName(_type);
  if (const auto text = getDialogElement<TextField>(_counterText)) text->setText(std::to_string(_count));
  if (const auto text = getDialogElement<TextField>("level")) text->setText(std::to_string(level));
  show("lock", !_isAvailable);
  show("level", !_isAvailable);
  show("icon", _isAvailable);
  // Plus and counter exclude each other: with 3 owned the counter shows, with 0 the plus. A locked
  // slot shows neither, whatever the count.
  show("plus", _isAvailable && _count <= 0);
  show("counter", _isAvailable && _count > 0);
  root()->setHandCursor(_isAvailable && isEnabled());
}

void BoosterSlot::show(std::string_view element, bool isVisible) const {
  if (const auto node = getDialogElement(element)) node->setVisible(isVisible);
}

// "CHEAT_BUSTERS": all of them.
void BoosterSlot::onCountChanged(const Event& event) {
  const std::string changed = event.data["type"].toText();
  if (changed == _type || changed == "CHEAT_BUSTERS") refresh();
}

void BoosterSlot::onTouch(const Event& event) {
  if (Press::isClick(*root(), event, _isAvailable && isEnabled())) onPress();
}

}  // namespace ravelo
