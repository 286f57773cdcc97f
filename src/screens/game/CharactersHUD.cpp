/*
 * Puts two animals beside the board and lets them react to what happens in the level. The
 * constructor picks the pair, places it and subscribes to the level's events; the handlers turn
 * these into reactions. One timer, _idle, is shared by them all: reactions restart it, a move
 * takes it off the clock, the end of the move puts it back, and the end of the game drops it for
 * good. Screens that cover the board can borrow the pair through stepInto().
 */
#include "screens/game/CharactersHUD.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/core/Framework.h"
#include "match3/actions/ActionData.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/BattleGameMode.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/time/FrameClock.h"
#include "ui/characters/Character.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double WELCOME_DELAY = 1, IDLE_DELAY = 4;

}  // namespace

// On some levels the cat has the evening off. After each of them the two others take turns beside her.
CharactersLevelMap::Pair CharactersLevelMap::getCharacters(int level, bool isBattle) {
  constexpr int WITHOUT_CAT[] = {0, 5, 15, 30, 45, 60, 75};
  const bool isListed = level > 0 && level <= 75;
  // Finds the last listed level that is not above this one; the leading 0 gives levels 1 to 4
  // something to find. Level 17 gets 15, and the difference of 2 puts the lion beside the cat;
  // level 16 gets the pig. Level 15 itself has pig and lion.
  const int last = isListed ? *std::prev(std::ranges::upper_bound(WITHOUT_CAT, level)) : 0;
  // Up to level 75 the list alone decides and isBattle is ignored. Beyond it the cat is missing in
  // battles, and the others go by odd and even levels: 81 has the pig, 82 the lion.
  if (isListed ? level == last : isBattle) return {Character::PIG, Character::LION};
  return {Character::CAT, (level - last) % 2 != 0 ? Character::PIG : Character::LION};
}

CharactersHUD::CharactersHUD(const std::shared_ptr<Container>& root, Match3Logic& level)
    : WrapperSB(root), _level(level) {
  const bool isBattle = level.gameMode().type() == LevelType::BATTLE;
  const auto animals = CharactersLevelMap::getCharacters(level.info().level, isBattle);
  for (std::size_t side = 0; side < _actors.size(); ++side)
    _actors[side] = {animals[side], std::make_shared<Character>(animals[side])};
  _actors[1].character->setScaleX(-1);  // both look at the middle
  standIn(root);

  Match3EventDispatcher& events = level.events();
  events.addEventListener<&CharactersHUD::onSuccessfulSwitch>(Match3EventType::ON_SUCCESSFUL_SWITCH, *this);
  events.addEventListener<&CharactersHUD::onCascadeCombo>(Match3EventType::ON_CASCADE_COMBO, *this);
  events.addEventListener<&CharactersHUD::onUseBooster>(Match3EventType::ON_USE_INGAME_BOOSTER, *this);
  events.addEventListener<&CharactersHUD::onOutOfMoves>(Match3EventType::ON_OUT_OF_MOVES, *this);
  events.addEventListener<&CharactersHUD::onBuyMoves>(Match3EventType::ON_BUY_MOVES, *this);
  events.addEventListener<&CharactersHUD::onGiveUp>(Match3EventType::ON_GIVE_UP, *this);
  events.addEventListener<&CharactersHUD::onEndGame>(Match3EventType::END_GAME, *this);
  events.addEventListener<&CharactersHUD::onGameWin>(Match3EventType::ON_GAME_WIN, *this);
  events.addEventListener<&CharactersHUD::onBeginMove>(Match3EventType::BEGIN_MOVE, *this);
  events.addEventListener<&CharactersHUD::onEndMove>(Match3EventType::END_MOVE, *this);

  FrameClock& clock = frames();
  clock.delayCall(WELCOME_DELAY, alive([this] { react(Reactions::WELCOME); }));
  // Uses the react() with two arguments, which leaves the timer alone, so the timer isn't
  // restarted from its own callback.
  _idle = clock.delayCall(IDLE_DELAY, alive([this] { react(Reactions::IDLE, Reactions::IDLE); }));
}

CharactersHUD::~CharactersHUD() {
  stopIdle();
  // The characters may be standing in a light instead of the root, so each is taken out of
  // wherever it is.
  for (const Actor& actor : _actors)
    actor.character->removeFromParent(true);
}

void CharactersHUD::standIn(const std::shared_ptr<Container>& place) {
  // Serves only for comparison in stepInto() and is not followed as a pointer, so it need not keep
  // the place alive.
  _place = place.get();
  elementOf<Container>(place, "left")->addChild(_actors[0].character);
  elementOf<Container>(place, "right")->addChild(_actors[1].character);
}

