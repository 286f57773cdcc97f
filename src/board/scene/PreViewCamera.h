#pragma once

#include <functional>
#include <vector>

#include "base/Lifetime.h"
#include "match3/board/FieldCoord.h"

namespace ravelo {

class FieldContainer;
struct LevelConfig;

// Travels over a large board before the level begins, so that the player sees all of it.
class PreViewCamera : public Lifetime {
 public:
  // Stands on its first target at once.
  PreViewCamera(FieldContainer& board, const LevelConfig& config);
  ~PreViewCamera();  // a journey under way ends without a word

  void play(std::function<void()> onComplete);
  // To where the level begins, if the journey has ended elsewhere.
  void comeBack(std::function<void()> onComplete);

 private:
  void hop();
  void end();

  FieldContainer& _board;
  const FieldCoord _home;
  std::vector<FieldCoord> _targets;
  std::size_t _current = 0;
  std::function<void()> _onComplete;  // none while it rests
};

}  // namespace ravelo
