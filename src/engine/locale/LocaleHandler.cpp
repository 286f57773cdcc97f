/*
 * Swaps typefaces by language, using a table kept once per run. localize asks getFontData for the
 * entry of the node's present typeface and puts the name found there on a text field or button;
 * other nodes stay as they are. init replaces the constructor's table as a whole, so it has to run
 * before the layouts that need the new one.
 */
#include "engine/locale/LocaleHandler.h"

#include <string>
#include <utility>

#include "engine/core/Run.h"
#include "platform/controls/Button.h"
#include "platform/geometry/Rectangle.h"
#include "platform/text/TextField.h"

namespace ravelo {

LocaleHandler::LocaleHandler()
    : _fonts(Value::map({
          {"Proba Pro", Value::map({{"en", Value::map({{"name", "Proba Pro"}})},
                                    {"ru", Value::map({{"name", "Proba Pro"}})}})},
          {"Enter Sansman", Value::map({{"en", Value::map({{"name", "Enter Sansman"}})},
                                        {"ru", Value::map({{"name", "Republica Minor"}})}})},
      })) {}

void LocaleHandler::init(Value fontTable) {
  Run::get<LocaleHandler>()._fonts = std::move(fontTable);
}

// A language without an entry falls back to "en": in the built-in table "Enter Sansman" gives
// "Republica Minor" for "ru", but its own name for "de".
Value LocaleHandler::getFontData(std::string_view font, std::string_view language) {
  const Value& languages = Run::get<LocaleHandler>()._fonts[font];
  const Value& data = languages.has(language) ? languages[language] : languages["en"];
  return data.isMissing() ? Value(nullptr) : data;
}

void LocaleHandler::localize(Node& object, std::string_view, const Value&, std::string_view language) {
  if (auto* field = dynamic_cast<TextField*>(&object)) {
    const auto font = getFontData(field->format().font, language);
    if (font.has("name")) field->setFont(font["name"].toText());
    if (field->autoSize() == TextField::AutoSize::NONE) return;
    // Measured after setFont, because new letters change the size of a field that fits its text.
    // The pivot goes to the middle: x 10 and width 100 give 60.
    const auto bounds = field->ownBounds();
    field->setPivot(bounds.x + bounds.width / 2, bounds.y + bounds.height / 2);
  } else if (auto* button = dynamic_cast<Button*>(&object)) {
    // The whole format is read, changed in its typeface alone and set again, so its other values
    // stay.
    auto format = button->textFormat();
    const auto font = getFontData(format.font, language);
    if (!font.has("name")) return;
    format.font = font["name"].toText();
    button->setTextFormat(format);
  }
}

}  // namespace ravelo
