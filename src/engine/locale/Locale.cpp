#include "engine/locale/Locale.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Text.h"
#include "engine/core/Run.h"
#include "engine/locale/LocaleHandler.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

// The layout builder shares it with the run.
struct LocaleOfRun {
  std::shared_ptr<Locale> locale = std::make_shared<Locale>();
};

struct Writing {
  std::string_view language;
  std::string_view date;
};
constexpr Writing WRITINGS[] = {
    {"en", "MMM d, yyyy"}, {"de", "dd.MM.yyyy"}, {"es", "dd/MM/yyyy"}, {"fr", "dd/MM/yyyy"},
    {"it", "dd/MM/yyyy"},  {"pt", "dd/MM/yyyy"}, {"ru", "dd.MM.yyyy"},
};
constexpr Writing ANY_WRITING{"", "yyyy-MM-dd"};

const Writing& writing() {
  const auto* found = std::ranges::find(WRITINGS, Settings::LANGUAGE(), &Writing::language);
  return found == std::end(WRITINGS) ? ANY_WRITING : *found;
}

void warnOfMissing(const std::string& token, const std::string& languages) {
  if (Settings::MODE() == "PRODUCTION") return;
  Debug::warn("Locale::T - localized string for token '" + token + "' does not exists. " + languages);
}

// A whole number as it is, any other with two decimals.
std::string numberText(double number) {
  return number == std::trunc(number) ? Text::fromNumber(number) : Text::fixed(number, 2);
}

}  // namespace

std::shared_ptr<Locale> Locale::init() {
  const auto& locale = Run::get<LocaleOfRun>().locale;
  locale->_tokens = Settings::GAME_TOKENS();
  locale->_locale = Settings::LANGUAGE();
  return locale;
}

std::string Locale::T(std::string_view key) {
  if (key.empty()) return {};
  const auto& tokens = Run::get<LocaleOfRun>().locale->_tokens;
  const auto name = Text::toUpper(key);
  const auto language = Settings::LANGUAGE();
  const Value& texts = tokens[name];
  const Value& text = texts[language];
  if (text.isText()) return StringUtils::unescapeEndLine(text.text());
  if (tokens.isMap()) warnOfMissing(name, texts.isMap() ? "Language: " + language : "All languages.");
  return std::string(key);
}

bool Locale::has(std::string_view key) {
  return Run::get<LocaleOfRun>().locale->_tokens[Text::toUpper(key)].has(Settings::LANGUAGE());
}

std::string Locale::declOfNum(double number, std::span<const std::string_view> titles) {
  enum Form : std::size_t { ONE, FEW, MANY };
  const auto form = [&] {
    constexpr double LARGEST = std::numeric_limits<std::int32_t>::max();
    if (number != std::trunc(number) || std::abs(number) > LARGEST) return FEW;
    const int whole = std::abs(static_cast<int>(number));
    const int tens = whole % 100, ones = whole % 10;
    // Only Russian says "21 coin".
    if (ones == 1 && whole != 1 && Settings::LANGUAGE() != "ru") return MANY;
    if (tens >= 5 && tens <= 19) return MANY;
    return ones == 1 ? ONE : ones >= 2 && ones <= 4 ? FEW : MANY;
  }();
  return form < titles.size() ? std::string(titles[form]) : std::string();
}

std::string Locale::applyNumberSuffix(double number, std::string_view forms) {
  const auto titles = Text::split(forms, "|");
  return numberText(number) + "\u00a0" +  // they stay on one line
         (titles.size() == 3 ? declOfNum(number, titles) : std::string(titles.empty() ? "" : titles.front()));
}

std::string Locale::date(double unixSeconds) {
  return StringUtils::getDateTimeString(unixSeconds, writing().date);
}

std::string Locale::replaceTokens(std::string_view text, Value values) {
  constexpr std::string_view AMOUNT = "amount.currency";
  if (text.find("{amount.currency}") != text.npos && values.has("amount") && values.has("currency"))
    values.set(AMOUNT, applyNumberSuffix(values["amount"].toNumber(), T(values["currency"].toText())));

  std::string result(text);
  for (const auto& [key, value] : values.entries()) {
    std::string word = value.toText();
    if (word.starts_with("t|")) word = T(Text::replaceAll(word, "t|", ""));
    result = Text::replaceAll(result, "{" + key + "}", word);
  }
  return result;
}

std::string Locale::localizeText(const Value& parts) {
  // Takes the mark out of a part that has it.
  const auto cut = [](std::string& part, std::string_view mark) {
    const auto place = part.find(mark);
    if (place == part.npos) return false;
    part.erase(place, mark.size());
    return true;
  };

  std::string text;
  for (const Value& item : parts.items()) {
    std::string part = item.toText();
    if (cut(part, "t|")) {
      text += T(part);
    } else if (cut(part, "tex|")) {
      const auto words = Text::split(part, "^");
      const std::vector<Value> values(words.begin() + 1, words.end());
      text += StringUtils::substitute(T(words.front()), std::span<const Value>(values));
    } else if (cut(part, "ans|")) {
      const auto words = Text::split(part, "^");
      const double number = words.size() > 1 ? Text::toNumber(words[1]) : 0;
      text += applyNumberSuffix(number, T(words.front()));
    } else {
      text += part;
    }
  }
  return text;
}

void Locale::applyText(TextField& field, const Value& textOrParts) {
  const auto font = LocaleHandler::getFontData(field.format().font, Settings::LANGUAGE());
  if (font.has("name")) field.setFont(font["name"].toText());
  field.setText(textOrParts.isList() ? localizeText(textOrParts) : textOrParts.toText());
}

bool Locale::hasLanguage(std::string_view language) {
  const auto& tokens = Settings::GAME_TOKENS().entries();
  return !tokens.empty() && tokens.front().value.has(language);
}

std::vector<std::string> Locale::getLocales() const {
  std::vector<std::string> languages;
  if (!_tokens.entries().empty())
    for (const auto& [language, text] : _tokens.entries().front().value.entries())
      languages.push_back(language);
  return languages;
}

std::vector<std::string> Locale::getKeys() const {
  std::vector<std::string> keys;
  for (const auto& [token, texts] : _tokens.entries())
    keys.push_back(token);
  std::sort(keys.begin(), keys.end());
  return keys;
}

}  // namespace ravelo
