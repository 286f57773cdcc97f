#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"
#include "ui/layout/WrapperSB.h"

namespace ravelo {

class Character;
class DelayedCall;
class Match3Logic;
struct Match3Event;

// Who stands beside the board.
namespace CharactersLevelMap {
using Pair = std::array<std::string_view, 2>;  // the left one, the right one
Pair getCharacters(int level, bool isBattle);
}  // namespace CharactersLevelMap

// Two of the cast beside the board. They greet the player, cheer good moves, worry when moves run out, and
// get bored when nothing happens.
class CharactersHUD : public WrapperSB, public Lifetime {
 public:
  CharactersHUD(const std::shared_ptr<Container>& root, Match3Logic& level);
  ~CharactersHUD() override;

  std::shared_ptr<Node> find(std::string_view animal) const;  // none if it has the evening off
  // Until it closes, the two stand in the light of a dialog, in "left" and "right".
  void stepInto(const std::shared_ptr<Container>& light);

 private:
  void onSuccessfulSwitch(const Match3Event& event);
  void onCascadeCombo(const Match3Event& event);
  void onUseBooster(const Match3Event& event);
  void onOutOfMoves(const Match3Event& event);
  void onBuyMoves(const Match3Event& event);
  void onGiveUp(const Match3Event& event);
  void onEndGame(const Match3Event& event);
  void onGameWin(const Match3Event& event);
  void onBeginMove(const Match3Event& event);
  void onEndMove(const Match3Event& event);

  struct Actor {
    std::string_view animal;
    std::shared_ptr<Character> character;
  };

  void standIn(const std::shared_ptr<Container>& place);
  void react(std::string_view reaction);  // both
  void react(std::string_view left, std::string_view right);
  void waitForIdle();
  void stopIdle();

  Match3Logic& _level;
  std::array<Actor, 2> _actors;        // the left one, the right one
  const Container* _place = nullptr;   // where they stand: beside the board, or in a light
  std::shared_ptr<DelayedCall> _idle;  // none once the level is decided
};

}  // namespace ravelo
