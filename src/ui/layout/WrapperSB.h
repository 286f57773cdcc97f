#pragma once

#include <memory>
#include <string_view>
#include <utility>

#include "platform/display/Container.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

// A class of its own for a part of a screen that stands in the screen's document: a panel, a button with
// its numbers.
class WrapperSB {
 public:
  explicit WrapperSB(std::shared_ptr<Container> root) : _root(std::move(root)) {}
  virtual ~WrapperSB() = default;

  const std::shared_ptr<Container>& root() const { return _root; }  // none after dispose()
  template <class Kind = Node>
  std::shared_ptr<Kind> getDialogElement(std::string_view path) const {
    return elementOf<Kind>(_root, path);
  }
  bool isVisible() const { return _root && _root->isVisible(); }
  void setVisible(bool visible) {
    if (_root) _root->setVisible(visible);
  }
  // Lets go of the part; the screen still owns it.
  virtual void dispose() { _root.reset(); }

 private:
  std::shared_ptr<Container> _root;
};

}  // namespace ravelo
