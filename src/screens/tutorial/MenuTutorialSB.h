#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class Figure;

// A short film about something new, and a word on it. Who sees it for the first time watches it to its end.
class MenuTutorialSB : public UIContainerSB {
 public:
  // The film is one of content/figures; the text is a token.
  MenuTutorialSB(std::string_view name, std::string_view text)
      : UIContainerSB("dialog_tutorial", MODAL), _name(name), _text(text) {}

 private:
  void initialize() override;
  void onShowCompleted() override;
  void onSeen();

  const std::string _name, _text;
  std::shared_ptr<Figure> _film;
};

}  // namespace ravelo
