#include "ui/dialogs/PopupManager.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"

namespace ravelo {

namespace {

PopupManager& self() {
  return Run::get<PopupManager>();
}

}  // namespace

PopupManager::PopupManager() {
  Framework::addEventListener(FwEventType::DIALOG_HIDE_EVENT, listener(&PopupManager::onPopupHide));
}

void PopupManager::addPopup(UIContainer& popup) {
  if (!check(popup)) self()._popups.push_back(&popup);
}

bool PopupManager::check(const UIContainer& popup) {
  const auto& popups = self()._popups;
  return std::find(popups.begin(), popups.end(), &popup) != popups.end();
}

UIContainer* PopupManager::getPopup(std::string_view className) {
  const auto& popups = self()._popups;
  const auto found = std::find_if(popups.begin(), popups.end(),
                                  [&](const auto* popup) { return popup->className() == className; });
  return found == popups.end() ? nullptr : *found;
}

void PopupManager::showPopup(UIContainer& popup, std::optional<UIContainerData> data) {
  if (!check(popup))
    return Debug::warn("PopupManager::showPopup - " + std::string(popup.className()) +
                       " was not added before showed!");
  if (data) popup.dialogData = std::move(*data);

  auto& manager = self();
  auto& list = manager._displayList;
  auto* const front = list.empty() ? nullptr : list.front();
  if (front == &popup) return manager.showFirstPopup();
  std::erase(list, &popup);
  list.insert(list.begin(), &popup);
  // Its end opens the new one, unless it was closing already.
  if (front) front->hide(true);
  manager.showFirstPopup();
}

void PopupManager::pushPopup(UIContainer& popup, std::optional<UIContainerData> data) {
  auto& manager = self();
  if (manager._isMovedAvatarOnMapToTarget) return;
  if (!check(popup))
    return Debug::warn("PopupManager::pushPopupToDisplayList - " + std::string(popup.className()) +
                       " was not added before showed!");
  if (data) popup.dialogData = std::move(*data);

  auto& list = manager._displayList;
  if (!list.empty() && list.front() == &popup) return;
  std::erase(list, &popup);
  list.push_back(&popup);
  manager.showFirstPopup();
}

bool& PopupManager::isMovedAvatarOnMapToTarget() {
  return self()._isMovedAvatarOnMapToTarget;
}

bool PopupManager::isNowPopupDisplayed() {
  return self()._isNowPopupDisplayed;
}

void PopupManager::sendActionTypeToCurrentPopup(UIContainer::Action action) {
  const auto& manager = self();
  if (manager._isEnabled && !manager._displayList.empty()) manager._displayList.front()->doAction(action);
}

void PopupManager::onPopupHide(const Event& event) {
  if (check(*event.data.native<UIContainer>())) showFirstPopup();
}

void PopupManager::showFirstPopup() {
  if (_displayList.empty() || !_isEnabled) return checkIsDisplayListEmpty();
  auto& front = *_displayList.front();
  if (front.isVisible() && !front.isClosing()) return;
  _isNowPopupDisplayed = true;
  front.show(true);
}

void PopupManager::checkIsDisplayListEmpty() {
  if (!_displayList.empty()) return;
  _isNowPopupDisplayed = false;
  if (std::exchange(_willTell, true)) return;
  NextFrameEvent(alive([this] {
    _willTell = false;
    if (_displayList.empty()) Framework::dispatchEventWith(FwEventType::POPUPS_LIST_IS_CLEAR);
  }));
}

void PopupManager::stop() {
  auto& manager = self();
  if (!std::exchange(manager._isEnabled, false) || manager._displayList.empty()) return;
  manager._isNowPopupDisplayed = false;
  auto* const front = manager._displayList.front();
  manager._displayList.erase(manager._displayList.begin());
  front->hide(true);
}

void PopupManager::start() {
  auto& manager = self();
  if (!std::exchange(manager._isEnabled, true)) manager.showFirstPopup();
}

void PopupManager::hideAllPopups() {
  auto& manager = self();
  if (!manager._isEnabled || manager._displayList.empty()) return;
  auto* const front = manager._displayList.front();
  clearDisplayList();
  front->hide(true);
}

void PopupManager::clearDisplayList() {
  self()._displayList.clear();
  self().checkIsDisplayListEmpty();
}

void PopupManager::removePopupFromDisplayList(const UIContainer& popup) {
  auto& manager = self();
  if (std::erase(manager._displayList, &popup) > 0) manager.checkIsDisplayListEmpty();
}

}  // namespace ravelo
