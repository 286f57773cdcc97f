#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "match3/actions/ActionData.h"
#include "match3/damage/Damage.h"
#include "match3/log/MovesStatistic.h"
#include "match3/matching/DropsComboData.h"
#include "match3/objects/ModelFactory.h"
#include "match3/objects/SpecElementVO.h"

namespace ravelo {

class ActionAnimator;
class CameraModel;
class DamageChain;
class DropPhysics;
class DropsMatcher;
class DropsMoveHelper;
class EndGameCascade;
class EndGameController;
class FieldModel;
class FireFlyManager;
class FireFlyTargetCalculator;
class GameCommunicator;
class GameModeBase;
class IActionProcessor;
class Match3EventDispatcher;
class MixMaker;
class MovesLog;
class SeededRand;
class ShuffleController;
class SpawnPointManager;
class SpecialDropSpawnManager;
class WeightedColorGenerator;
struct GameFieldData;
struct LevelConfig;
struct LevelInfo;

// Where a level's seed may come from besides its description.
struct SeedSource {
  std::uint32_t strongRandomSeed = 0;  // set by hand; 0: none
  std::uint32_t clock = 0;             // milliseconds, for a level without any seed of its own
};

// One level in play. It owns everything that belongs to the level and shares nothing with any other, so
// levels run side by side on threads of their own.
//
// Every operation computes all that follows from it at once, writes it down as steps of records and hands
// them to the animator. The turn goes on in calls that wait until the records have been played.
class Match3Logic {
 public:
  // Makes every part in the order that replays rely on; the board is still empty.
  Match3Logic(std::unique_ptr<LevelConfig> config, LevelInfo info, Match3EventDispatcher& events,
              MovesLog& movesLog, SeedSource seeds = {});
  ~Match3Logic();
  Match3Logic(const Match3Logic&) = delete;
  Match3Logic& operator=(const Match3Logic&) = delete;

  // Builds and fills the board and starts the animator; without a processor the level plays without pictures.
  void init(std::unique_ptr<IActionProcessor> processor = nullptr);
  // Lets the board settle before the first move.
  void startAutoFalling();
  // Then come the boosters that were chosen for the start, one at a time, the last first; the board rests in
  // between. Tells the code of each when it is there, and none after the last.
  using StartBoosterPut = std::function<void(const std::string& code)>;
  void putStartBoosters(const StartBoosterPut& whenPut, std::size_t done = 0);
  // After a lost game was resumed: shuffles when there is no move.
  void continueGame();
  // Ends play at once. The models stay readable until this object goes; late views may still ask for them.
  void dispose();
  bool isLoaded() const;  // from init() to dispose()

  // Moves. The two drops of a swap are neighbours in the window that may move.
  void makeSwap(ItemModel& masterBall, ItemModel& targetBall);
  // Boosters spend no move. One does damage, the other lets two neighbours change places, whatever comes of
  // it; see also DamageChain::reachOf.
  void useBooster(int toX, int toY, BoosterType type);
  void swapForFree(FieldCoord from, FieldCoord to);
  // Puts specials in the place of random plain drops and lets the board settle.
  void addSpecItems(std::span<const SpecElementVO> specElements);

  // Runs the board to rest after the given steps, and goes on to the end of the move when nothing is left.
  void beginMoveLifeCycle(ActionRun actions = {}, TriggerDrops triggers = {}, const DamageInfo& cause = {});
  // Destroys the groups one after another, a step each.
  void makeChaneDestroyTargets(const std::vector<std::vector<BaseModel*>>& groups, bool doubleDamage);

  // The parts of the level.
  LevelConfig& config() const { return *_config; }
  const LevelInfo& info() const { return *_info; }
  GameFieldData& gdata() const { return *_gdata; }
  Match3EventDispatcher& events() const { return _events; }
  MovesLog& movesLog() const { return _movesLog; }
  ModelFactory& models() { return _models; }
  ActionStepPool& steps() { return _steps; }
  MovesStatistic& movesStatistic() { return _movesStatistic; }
  GameCommunicator& communicator() const { return *_communicator; }
  WeightedColorGenerator& colorGenerator() const { return *_colorGenerator; }
  SpawnPointManager& spawnPointManager() const { return *_spawnPointManager; }
  FieldModel& field() const { return *_field; }
  CameraModel& camera() const { return *_camera; }
  FireFlyManager& fireFlyManager() const { return *_fireFlyManager; }
  FireFlyTargetCalculator& fireFly() const { return *_fireFly; }
  GameModeBase& gameMode() const { return *_gameMode; }
  DropsMoveHelper& moveHelper() const { return *_moveHelper; }
  DamageChain& damage() const { return *_damage; }
  DropsMatcher& matcher() const { return *_matcher; }
  SeededRand& matcherRandom() const { return *_matcherRandom; }  // stripes of transforming mixes
  ShuffleController& shuffle() const { return *_shuffle; }
  EndGameController& endGame() const { return *_endGame; }
  ActionAnimator& animator() const { return *_animator; }

 private:
  // The turn, in the order in which it goes.
  void doMove(TriggerDrops drops);
  void makeMix(TriggerDrops drops);
  void makeCombo(TriggerDrops drops);
  void wrongSwapEnd();
  bool settle(TriggerDrops triggers);
  void makeEndMoveActions();
  void beforeMoveEnd();
  void onMoveEnd();
  void tellMoveEnd();

  // In the order in which they are made. Each consumer of random numbers has a stream of its own; all start
  // from the level's seed.
  std::unique_ptr<LevelConfig> _config;
  std::unique_ptr<LevelInfo> _info;
  Match3EventDispatcher& _events;
  MovesLog& _movesLog;
  ModelFactory _models;
  ActionStepPool _steps;
  std::unique_ptr<GameFieldData> _gdata;
  std::unique_ptr<GameCommunicator> _communicator;
  std::unique_ptr<SeededRand> _colorRandom, _spawnRandom, _fireFlyRandom, _matcherRandom, _cascadeRandom,
      _shuffleRandom, _fallRandom, _fieldRandom;
  std::unique_ptr<WeightedColorGenerator> _colorGenerator;
  std::unique_ptr<FieldModel> _field;
  std::unique_ptr<SpawnPointManager> _spawnPointManager;
  std::unique_ptr<SpecialDropSpawnManager> _specialDropSpawnManager;
  std::unique_ptr<CameraModel> _camera;
  std::unique_ptr<FireFlyManager> _fireFlyManager;
  std::unique_ptr<ActionAnimator> _animator;
  std::unique_ptr<DamageChain> _damage;
  std::unique_ptr<GameModeBase> _gameMode;
  std::unique_ptr<DropsMoveHelper> _moveHelper;
  std::unique_ptr<FireFlyTargetCalculator> _fireFly;
  std::unique_ptr<DropsMatcher> _matcher;
  std::unique_ptr<MixMaker> _mixMaker;
  std::unique_ptr<ShuffleController> _shuffle;
  std::unique_ptr<EndGameCascade> _endGameCascade;
  std::unique_ptr<EndGameController> _endGame;
  std::unique_ptr<DropPhysics> _physics;

  MovesStatistic _movesStatistic;
  ActionRun _actions;             // steps of the running life cycle
  bool _userMovePending = false;  // an accepted swap whose end has not been told yet
};

}  // namespace ravelo
