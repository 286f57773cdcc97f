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
      for (auto at = code.find(call); at != code.npos; at = code.find(call, at + 1))
        if (at == 0 || !isNamePart(code[at - 1])) expect(literalAt(code, at + call.size()), file);
    // A beginning may also reach its call through others: describe("target_mod_").
    for (auto end = code.find("_\""); end != code.npos; end = code.find("_\"", end + 1)) {
      const auto beginning = literalAt(code, code.rfind('"', end) + 1);
      if (!beginning.empty()) expectKinds(beginning, file);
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
  // The name that begins there, if nothing else stands in the literal.
  static std::string literalAt(const std::string& code, std::size_t begin) {
    const auto end =
        std::find_if_not(code.begin() + static_cast<std::ptrdiff_t>(begin), code.end(), isNamePart);
    return end != code.end() && *end == '"'
               ? std::string(code.begin() + static_cast<std::ptrdiff_t>(begin), end)
               : "";
  }

  // A name that ends with "_" goes on with what only the running game knows: "animals_".
  void expect(const std::string& name, const std::filesystem::path& file) {
    const bool isBeginning = name.ends_with('_');
    const std::string token = Text::toUpper(name);
    const auto next = _names.lower_bound(token);
    const bool isThere = next != _names.end() && (isBeginning ? next->starts_with(token) : *next == token);
    if (!name.empty() && !isThere) say(isBeginning ? token + "..." : token, file);
  }
  // Where one kind of level has its text, each has.
  void expectKinds(const std::string& beginning, const std::filesystem::path& file) {
    std::vector<std::string> missing;
    for (const auto kind : LEVEL_TYPE_NAMES)
      if (const auto token = Text::toUpper(beginning + std::string(kind)); !_names.contains(token))
        missing.push_back(token);
    if (missing.size() == LEVEL_TYPE_NAMES.size()) return;  // it is about something else
    for (const auto& token : missing)
      say(token, file);
  }
  void say(const std::string& token, const std::filesystem::path& file) {
    _names.insert(token);  // once is enough
    _missing.push_back(file.string() + ": asks for the text \"" + token + "\", which texts/en.json lacks");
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
