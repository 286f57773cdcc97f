#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "match3/board/FieldCoord.h"
#include "platform/geometry/Point.h"

namespace ravelo {

class BoosterBase;
class BoosterCursor;
class BubbleMain;
class Event;

// The player's hand for boosters: one at a time. While there is one in it, the board takes no moves, and
// marks show what the booster would reach. It is spent when it has been used, and only then.
class BoosterManager : public Lifetime {
 public:
  explicit BoosterManager(BubbleMain& scene) : _scene(scene) {}
  ~BoosterManager();

  // The player owns one, or has come far enough to buy one.
  static bool isBoosterAvailable(std::string_view code);

  // Its button was pressed: takes it in hand, puts it away again, or leads to the shop if there is none.
  void onBoosterTouch(std::string_view code);
  // Puts away whatever is in hand.
  void destroy();
  void letGo();  // the same without a word, at the end of the level
  const BoosterBase* activeBooster() const { return _booster.get(); }

 private:
  void take(std::string_view code);
  void onTouch(const Event& event);
  void aim(Point stage);
  void apply();
  void spend(std::string_view code);

  BubbleMain& _scene;
  std::shared_ptr<BoosterBase> _booster;
  std::shared_ptr<BoosterCursor> _cursor;
  std::optional<FieldCoord> _cell;  // under the cursor, if the booster can be used there
};

}  // namespace ravelo
