#include "server/Content.h"

#include <fstream>
#include <iterator>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"
#include "base/Text.h"
#include "match3/level/LevelDrawing.h"

namespace ravelo {
namespace {

// The game speaks every language that has a file. English comes first.
std::vector<std::string> languagesIn(const std::filesystem::path& folder) {
  std::set<std::string> others;
  for (const auto& entry : std::filesystem::directory_iterator(folder))
    if (entry.path().extension() == ".json") others.insert(entry.path().stem().string());
  others.erase("en");
  std::vector<std::string> languages{"en"};
  languages.insert(languages.end(), others.begin(), others.end());
  return languages;
}

// Files whose name begins with "_" are drafts.
Value readLevels(const std::filesystem::path& folder) {
  std::map<int, std::filesystem::path> files;
  if (std::filesystem::is_directory(folder)) {
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      const std::string name = entry.path().stem().string();
      if (entry.path().extension() != ".json" || name.starts_with('_')) continue;
      const int number = Text::leadingInt(name);
      if (std::to_string(number) != name)
        throw std::runtime_error(entry.path().string() + ": no level number");
      files[number] = entry.path();
    }
  }
  Value levels = Value::map();
  for (const auto& [number, file] : files)
    levels.set(std::to_string(number), Content::readLevel(file));
  return levels;
}

// The map under the key, made if need be.
Value child(Value& parent, std::string_view key) {
  if (!parent.has(key)) parent.set(key, Value::map());
  return parent[key];
}

}  // namespace

Value Content::readLevel(const std::filesystem::path& file) {
  Value level = readJson(file);
  if (!level.has("settings")) level = Value::map({{"version", "000"}, {"settings", level}});
  try {
    level.set("settings", LevelDrawing::toLevel(level["settings"]));
  } catch (const std::runtime_error& error) {
    throw std::runtime_error(file.string() + ": " + error.what());
  }
  return level;
}

Value Content::readJson(const std::filesystem::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) throw std::runtime_error("cannot read " + file.string());
  std::string text{std::istreambuf_iterator<char>(stream), {}};
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);  // some editors begin every text with it
  Json::Error error;
  Value value = Json::parse(text, &error);
  if (value.isMissing()) throw std::runtime_error(file.string() + ": " + error.toText());
  return value;
}

Content Content::read(const std::filesystem::path& folder) {
  Content content;
  content.gameConfig = readJson(folder / "data/game_config.json");
  content.gameData = readJson(folder / "data/game_data.json");
  content.gameData.set("levels", readLevels(folder / "levels"));
  content.products = readJson(folder / "data/products.json");

  content.tokens = Value::map();
  content.viralTokens = Value::map();
  const auto languages = languagesIn(folder / "texts");
  for (const auto& language : languages) {
    const Value texts = readJson(folder / "texts" / (language + ".json"));
    for (const auto& [token, text] : texts["tokens"].entries())
      child(content.tokens, token).set(language, text);
    for (const auto& [name, text] : texts["viral"].entries()) {  // "gift_life.title"
      const auto dot = name.find('.');
      Value post = child(content.viralTokens, name.substr(0, dot));
      child(post, name.substr(dot + 1)).set(language, text);
    }
  }
  const auto complete = [&](const std::string& name, Value texts) {
    for (const auto& language : languages) {
      if (texts.has(language) || !texts.has("en")) continue;
      texts.set(language, texts["en"]);
      content.untranslated.push_back(language + ": " + name);
    }
  };
  for (const auto& [token, texts] : content.tokens.entries())
    complete(token, texts);
  for (const auto& [post, fields] : content.viralTokens.entries())
    for (const auto& [field, texts] : fields.entries())
      complete(post + "." + field, texts);
  return content;
}

}  // namespace ravelo
