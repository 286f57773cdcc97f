#include "engine/level/GameModelConfig.h"

#include <utility>

#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "match3/events/Match3Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/turn/Match3Logic.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

GameModelConfig& self() {
  return Run::get<GameModelConfig>();
}

}  // namespace

GameModelConfig::GameModelConfig()
    : _events(std::make_unique<Match3EventDispatcher>()), _movesLog(std::make_unique<MovesLog>(*_events)) {
  _events->addEventListener<&GameModelConfig::onDebugMessage>(Match3EventType::DEBUG_MESSAGE, *this);
}

GameModelConfig::~GameModelConfig() = default;

void GameModelConfig::onDebugMessage(const Match3Event& event) {
  const auto* line = event.get<DebugMessage>();
  if (!line) return;
  const std::string message(line->message);
  if (line->type == Match3Debug::ERROR_MESSAGE)
    Debug::error(message);
  else if (line->type == Match3Debug::WARNING_MESSAGE)
    Debug::warn(message);
  else
    Debug::log(message);
}

Match3EventDispatcher& GameModelConfig::events() {
  return *self()._events;
}
MovesLog& GameModelConfig::movesLog() {
  return *self()._movesLog;
}

Match3Logic& GameModelConfig::startLevel(std::unique_ptr<LevelConfig> config, const LevelInfo& info) {
  auto& door = self();
  endLevel();
  const SeedSource seeds{.strongRandomSeed = door._strongRandomSeed,
                         .clock = static_cast<std::uint32_t>(Run::device().clock().milliseconds())};
  door._level = std::make_unique<Match3Logic>(std::move(config), info, *door._events, *door._movesLog, seeds);
  return *door._level;
}

void GameModelConfig::endLevel() {
  if (logic()) logic()->dispose();
}
bool GameModelConfig::isLoaded() {
  return logic() && logic()->isLoaded();
}

GameModeBase* GameModelConfig::gameMode() {
  return isLoaded() ? &logic()->gameMode() : nullptr;
}
LevelConfig* GameModelConfig::levelConfig() {
  return isLoaded() ? &logic()->config() : nullptr;
}
DropsMoveHelper* GameModelConfig::moveHelper() {
  return isLoaded() ? &logic()->moveHelper() : nullptr;
}

Match3Logic* GameModelConfig::logic() {
  return self()._level.get();
}
FieldModel* GameModelConfig::field() {
  return logic() ? &logic()->field() : nullptr;
}
GameFieldData* GameModelConfig::gdata() {
  return logic() ? &logic()->gdata() : nullptr;
}
const LevelInfo* GameModelConfig::levelInfo() {
  return logic() ? &logic()->info() : nullptr;
}
FireFlyTargetCalculator* GameModelConfig::fireFly() {
  return logic() ? &logic()->fireFly() : nullptr;
}
int GameModelConfig::sizeX() {
  return gdata() ? gdata()->sizeX : 0;
}
int GameModelConfig::sizeY() {
  return gdata() ? gdata()->sizeY : 0;
}

std::uint32_t& GameModelConfig::strongRandomSeed() {
  return self()._strongRandomSeed;
}
bool& GameModelConfig::isTestLevel() {
  return self()._isTestLevel;
}

}  // namespace ravelo
