#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"

namespace ravelo {

class Button;
class Container;
class Quad;

// A box on the top layer with a title, a message and one or two buttons. It needs no asset pack, so the
// player can always be told something, and lies above everything else.
//
// Mouse and fingers press its buttons; so do Enter and Space (the marked button; Tab and the arrows move the
// mark) and Escape (the one that declines). While it is open, it has the keyboard to itself.
class MessageBox : public Lifetime {
 public:
  struct Choice {
    std::string text;
    std::function<void()> action = {};
  };
  struct Content {
    std::string title, message;
    Choice yes = {};
    Choice no = {};              // without a text there is one button
    std::string picture = {};    // on its rim, in place of its document's
    bool inverseColors = false;  // a blue yes and a green no
    double shade = 0;            // darkens what lies beneath, and keeps touches from it
    bool staysOpen = false;      // the buttons act but don't close it
  };

  MessageBox();
  ~MessageBox();

  void show(Content content);  // on top of all else; not while it is open
  void close();
  bool isOpen() const { return _box != nullptr; }

 private:
  void build();
  void answer(bool yes);
  void onKey(const Event& event);
  void mark(bool yes);

  Content _content;
  std::shared_ptr<Quad> _shade;
  std::shared_ptr<Container> _box;
  std::shared_ptr<Button> _yes, _no;
  bool _isYesMarked = true;
};

}  // namespace ravelo
