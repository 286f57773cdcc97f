#include "account/player/LevelResults.h"

#include <algorithm>
#include <string>

#include "base/Text.h"
#include "engine/core/CommonVariables.h"

namespace ravelo {

namespace {

constexpr std::pair<std::string_view, int LevelResult::*> NUMBERS[] = {
    {"score", &LevelResult::score},
    {"star", &LevelResult::star},
    {"repeat", &LevelResult::repeat},
    {"try_to_pass", &LevelResult::try_to_pass},
    {"so_close", &LevelResult::so_close},
    {"used_boosters", &LevelResult::used_boosters},
    {"buyed_moves", &LevelResult::buyed_moves},
};
constexpr int MOST = 1'000'000'000;  // there is always room to count on

}  // namespace

std::string LevelRecord::versionOf(int level) {
  const Value& entry = CommonVariables::Levels()[std::to_string(level)];
  return entry.has("version") ? entry["version"].toText() : "000";
}

const LevelResult& LevelResults::operator[](int level) const {
  static const LevelResult NOT_PLAYED;
  const auto found = _results.find(level);
  return found != _results.end() ? found->second : NOT_PLAYED;
}

void LevelResults::write(int level, const LevelResult& result) {
  _results[level] = result;
  tellChange();
}

void LevelResults::parse(const Value& records) {
  restore(records);
  tellChange();
}

void LevelResults::restore(const Value& records) {
  _results.clear();
  for (const auto& [key, record] : records.entries()) {
    const int level = Text::leadingInt(key);
    if (level <= 0 || !record.isMap()) continue;
    auto& result = _results[level];
    for (const auto& [name, field] : NUMBERS)
      result.*field = std::clamp(record[name].toInt(), 0, MOST);
    result.complete = record["complete"].isSuccess();
  }
}

Value LevelResults::toValue() const {
  auto records = Value::map();
  for (const auto& [level, result] : _results) {
    auto record = Value::map({{"idLevels", level}, {"complete", result.complete ? 1 : 0}});
    for (const auto& [name, field] : NUMBERS)
      record.set(name, result.*field);
    records.set(std::to_string(level), record);
  }
  return records;
}

}  // namespace ravelo
