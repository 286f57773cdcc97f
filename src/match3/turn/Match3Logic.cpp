#include "match3/turn/Match3Logic.h"

#include <utility>

#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionDataFactories.h"
#include "match3/actions/ActionEventProcessor.h"
#include "match3/board/BoardBuilder.h"
#include "match3/board/CameraModel.h"
#include "match3/board/FieldModel.h"
#include "match3/catalogue/StartBoosters.h"
#include "match3/damage/DamageChain.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/fireflies/FireFlyTargetCalculator.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/mixes/MixMaker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/physics/DropPhysics.h"
#include "match3/random/SeededRand.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/spawn/SpecialDropSpawnManager.h"
#include "match3/spawn/WeightedColorGenerator.h"
#include "match3/turn/EndGameCascade.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/ShuffleController.h"

namespace ravelo {

namespace {
std::uint32_t chooseSeed(const LevelConfig& config, const LevelInfo& info, const SeedSource& seeds) {
  if (seeds.strongRandomSeed != 0) return seeds.strongRandomSeed;
  if (config.randomSeed != 0) return config.randomSeed;
  if (info.useSeeds && !config.seeds.empty())
    return config.seeds[static_cast<std::uint32_t>(info.repeat) % config.seeds.size()];
  return seeds.clock;
}
}  // namespace

// The order decides: later parts read what earlier ones have set, and listeners hear in the order in which
// they register.
Match3Logic::Match3Logic(std::unique_ptr<LevelConfig> config, LevelInfo info, Match3EventDispatcher& events,
                         MovesLog& movesLog, SeedSource seeds)
    : _config(std::move(config)),
      _info(std::make_unique<LevelInfo>(std::move(info))),
      _events(events),
      _movesLog(movesLog),
      _gdata(std::make_unique<GameFieldData>(*_config, *_info)),
      _communicator(std::make_unique<GameCommunicator>()) {
  const std::uint32_t seed = chooseSeed(*_config, *_info, seeds);
  _config->randomSeed = seed;
  for (auto* stream : {&_colorRandom, &_spawnRandom, &_fireFlyRandom, &_matcherRandom, &_cascadeRandom,
                       &_shuffleRandom, &_fallRandom, &_fieldRandom})
    *stream = std::make_unique<SeededRand>(seed);

  _colorGenerator = std::make_unique<WeightedColorGenerator>(_config->numberOfItemColors,
                                                             _config->colorWeights, *_colorRandom);
  if (_gdata->isLoser) _gdata->dominantColors = _colorGenerator->setDominantColors(_gdata->spawnPointColors);
  _field = std::make_unique<FieldModel>(_gdata->sizeX, _gdata->sizeY, _models, *_communicator);
  _spawnPointManager = std::make_unique<SpawnPointManager>(*this, *_spawnRandom);
  _specialDropSpawnManager =
      std::make_unique<SpecialDropSpawnManager>(_config->specialItemsAmmunitionData, *_spawnPointManager);
  _camera = CameraModel::create(*this);
  _fireFlyManager = std::make_unique<FireFlyManager>(*this);
  _animator = std::make_unique<ActionAnimator>(_events);
  _damage = std::make_unique<DamageChain>(*this);
  _gameMode = GameModeBase::create(*this);
  _moveHelper = std::make_unique<DropsMoveHelper>(*this);
  _fireFly = std::make_unique<FireFlyTargetCalculator>(*this, *_fireFlyRandom);
  _matcher = std::make_unique<DropsMatcher>(*this);
  _mixMaker = std::make_unique<MixMaker>(*this);
  _shuffle = std::make_unique<ShuffleController>(*this, *_shuffleRandom);
  _endGameCascade = std::make_unique<EndGameCascade>(*this, *_cascadeRandom);
  _endGame = std::make_unique<EndGameController>(*this, *_endGameCascade);
  _physics = std::make_unique<DropPhysics>(*this, *_fallRandom);
  _communicator->addListener(*_specialDropSpawnManager);
}

Match3Logic::~Match3Logic() {
  dispose();
}

void Match3Logic::init(std::unique_ptr<IActionProcessor> processor) {
  _movesLog.init(_config->randomSeed, *_info, *_gdata);
  buildBoard(*this);
  _events.dispatchEventWith(Match3EventType::FIELD_INIT_COMPLETED);
  _animator->start(processor ? std::move(processor) : std::make_unique<ActionProcessor>(*this));
}

void Match3Logic::startAutoFalling() {
  _animator->perform([this] {
    const StepRef step = _steps.makeStep();
    _camera->makeMove(*step);
    if (!step->isEmpty()) _animator->addAnimationEvent(step);
    _animator->push([this] { beginMoveLifeCycle(); });
  });
}

void Match3Logic::putStartBoosters(const StartBoosterPut& whenPut, std::size_t done) {
  _animator->push([this, whenPut, done] {
    if (_endGame->isGameFinished()) return;
    const std::vector<std::string>& codes = _info->startBoosters;
    if (done == codes.size()) return whenPut({});
    const std::string& code = codes[codes.size() - 1 - done];
    if (const StartBooster* booster = startBoosterByCode(code)) addSpecItems({&booster->drops, 1});
    whenPut(code);
    putStartBoosters(whenPut, done + 1);
  });
}

void Match3Logic::continueGame() {
  _animator->perform([this] {
    if (!_moveHelper->hasPossibleComboOrMix()) _shuffle->run();
  });
}

bool Match3Logic::isLoaded() const {
  return _animator->isRunning();
}

void Match3Logic::dispose() {
  if (!isLoaded()) return;
  _communicator->dispose();
  _gameMode->silence();
  _userMovePending = false;
  _animator->stop();
  _movesLog.clearRunLog();
}

// The turn.

void Match3Logic::makeSwap(ItemModel& masterBall, ItemModel& targetBall) {
  _animator->perform([&] {
    const TriggerDrops drops{&masterBall, &targetBall};
    const FieldCoord from = masterBall.coord(), to = targetBall.coord();
    _matcher->nCascade = 1;
    _events.dispatchEventWith(Match3EventType::BEGIN_MOVE);
    if (_matcher->canSwapToMix(masterBall, targetBall)) {
      doMove(drops);
      _animator->push([this, drops] { makeMix(drops); });
    } else if (_matcher->canSwapToCombo(from, to)) {
      doMove(drops);
      _animator->push([this, drops] { makeCombo(drops); });
    } else {
      _movesLog.pushWrongMove(from, to);
      const StepRef step = _steps.makeStep();
      _communicator->onUnsuccessfulSwitch(masterBall, targetBall, *step);
      _events.dispatchEventWith(Match3EventType::WRONG_MOVE);
      ActionDataFactories::makeWrongSwap(from, to, *step);
      _animator->addAnimationEvent(step);
      _animator->push([this] { wrongSwapEnd(); });
    }
  });
}

void Match3Logic::wrongSwapEnd() {
  _events.dispatchEventWith(Match3EventType::END_MOVE);
  _events.dispatchEventWith(Match3EventType::WRONG_MOVE_END);
  _events.dispatchEventWith(Match3EventType::NEXT_MOVE);
}

void Match3Logic::doMove(TriggerDrops drops) {
  const FieldCoord from = drops.master->coord(), to = drops.slave->coord();
  _movesLog.pushMove(from, to);
  _events.dispatchEventWith(Match3EventType::DO_MOVE);
  _userMovePending = true;
  _field->swap(*_field->getCell(from), *_field->getCell(to));
  const StepRef step = _steps.makeStep();
  _communicator->onSuccessfulSwitch(*drops.master, *drops.slave, *step);  // the move is spent here
  _events.dispatchEventWith(Match3EventType::RIGHT_MOVE);
  ActionDataFactories::makeSwap(from, to, *step);
  _animator->addAnimationEvent(step);
}

void Match3Logic::makeMix(TriggerDrops drops) {
  _actions.clear();
  _damage->setLogicalData(_actions);
  _mixMaker->makeMix(drops);
  const DamageInfo cause = _damage->cause;
  beginMoveLifeCycle(std::move(_actions), {}, cause);
}

void Match3Logic::makeCombo(TriggerDrops drops) {
  beginMoveLifeCycle({}, drops, DamageInfo{.master = drops.master});
}

void Match3Logic::useBooster(int toX, int toY, BoosterType type) {
  if (!_field->isOnBoard(toX, toY)) return;
  _animator->perform([&] {
    _movesLog.pushBooster(nameOf(type), {toX, toY});
    _matcher->nCascade = 1;
    _actions.clear();
    _damage->setLogicalData(_actions);
    _damage->useBooster(toX, toY, type);
    beginMoveLifeCycle(std::move(_actions));
  });
}

void Match3Logic::swapForFree(FieldCoord from, FieldCoord to) {
  _animator->perform([&] {
    _movesLog.pushBooster(nameOf(BoosterType::SWAP), to, &from);
    _matcher->nCascade = 1;
    CellModel &first = *_field->getCell(from), &second = *_field->getCell(to);
    const StepRef step = _steps.makeStep();
    ActionDataFactories::makeSwap(from, to, *step, BoosterType::SWAP);
    _events.dispatchEventWith(Match3EventType::BEGIN_MOVE);  // until the swap has played
    _communicator->onSwap(*first.item, *second.item, *step);
    _animator->addAnimationEvent(step);
    _field->swap(first, second);
    _animator->push([this] { beginMoveLifeCycle(); });
  });
}

void Match3Logic::makeChaneDestroyTargets(const std::vector<std::vector<BaseModel*>>& groups,
                                          bool doubleDamage) {
  if (groups.empty()) return;
  _actions.clear();
  _damage->setLogicalData(_actions);
  // All of them are claimed first: no blast of one group takes a target of another.
  for (const auto& group : groups)
    for (const BaseModel* target : group)
      _damage->damagePull.setDamageTo(_field->getCell(target->coord())->index);
  for (const auto& group : groups)
    _damage->massDestroyTargets(group, doubleDamage);
  beginMoveLifeCycle(std::move(_actions));
}

void Match3Logic::addSpecItems(std::span<const SpecElementVO> specElements) {
  _animator->perform([&] {
    std::vector<ItemModel*> candidates;
    _field->forEachActiveCell([&](CellModel& cell) {
      if (cell.isEnabledForTransform()) candidates.push_back(cell.item);
    });
    ActionRun steps;
    for (const SpecElementVO& element : specElements) {
      const ObjectType type = ItemType::getRandType(element.type, *_fieldRandom);
      for (int i = 0; i < element.count; ++i) {
        const auto drop = VectorUtils::randomPop(candidates, *_fieldRandom);
        if (!drop) break;
        const StepRef step = _steps.makeStep();
        _gameMode->transformModel(**drop, type, (*drop)->color, *step);
        ActionDataFactories::makeTransform(_field->transformDrop(**drop, type), *step);
        steps.push_back(step);
      }
    }
    beginMoveLifeCycle(std::move(steps));
  });
}

void Match3Logic::beginMoveLifeCycle(ActionRun actions, TriggerDrops triggers, const DamageInfo& cause) {
  if (!isLoaded()) return;
  _actions = std::move(actions);
  _damage->setLogicalData(_actions, cause);
  _events.dispatchEventWith(Match3EventType::BEGIN_MOVE);
  const bool rests = settle(triggers);
  if (_actions.empty()) return makeEndMoveActions();

  // Once all of it has played, the board is looked at again, unless it never comes to rest.
  const ActionRun steps = std::exchange(_actions, {});
  _animator->perform([&] {
    _animator->addAnimationEvents(steps);
    _animator->push([this, rests] { rests ? beginMoveLifeCycle() : makeEndMoveActions(); });
  });
}

bool Match3Logic::settle(TriggerDrops triggers) {
  bool rests = _physics->makeFallingCycle(_actions, triggers);
  while (rests && _damage->hasActivatedBombs()) {
    _damage->activateSecondBombBlow();
    rests = _physics->makeFallingCycle(_actions);
  }
  return rests;
}

void Match3Logic::makeEndMoveActions() {
  if (!_camera->beforeMove()) return;
  const StepRef step = _steps.makeStep();
  _camera->makeMove(*step);
  if (step->isEmpty()) return beforeMoveEnd();
  _animator->perform([&] {
    _animator->addAnimationEvent(step);
    _animator->push([this] { beginMoveLifeCycle(); });
  });
}

void Match3Logic::beforeMoveEnd() {
  const StepRef step = _steps.makeStep();
  _gameMode->onEndUserMove(*step);
  if (step->isEmpty()) return onMoveEnd();
  _animator->perform([&] {
    _animator->addAnimationEvent(step);
    _animator->push([this] { onMoveEnd(); });
  });
}

void Match3Logic::onMoveEnd() {
  _endGame->checkConditions();
  _animator->push([this] { tellMoveEnd(); });  // drops may be on their way to new places
}

void Match3Logic::tellMoveEnd() {
  if (_endGame->isGameFinished()) return;
  _events.dispatchEventWith(Match3EventType::END_MOVE);
  if (!std::exchange(_userMovePending, false)) return;
  _gdata->cascade += _matcher->nCascade;
  _events.dispatchEventWith(Match3EventType::RIGHT_MOVE_END);
  _events.dispatchEventWith(Match3EventType::NEXT_MOVE);
}

}  // namespace ravelo
