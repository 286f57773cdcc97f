#include "screens/tutorial/TutorialMask.h"

#include <algorithm>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "platform/display/RenderTexture.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"
#include "platform/graphics/Window.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr int OVER_ALL_PANELS = 50;
constexpr Color NIGHT = 0x0E0830;
constexpr double DARKNESS = 0.6, FADE_SECONDS = 0.3, LEAVE_SECONDS = 0.15;
constexpr double BORDER = 2;
constexpr double DENSITY = 0.5;  // pixels a unit: the whole screen has to fit beside the game's pictures

}  // namespace

TutorialMask::TutorialMask() : SceneElementStarling(SceneLayer::PRIMARY_OVER, OVER_ALL_PANELS) {
  addEventListener(NodeEvent::ADDED_TO_STAGE, listener(&TutorialMask::follow));
  addEventListener(NodeEvent::ENTER_FRAME, listener(&TutorialMask::follow));
}

void TutorialMask::show(double wait) {
  _isComing = true;
  setAlpha(0);
  stage()
      ->clock()
      .tween(*this, FADE_SECONDS)
      ->to(Property::ALPHA, 1)
      .delay(wait)
      .ownedBy(*this)
      .onComplete([this] { _isComing = false; });
  Run::device().keyboard().addEventListener(Keyboard::DOWN, listener(&TutorialMask::onKey));
  Framework::addEventListener(FwEventType::BACK_KEY_PRESSED, listener(&TutorialMask::goOn));
}

void TutorialMask::leave() {
  if (const auto tell = std::exchange(onLeave, nullptr)) tell();
  if (!stage()) return;
  removeEventListener(NodeEvent::ENTER_FRAME,
                      listener(&TutorialMask::follow));  // what it frames may go first
  setTouchable(false);
  stage()->clock().removeTweens(*this);
  stage()->clock().tween(*this, LEAVE_SECONDS)->to(Property::ALPHA, 0).ownedBy(*this).onComplete([this] {
    removeFromParent(true);
  });
}

void TutorialMask::cuteRect(const std::shared_ptr<Node>& target, const Rectangle& part) {
  _holes.push_back({target, part});
}

void TutorialMask::cuteRectByTarget(const std::shared_ptr<Node>& target, double scale) {
  const Rectangle own = target->boundsUnder({});
  const double width = own.width * scale, height = own.height * scale;
  cuteRect(target, {own.center().x - width / 2, own.center().y - height / 2, width, height});
}

void TutorialMask::cuteCircleByTarget(const std::shared_ptr<Node>& target, double scale) {
  _holes.push_back({target, {}, scale});
}

std::vector<Rectangle> TutorialMask::holes() const {
  std::vector<Rectangle> places;
  for (const Hole& hole : _holes)
    places.push_back(hole.place);
  return places;
}

void TutorialMask::attach(const std::shared_ptr<Node>& node, std::function<Point()> place) {
  _attached.push_back({addChild(node), std::move(place)});
}

Rectangle TutorialMask::placeOf(const Hole& hole) const {
  const auto target = hole.target.lock();
  if (!target || !target->stage()) return {};
  if (!hole.part.isEmpty()) return target->matrixTo(*this).boundsOf(hole.part);
  const Rectangle bounds = target->boundsIn(*this);
  const double radius = std::max(bounds.width, bounds.height) / 2 * hole.scale;
  return Rectangle{bounds.center().x, bounds.center().y, 0, 0}.grown(radius);
}

void TutorialMask::follow() {
  const bool fits = _sheet && _sheet->width() == stage()->width() && _sheet->height() == stage()->height();
  if (!fits) makeSheet();
  bool hasMoved = !fits;
  for (Hole& hole : _holes) {
    const Rectangle place = placeOf(hole);
    hasMoved |= place != hole.place;
    hole.place = place;
  }
  if (!hasMoved) return;
  redraw();
  for (const Attached& each : _attached) {
    const Point place = each.place();
    each.node->setPosition(place.x, place.y);
  }
}

void TutorialMask::makeSheet() {
  if (_sheet) _sheet->removeFromParent(true);
  _sheet = addChildAt(
      std::make_shared<RenderTexture>(Run::device().renderer(), stage()->width(), stage()->height(), DENSITY),
      0);
  _sheet->addEventListener(NodeEvent::TOUCH, listener(&TutorialMask::onTouch));
  Run::device().addEventListener(Window::PICTURES_LOST, listener(&TutorialMask::redraw));
}

void TutorialMask::redraw() {
  _sheet->eraseRectangle(_sheet->ownBounds());
  _sheet->fill(NIGHT, DARKNESS);
  for (const Hole& hole : _holes) {
    if (hole.place.isEmpty()) continue;
    if (hole.part.isEmpty())
      _sheet->eraseCircle(hole.place.center(), hole.place.width / 2 + BORDER);
    else
      _sheet->eraseRectangle(hole.place.grown(BORDER));
  }
}

Node* TutorialMask::hitTest(Point point) {
  if (_isComing && isTouchable()) return _sheet.get();
  const bool isOpen = !onTap && std::ranges::any_of(_holes, [point](const Hole& hole) {
    return !hole.part.isEmpty() && hole.place.contains(point);
  });
  return isOpen ? nullptr : SceneElementStarling::hitTest(point);
}

void TutorialMask::onTouch(const Event& event) {
  if (TouchEvent::of(event).touchOn(*_sheet, TouchPhase::BEGAN)) goOn();
}

// Dialogs above it keep the keys to themselves.
void TutorialMask::onKey(const Event& event) {
  const int key = KeyEvent::of(event).keyCode;
  if (key == Key::ENTER || key == Key::SPACE) goOn();
}

void TutorialMask::goOn() {
  if (onTap && !_isComing && isTouchable()) std::exchange(onTap, nullptr)();
}

}  // namespace ravelo
