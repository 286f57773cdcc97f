#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "ui/dialogs/UIContainer.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

// A dialog whose content is a layout document.
class UIContainerSB : public UIContainer {
 public:
  template <class Kind = Node>
  std::shared_ptr<Kind> getDialogElement(std::string_view path) const {
    return elementOf<Kind>(MC(), path);
  }

  // Lets a button breathe without end. `time` sets the pace: a breath takes four times as long.
  static void animationButton(Node& button, double time = 1);

 protected:
  UIContainerSB(Key key, std::string_view className, std::string_view document,
                Backdrop backdrop = Backdrop::NONE)
      : UIContainer(key, className, backdrop), _document(document) {}

 private:
  std::shared_ptr<Container> buildContent() override { return SBuilder::build(_document); }

  const std::string _document;
};

}  // namespace ravelo
