#include "Tokens.h"

#include <algorithm>
#include <cctype>
#include <set>
#include <string_view>

#include "Files.h"
#include "base/Text.h"
#include "match3/catalogue/Vocabulary.h"
#include "server/Content.h"

namespace ravelo {
namespace {

// Calls whose first argument is a token: Locale::T("play"), Message::showError("too_late").
constexpr std::string_view CALLS[] = {"T(\"", "TEx(\"", "showError(\"", "showMessage(\""};

bool isNamePart(char character) {
  return std::isalnum(static_cast<unsigned char>(character)) || character == '_';
}

class Tokens {
 public:
  Tokens(const Value& tokens, const Value& startTexts) {
    for (const auto& table : {tokens, startTexts})
      for (const auto& [name, texts] : table.entries())
        _names.insert(Text::toUpper(name));
  }

  void readSource(const std::filesystem::path& file) {
    const std::string code = readFile(file);
    for (const auto call : CALLS)
      for (auto at = code.find(call); at != code.npos; at = code.find(call, at + 1)) {
        if (at > 0 && isNamePart(code[at - 1])) continue;
        const auto begin = at + call.size();
        const auto end =
            std::find_if_not(code.begin() + static_cast<std::ptrdiff_t>(begin), code.end(), isNamePart);
        const std::string name(code.begin() + static_cast<std::ptrdiff_t>(begin), end);
        if (end != code.end() && *end == '"' && !name.empty()) expect(name, file);
      }
  }

  void readLayout(const Value& node, const std::filesystem::path& file) {
    if (node["token"].isText()) expect(node["token"].toText(), file);
    for (const auto& [key, value] : node.entries())
      readLayout(value, file);
    for (const Value& item : node.items())
      readLayout(item, file);
  }

  std::vector<std::string> missing() { return std::move(_missing); }

 private:
  void expect(const std::string& name, const std::filesystem::path& file) {
    if (name.ends_with('_')) return expectFamily(Text::toUpper(name), file);
    if (!_names.contains(Text::toUpper(name))) say(name, file);
  }
  // "target_mod_" and the kind of a level, or something else that only the running game knows.
  void expectFamily(const std::string& beginning, const std::filesystem::path& file) {
    const auto isOfKind = [&](std::string_view kind) {
      return _names.contains(beginning + Text::toUpper(kind));
    };
    if (std::ranges::any_of(LEVEL_TYPE_NAMES, isOfKind)) {
      for (const auto kind : LEVEL_TYPE_NAMES)
        if (!isOfKind(kind)) say(beginning + Text::toUpper(kind), file);
    } else if (const auto next = _names.lower_bound(beginning);
               next == _names.end() || !next->starts_with(beginning)) {
      say(beginning + "...", file);
    }
  }
  void say(const std::string& name, const std::filesystem::path& file) {
    _missing.push_back(file.string() + ": asks for the text \"" + name + "\", which texts/en.json lacks");
  }

  std::set<std::string> _names;
  std::vector<std::string> _missing;
};

}  // namespace

std::vector<std::string> missingTexts(const Value& tokens, const std::filesystem::path& content,
                                      const std::filesystem::path& sources) {
  Tokens found(tokens, Content::readJson(content / "data/start_texts.json"));
  for (const auto& file : filesBelow(sources))
    if (file.extension() == ".cpp" || file.extension() == ".h") found.readSource(file);
  for (const auto* folder : {"layouts", "figures"})
    for (const auto& file : filesBelow(content / folder))
      if (file.extension() == ".json") found.readLayout(Content::readJson(file), file);
  return found.missing();
}

}  // namespace ravelo
