#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "base/Lifetime.h"
#include "board/view/BoardSpace.h"
#include "match3/catalogue/ItemColor.h"
#include "platform/geometry/Color.h"

namespace ravelo {

class Container;
class FireFly;
class Node;
struct FireFlyLook;

// Pictures that play once over a cell, or change once and are gone. BoardEffects.cpp has a row for each.
enum class BoardEffect : std::uint8_t {
  BOMB_BLOW,
  TILE_CRACK,
  MUSICAL_EXPLOSION,  // a drop that a colour bomb has caught
  COLOR_BOMB_ACTIVATE,
  COLOR_BOMB_DESTROY,
  PAINT_ACTIVATE,
  PAINT_DESTROY,
  PAINT_TRANSFORM_ITEM,  // paint splashes over a drop
  GLOW,                  // a drop turns into a special
  BLUE_GLOW,             // a vine is hit
  BOOSTER_PICK_WAVE,
  STRIPE_BLOW,       // the middle of a stripe's blast
  RADIUS_BLOW_WAVE,  // a ring: see radiusBlowWave()
  COUNT
};

// Everything that flashes, bursts and flies over one level's board for a moment. Places are cells.
//
// An effect looks after itself. What waits for one gives a callback, which comes once and also where the
// pictures are missing; it never comes when the level is closed first.
class BoardEffects : public Lifetime {
 public:
  using Callback = std::function<void()>;

  // The top layer takes all but the lights that lie under the drops.
  BoardEffects(Container& effectsLayer, Container& middleEffectsLayer);

  // For what others let fly over the board. Blasts lie over it: first the fire, then the pieces.
  Container& layer() const { return *_layer; }

  // Takes away all that flashes and flies over the drops, without a word.
  void clear();

  struct Options {
    double scale = 1;          // how far it reaches; a bomb's radius
    double seconds = 0;        // for those that take as long as the action that shows them
    Color color = WHITE;       // of light and paint
    Callback onEnd = nullptr;  // when it is over
  };
  void show(BoardEffect effect, FieldCoord cell, const Options& options);
  void show(BoardEffect effect, FieldCoord cell) { show(effect, cell, {}); }
  // On another layer in board pixels, for what lies deeper.
  static void showOn(Container& layer, BoardEffect effect, FieldCoord cell, const Options& options);

  // A ring that grows over so many cells.
  void radiusBlowWave(FieldCoord cell, double radius);
  // A flash, and two waves that run from it along the cell's row, or along its column.
  void stripeSplash(FieldCoord cell, bool isVertical, ItemColor color);
  // How long a wave that has just set out takes to a cell. 0 where none is coming.
  double secondsUntilWave(FieldCoord cell) const;

  // The light between two drops that change places, until it is hidden.
  void showSwapGlow(FieldCoord from, FieldCoord to);
  void hideSwapGlow();
  // On a drop that the swap booster has chosen; the second one's is mirrored. Whoever asks takes it away.
  std::shared_ptr<Node> markForSwap(FieldCoord cell, bool isSecond = false);

  // A colour bomb strikes: at once, or with an arm that reaches for the drop, holds it and lets go.
  void lightningStrike(FieldCoord to, FieldCoord from);
  void lightingLine(FieldCoord to, FieldCoord from, Callback onReached, Callback onEnd);

  // A star full of paint sails to the drop that it will colour. The sweep makes its way wider.
  void flyPaint(FieldCoord from, FieldCoord to, ItemColor color, double seconds, double sweep,
                Callback onEnd);

  // Fire-flies on their way, by the number of their flight. The first look-up makes it, as described.
  std::shared_ptr<FireFly> fireFly(const FireFlyLook& look);
  void removeFireFly(int id);
  void removeAllFireFlies();

 private:
  struct Wave {
    FieldCoord from;
    bool isVertical;
  };

  const std::shared_ptr<Container> _layer, _blasts;
  Container& _middleLayer;
  std::weak_ptr<Node> _swapGlow;
  std::vector<Wave> _newWaves;
  std::map<int, std::weak_ptr<FireFly>> _fireFlies;
};

}  // namespace ravelo
