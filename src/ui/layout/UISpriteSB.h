#pragma once

#include <memory>
#include <string_view>

#include "platform/display/Container.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

// A part of a screen with a layout document of its own: a row of a list, a button of the map.
class UISpriteSB : public Container {
 public:
  explicit UISpriteSB(std::string_view document) : _content(SBuilder::build(document)) {
    if (_content) addChild(_content);
  }

  // What was built; none if there is no such document.
  const std::shared_ptr<Container>& MC() const { return _content; }
  template <class Kind = Node>
  std::shared_ptr<Kind> getDialogElement(std::string_view path) const {
    return elementOf<Kind>(_content, path);
  }

 private:
  const std::shared_ptr<Container> _content;
};

}  // namespace ravelo
