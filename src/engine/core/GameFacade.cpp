#include "engine/core/GameFacade.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"

namespace ravelo {

void GameModel::setState(std::string_view state) {
  if (const auto onPlace = Run::get<GameFacade>()._onPlace) onPlace(state);
  if (_state == state) return;
  _state = state;
  if (_state == GameState::LOBBY && Framework::applicationIsReady())
    Framework::dispatchEventWith(FwEventType::CHECK_VERSION);
}

void GameFacade::initialize() {
  auto& model = Run::get<GameFacade>()._model;
  if (model) return Debug::warn("GameFacade::initialize - the facade has been already initialized");
  model.emplace();
}

void GameFacade::finalize() {
  auto& model = Run::get<GameFacade>()._model;
  if (!model) return Debug::warn("GameFacade::finalize - the facade has not been initialized yet");
  model.reset();
}

GameModel* GameFacade::model() {
  auto& model = Run::get<GameFacade>()._model;
  return model ? &*model : nullptr;
}

void GameFacade::setPlaceListener(PlaceListener listener) {
  Run::get<GameFacade>()._onPlace = std::move(listener);
}

}  // namespace ravelo
