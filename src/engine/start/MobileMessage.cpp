#include "engine/start/MobileMessage.h"

#include <string>
#include <utility>

#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

void translate(std::string& text) {
  if (!text.empty()) text = MobileSetup::hardcodedToken(text, Settings::LANGUAGE());
}

}  // namespace

void MobileMessage::show(MessageBox::Content keys) {
  if (keys.message == "connection_problem") keys.picture = "message_plug";
  for (auto* text : {&keys.title, &keys.message, &keys.yes.text, &keys.no.text})
    translate(*text);
  showTexts(std::move(keys));
}

// Those that have waited come before whatever an answer brings.
void MobileMessage::showTexts(MessageBox::Content content) {
  auto& self = Run::get<MobileMessage>();
  for (auto* choice : {&content.yes, &content.no})
    choice->action = [&self, action = std::move(choice->action)] {
      self.goOn();
      if (action) action();
    };
  self._waiting.push_back(std::move(content));
  self.goOn();
}

void MobileMessage::goOn() {
  if (_box.isOpen() || _waiting.empty()) return;
  auto next = std::move(_waiting.front());
  _waiting.pop_front();
  _box.show(std::move(next));
}

}  // namespace ravelo
