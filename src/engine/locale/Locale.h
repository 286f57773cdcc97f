#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/StringUtils.h"
#include "base/Value.h"
#include "platform/layout/LayoutBuilder.h"

namespace ravelo {

class TextField;

// Every text that players read, by its token, in the game's language (Settings::LANGUAGE).
//
//   title->setText(Locale::TEx("LEVEL_TITLE", 12));                   // "Level 12"
//   price->setText(Locale::applyNumberSuffix(5, Locale::T("coins")));  // "5 coins"
//
// A token without a text shows itself. Layout documents get their words here, too.
class Locale : public LayoutLocalization {
 public:
  // Takes the table and the language over from the settings: at start, and when a server has sent a table.
  static std::shared_ptr<Locale> init();

  static std::string T(std::string_view key);
  static bool has(std::string_view key);  // in the game's language
  // The values go where the text says {0}, {1} and so on.
  template <class... Values>
  static std::string TEx(std::string_view key, const Values&... values) {
    return StringUtils::substitute(T(key), values...);
  }

  // Words that follow a number have three forms, written "coin|coins|coins": for 1, for 2 to 4, for more.
  static std::string declOfNum(double number, std::span<const std::string_view> titles);
  static std::string applyNumberSuffix(double number, std::string_view forms);  // the number and its word
  // As the language writes it: "Dec 24, 2026" or "24.12.2026".
  static std::string date(double unixSeconds);
  // Puts values where the text names them: {friends_name}. A value "t|coins" is a token itself.
  static std::string replaceTokens(std::string_view text, Value values);
  // A text of parts: "t|TOKEN", "tex|TOKEN^value^value", "ans|TOKEN^number", or plain words.
  static std::string localizeText(const Value& parts);
  // Sets a text, or one of parts, in the typeface of the game's language.
  static void applyText(TextField& field, const Value& textOrParts);

  // What the layout builder asks for.
  std::string getLocalizedText(std::string_view key) override { return T(key); }
  std::string locale() const override { return _locale; }
  void setLocale(std::string_view locale) { _locale = locale; }
  std::vector<std::string> getLocales() const;         // languages of the table
  static bool hasLanguage(std::string_view language);  // of the texts that the settings hold
  std::vector<std::string> getKeys() const;            // all tokens, sorted

 private:
  Value _tokens;  // TOKEN, language, text
  std::string _locale = "en";
};

}  // namespace ravelo
