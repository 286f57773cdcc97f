#pragma once

#include <memory>

#include "platform/display/Container.h"
#include "ui/dialogs/UIContainer.h"

namespace ravelo {

// A dialog that begins with an empty root and fills it itself, in initialize().
class EmptyUIContainerStarling : public UIContainer {
 protected:
  using UIContainer::UIContainer;

 private:
  std::shared_ptr<Container> buildContent() override { return std::make_shared<Container>(); }
};

}  // namespace ravelo
