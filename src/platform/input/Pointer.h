#pragma once

#include <memory>

struct SDL_Cursor;

namespace ravelo {

// The system's mouse pointer. Phones have none, and nothing here does harm there.
class Pointer {
 public:
  Pointer();
  ~Pointer();

  void hide();
  void show();
  // The hand wherever the pointer is, or only over what wants to be clicked.
  void setAlwaysHand(bool always) { _isAlwaysHand = always; }

  // Once a turn.
  void update(bool isOverButton);

 private:
  struct Free {
    void operator()(SDL_Cursor* cursor) const;
  };

  std::unique_ptr<SDL_Cursor, Free> _arrow, _hand;
  bool _isAlwaysHand = false;
  bool _isHand = false;
};

}  // namespace ravelo
