#pragma once

#include <array>
#include <cstddef>

#include "board/actions/AnimatedGame.h"

namespace ravelo {

// As much as a board can show at once: 81 drops, blockers on every second cell, and thirty effects.
class BusyBoard {
 public:
  explicit BusyBoard(Device& device)
      : _device(device), _screen(device, std::vector<std::string_view>(9, ".........")) {
    constexpr std::array BLOCKERS{ObjectType::ICE_1,   ObjectType::ANTI_MOVE, ObjectType::VINE_1,
                                  ObjectType::CLOUD_3, ObjectType::SAND_2,    ObjectType::ICE_BLOCK_4};
    for (int cell = 0; cell < 81; cell += 2)
      _screen.game.put(cell % 9, cell / 9, BLOCKERS[static_cast<std::size_t>(cell / 2) % BLOCKERS.size()]);
    _screen.start();
  }

  // The effects begin anew before they have ended.
  void turn() {
    if (_turns++ % 10 == 0)
      for (int i = 0; i < 30; ++i)
        begin(i, {i * 7 % 9, i * 5 % 9});
    _device.turn();
  }

 private:
  void begin(int i, FieldCoord cell) {
    GameViewConfig& views = _screen.views;
    if (i % 5 == 0) views.effects().stripeSplash(cell, i % 2 == 0, ItemColor::GREEN);
    if (i % 5 == 1) views.effects().flyPaint(cell, {4, 4}, ItemColor::RED, 1, 1, nullptr);
    if (i % 5 == 2) views.floatingWords().score(100 * i, ItemColor::CYAN, centerOf(cell));
    if (i % 5 > 2) views.effects().show(static_cast<BoardEffect>(i % 8), cell);
  }

  Device& _device;
  AnimatedGame _screen;
  int _turns = 0;
};

}  // namespace ravelo
