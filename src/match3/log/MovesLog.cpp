#include "match3/log/MovesLog.h"

#include "match3/events/Match3EventDispatcher.h"

namespace ravelo {

void MovesLog::init(std::uint32_t, const LevelInfo&, const GameFieldData&) {
  _actions = Value::list();
}
void MovesLog::pushMove(FieldCoord, FieldCoord) {}
void MovesLog::pushWrongMove(FieldCoord, FieldCoord) {}
void MovesLog::pushBooster(std::string_view, FieldCoord, const FieldCoord*) {}
Value MovesLog::log() const {
  return {};
}
Value MovesLog::levelLog() const {
  return {};
}
void MovesLog::runLog(const Value& levelLog) {
  _runLog = levelLog;
}
Value MovesLog::nextActionFromRunLog() {
  return {};
}
void MovesLog::clearRunLog() {
  _runLog = {};
}
std::string MovesLog::packLevelData(const Value&) {
  return {};
}
Value MovesLog::unpackLevelData(std::string_view) {
  return {};
}

}  // namespace ravelo
