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

  // Once a turn. Over what wants to be clicked it is a hand.
  void update(bool isHand);

 private:
  struct Free {
    void operator()(SDL_Cursor* cursor) const;
  };

  std::unique_ptr<SDL_Cursor, Free> _arrow, _hand;
  bool _isHand = false;
};

}  // namespace ravelo
