#include "ui/dialogs/PopupManager.h"

#include <algorithm>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "platform/time/FrameClock.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {

namespace {

PopupManager& self() {
  return Run::get<PopupManager>();
}

// Nobody hears of it twice, and what a callback throws keeps no other popup from its turn.
void end(const std::shared_ptr<PopupManager::Popup>& popup) {
  if (std::exchange(popup->isOver, true)) return;
  for (const auto& whenClosed : std::exchange(popup->whenClosed, {}))
    frames().guard().run(whenClosed);
}

}  // namespace

const PopupManager::Request& PopupManager::Request::whenClosed(std::function<void()> callback) const {
  if (_popup->isOver)
    callback();
  else
    _popup->whenClosed.push_back(std::move(callback));
  return *this;
}

void PopupManager::Request::close() const {
  auto& manager = self();
  if (const auto dialog = _popup->dialog.lock()) return dialog->hide();
  if (std::erase(manager._displayList, _popup) > 0) manager.checkIsDisplayListEmpty();
  end(_popup);
}

bool PopupManager::Request::isOver() const {
  return _popup->isOver;
}

PopupManager::Request PopupManager::add(std::shared_ptr<Popup> popup, Place place) {
  auto& manager = self();
  const bool canJoin = place == Place::FRONT || place == Place::BACK;
  if (auto same = canJoin ? manager.sameInFront(*popup) : nullptr) return Request(std::move(same));
  if (place == Place::BESIDE) {
    manager._beside.push_back(popup);
    manager.open(popup);
  } else if (place == Place::BACK && manager._isMovedAvatarOnMapToTarget) {
    end(popup);
  } else {
    manager.put(popup, place);
  }
  return Request(std::move(popup));
}

// The player may be at work in it.
std::shared_ptr<PopupManager::Popup> PopupManager::sameInFront(const Popup& popup) const {
  const auto front = _displayList.empty() ? nullptr : _displayList.front();
  const bool isSame = front && popup.standsAlone && front->kind == popup.kind && !front->dialog.expired();
  return isSame ? front : nullptr;
}

// The new one comes first, so that none of those that wait opens between them. One that steps back closes,
// but stays in the list.
void PopupManager::put(const std::shared_ptr<Popup>& popup, Place place) {
  takeOldOne(*popup);
  const auto front = _displayList.empty() || place == Place::BACK ? nullptr : _displayList.front();
  _displayList.insert(place == Place::BACK ? _displayList.end() : _displayList.begin(), popup);
  if (const auto dialog = front ? front->dialog.lock() : nullptr) {
    if (place == Place::FRONT) {
      front->dialog.reset();
      dialog->_whenClosing = dialog->_whenClosed = nullptr;
    }
    dialog->hide();
  }
  showFirstPopup();
}

void PopupManager::takeOldOne(const Popup& popup) {
  if (!popup.standsAlone) return;
  const auto found = std::ranges::find(_displayList, popup.kind, &Popup::kind);
  if (found == _displayList.end()) return;
  const auto old = *found;
  _displayList.erase(found);
  if (const auto dialog = old->dialog.lock())
    dialog->hide();
  else
    end(old);
}

// A dialog that can't be built closes by itself.
void PopupManager::open(const std::shared_ptr<Popup>& popup) {
  frames().guard().run([&] {
    const auto dialog = popup->make();
    popup->dialog = dialog;
    dialog->_whenClosing = [this, popup] {
      std::erase(_beside, popup);
      if (std::erase(_displayList, popup) > 0) showFirstPopup();
    };
    dialog->_whenClosed = [popup] {
      popup->dialog.reset();
      end(popup);
    };
    dialog->show();
  });
  if (!popup->dialog.expired()) return showWaysOut();
  std::erase(_beside, popup);
  if (std::erase(_displayList, popup) > 0) showFirstPopup();
  end(popup);
}

void PopupManager::showFirstPopup() {
  if (_displayList.empty() || !_isEnabled) return checkIsDisplayListEmpty();
  const auto front = _displayList.front();
  if (!front->dialog.expired()) return;
  open(front);
}

void PopupManager::checkIsDisplayListEmpty() {
  showWaysOut();
  if (!_displayList.empty()) return;
  if (std::exchange(_willTell, true)) return;
  NextFrameEvent(alive([this] {
    _willTell = false;
    if (!_displayList.empty()) return;
    SceneStarling::castUndo();
    Framework::dispatchEventWith(FwEventType::POPUPS_LIST_IS_CLEAR);
  }));
}

void PopupManager::showWaysOut() const {
  const auto top = onTop();
  for (const auto& popup : _beside)
    if (const auto dialog = popup->dialog.lock()) dialog->showWayOut(dialog == top);
}

bool& PopupManager::isMovedAvatarOnMapToTarget() {
  return self()._isMovedAvatarOnMapToTarget;
}

std::shared_ptr<UIContainer> PopupManager::front() const {
  return _displayList.empty() ? nullptr : _displayList.front()->dialog.lock();
}

std::shared_ptr<UIContainer> PopupManager::current() {
  auto popup = self().front();
  return popup && popup->isVisible() ? popup : nullptr;
}

bool PopupManager::isNowPopupDisplayed() {
  return self()._isEnabled && !self()._displayList.empty();
}

std::shared_ptr<UIContainer> PopupManager::onTop() {
  if (auto popup = current()) return popup;
  const auto& beside = self()._beside;
  return beside.empty() ? nullptr : beside.back()->dialog.lock();
}

void PopupManager::stop() {
  auto& manager = self();
  manager._isEnabled = false;
  if (const auto front = manager.front()) front->hide();
}

void PopupManager::start() {
  auto& manager = self();
  if (!std::exchange(manager._isEnabled, true)) manager.showFirstPopup();
}

bool PopupManager::isStopped() {
  return !self()._isEnabled;
}

void PopupManager::hideAllPopups() {
  if (!isNowPopupDisplayed()) return;
  const auto front = self().front();
  clearDisplayList();
  if (front) front->hide();
}

void PopupManager::clearDisplayList() {
  auto& manager = self();
  const auto forgotten = std::exchange(manager._displayList, {});
  for (const auto& popup : forgotten)
    if (popup->dialog.expired()) end(popup);
  manager.checkIsDisplayListEmpty();
}

}  // namespace ravelo
