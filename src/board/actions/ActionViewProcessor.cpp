#include "board/actions/ActionViewProcessor.h"

#include <algorithm>
#include <utility>

#include "board/actions/ActionBase.h"
#include "board/actions/ActionFactories.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

ActionViewProcessor::ActionViewProcessor(Match3Logic& level, GameViewConfig& views)
    : _level(level), _views(views), _events(level) {}

ActionViewProcessor::~ActionViewProcessor() = default;

void ActionViewProcessor::run(const StepRef& step) {
  if (_isSkipping) return apply(*step);
  std::vector<std::shared_ptr<ActionBase>> actions;
  for (const ActionData& record : step->records()) {
    actions.push_back(std::make_shared<ActionBase>(*this, step, record));
    actions.back()->lock();
  }
  _playing.insert(_playing.end(), actions.begin(), actions.end());
  for (const auto& action : actions)
    if (_level.animator().isRunning()) action->start();
}

void ActionViewProcessor::finish(ActionBase& action) {
  std::erase_if(_playing, [&action](const auto& playing) { return playing.get() == &action; });
  _level.animator().perform([this, &action] {
    try {
      _events.dispatch(action.record);
    } catch (...) {
      Framework::uncaughtErrorHandler(std::current_exception());
    }
    action.unlock();
  });
}

// No picture but the mist, which has no other record of where it lies.
void ActionViewProcessor::apply(const ActionStep& step) {
  for (const ActionData& record : step.records()) {
    if (record.key == DropActionType::FLOOD_ROW) _views.drawRowFlood(record.lists->cellsData);
    _events.dispatch(record);
  }
}

void ActionViewProcessor::skip() {
  if (_level.animator().isEmptyAnimations()) return;
  _isSkipping = true;
  _level.animator().perform([this] {
    for (const auto& action : std::exchange(_playing, {})) {
      action->stop();
      _events.dispatch(action->record);
      action->unlock();
    }
  });
  _isSkipping = false;
  if (_level.animator().isRunning()) _views.drawAnew(_level);
}

void ActionViewProcessor::stop() {
  for (const auto& action : std::exchange(_playing, {}))
    action->stop();
}

}  // namespace ravelo
