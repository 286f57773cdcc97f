#include "ui/tooltips/Tooltip.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/settings/Settings.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

constexpr double DELAY = 0.1, ABOVE_POINTER = 30, BELOW_TOP = 30, MARGIN = 10;

class Tip : public Lifetime {
 public:
  Tip(Node& object, std::string_view text)
      : _object(object.weak_from_this()), _picture(std::make_shared<Container>()) {
    TextFormat format;
    format.size = 24;
    format.bold = true;
    format.color = 0x000000;
    const auto field = std::make_shared<TextField>(Framework::fonts(), 0, 0, text, format);
    field->setAutoSize(TextField::AutoSize::BOTH);
    const Rectangle bounds = field->bounds();
    _picture->addChild(std::make_shared<Quad>(bounds.width + 2, bounds.height + 2))->setPosition(-1, -1);
    _picture->addChild(field);
    _picture->alignPivot();
    _picture->setTouchable(false);
    object.addEventListener(NodeEvent::TOUCH, listener(&Tip::onTouch));
    object.addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&Tip::hide));
    Framework::addEventListener(ApplicationEventType::DIALOG_SHOW, listener(&Tip::hide));
  }
  ~Tip() { hide(); }

  bool isFor(const Node* object) const { return _object.lock().get() == object; }

 private:
  void onTouch(const Event& event) {
    const auto object = _object.lock();
    const Touch* touch = object ? TouchEvent::of(event).touchOn(*object, TouchPhase::HOVER) : nullptr;
    if (!touch) return hide();
    FrameClock& clock = frames();
    clock.remove(_show);
    _show = clock.delayCall(DELAY, alive([this] {
                              Framework::stageStarling()->addChild(_picture);
                              keepOnScreen();
                            }));
    _picture->setPosition(touch->position.x, touch->position.y - ABOVE_POINTER);
    keepOnScreen();
  }
  void hide() {
    if (_show) _show->removeFromClock();
    _picture->removeFromParent();
  }
  void keepOnScreen() {
    const Rectangle bounds = _picture->bounds();
    const double right = Framework::stageStarling()->width() - MARGIN - bounds.width;
    _picture->setX(_picture->x() + std::clamp(bounds.x, MARGIN, std::max(MARGIN, right)) - bounds.x);
    // Beneath the lower margin it goes up to the object, into its upper part.
    const auto object = _object.lock();
    const bool isTooLow = bounds.bottom() > Framework::stageStarling()->height() - MARGIN;
    if (object && isTooLow)
      _picture->setY(object->boundsIn(*Framework::stageStarling()).y + BELOW_TOP);
    else
      _picture->setY(_picture->y() + std::max(bounds.y, MARGIN) - bounds.y);
  }

  const std::weak_ptr<Node> _object;
  const std::shared_ptr<Container> _picture;
  std::shared_ptr<DelayedCall> _show;
};

struct Tips {
  std::vector<std::unique_ptr<Tip>> all;
};

}  // namespace

void Tooltip::addToolTipOnDisplayObject(Node& object, std::string_view, std::string_view tipText) {
  if (Settings::MOBILE()) return;
  deleteToolTipByDisplayObject(object);
  Run::get<Tips>().all.push_back(std::make_unique<Tip>(object, tipText));
}

void Tooltip::deleteToolTipByDisplayObject(const Node& object) {
  std::erase_if(Run::get<Tips>().all,
                [&](const auto& tip) { return tip->isFor(&object) || tip->isFor(nullptr); });
}

}  // namespace ravelo