std::shared_ptr<Node> CharactersHUD::find(std::string_view animal) const {
  // Gives nullptr for an animal that is not on this level, so callers have to check.
  const auto actor = std::ranges::find(_actors, animal, &Actor::animal);
  return actor == _actors.end() ? nullptr : actor->character;
}

// By the time that a light goes out they may stand in the next one.
void CharactersHUD::stepInto(const std::shared_ptr<Container>& light) {
  standIn(light);
  // If the pair has moved from light A to light B, the removal of A finds another _place and
  // leaves them in B; only the removal of B brings them home. The listener keeps a bare address,
  // as a shared pointer would let the light hold itself alive.
  light->addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener([this, gone = light.get()](const Event&) {
                            if (gone == _place) standIn(root());
                          }));
}

// Whatever they do, they get bored only some time after it.
void CharactersHUD::react(std::string_view reaction) {
  react(reaction, reaction);
  // The timer is empty once the game has ended, and the last reaction must still play.
  if (_idle) _idle->restart();
}

void CharactersHUD::react(std::string_view left, std::string_view right) {
  _actors[0].character->react(left);
  _actors[1].character->react(right);
}

void CharactersHUD::waitForIdle() {
  // After stopIdle() this does nothing, so a late END_MOVE can't wake the boredom after the end.
  if (!_idle) return;
  _idle->restart();
  frames().add(_idle);
}

void CharactersHUD::stopIdle() {
  if (const auto idle = std::exchange(_idle, nullptr)) idle->removeFromClock();
}

// The player's moves.

void CharactersHUD::onBeginMove(const Match3Event&) {
  // Takes the timer off the clock but keeps it, so that waitForIdle() can add it again. A reaction
  // during the move restarts it without putting it back.
  if (_idle) _idle->removeFromClock();
}

void CharactersHUD::onEndMove(const Match3Event&) {
  waitForIdle();
}

void CharactersHUD::onSuccessfulSwitch(const Match3Event&) {
  constexpr int FEW = 5;
  const int moves = _level.gameMode().movesLeft();
  // They worry after each switch that leaves 5 to 1 moves, but the sound comes only at exactly 5.
  if (moves < 1 || moves > FEW) return;
  react(Reactions::WORRY_1);
  if (moves == FEW)
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CAT_OUW, {.instance = Character::CAT});
}

void CharactersHUD::onCascadeCombo(const Match3Event& event) {
  constexpr int GOOD = 3, GREAT = 7;
  if (_level.endGame().isGameFinished()) return;
  const ActionData& combo = **event.get<const ActionData*>();
  // These two types are praised whatever the length of the cascade. Otherwise only a count of
  // exactly 3 or 7 gets a reaction, so 4 to 6 pass in silence instead of cutting off the praise
  // for 3.
  if (combo.type == ObjectType::COLOR_BOMB || combo.type == ObjectType::PAINT)
    react(Reactions::PRAISE_1);
  else if (combo.cascade == GOOD)
    react(Reactions::PRAISE_2);
  else if (combo.cascade == GREAT)
    react(Reactions::PRAISE_7);
}

void CharactersHUD::onUseBooster(const Match3Event&) {
  react(Reactions::PRAISE_6);
}

// The end.

void CharactersHUD::onOutOfMoves(const Match3Event&) {
  // The timer is not dropped here, because the player may still buy moves, and onBuyMoves() needs
  // it again.
  react(Reactions::WORRY_2);
}

void CharactersHUD::onBuyMoves(const Match3Event&) {
  react(Reactions::PRAISE_7);
  waitForIdle();
}

void CharactersHUD::onGiveUp(const Match3Event&) {
  stopIdle();
  react(Reactions::UPSET_2);
}

void CharactersHUD::onEndGame(const Match3Event& event) {
  const EndGameType reason = event.get<GameEnd>()->reason;
  // Of the reasons for an end only these two count as giving up. A second call of onGiveUp() finds
  // no timer and just repeats the reaction.
  if (reason == EndGameType::END_GAME_NO_POSSIBLES || reason == EndGameType::END_GAME_SURRENDER)
    onGiveUp(event);
}

// In a battle one of them has lost.
void CharactersHUD::onGameWin(const Match3Event&) {
  stopIdle();
  // The cast gives null in every other mode, and then both are glad.
  const auto* battle = dynamic_cast<const BattleGameMode*>(&_level.gameMode());
  if (!battle) return react(Reactions::PRAISE_9);
  // The actors stand for the sides of the battle: a win of the right side upsets the left one, and
  // any other result is shown as a win of the left.
  if (battle->winner() == BattleGameMode::Side::RIGHT)
    react(Reactions::UPSET_2, Reactions::PRAISE_9);
  else
    react(Reactions::PRAISE_9, Reactions::UPSET_2);
}

}  // namespace ravelo
