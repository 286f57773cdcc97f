#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "base/Text.h"
#include "match3/board/CellSet.h"
#include "match3/events/Match3Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelValidation.h"
#include "match3/level/VerifyingKeyType.h"

namespace ravelo {

namespace {

// No level comes near these. A few bytes of a binary object can name one long list a thousand times.
constexpr std::size_t MAX_ENTRIES = 1000;
constexpr int MAX_COUNT = 1'000'000;

// Parts of an entry, read without a message: what is no number counts as 0.
double numberOf(const Value& value) {
  return value.isNumber() || value.isText() ? value.toNumber() : 0;
}
int intOf(const Value& value) {
  return Value(numberOf(value)).toInt();
}
int countOf(const Value& value) {
  return std::clamp(intOf(value), 0, MAX_COUNT);
}
// A number of swaps, which may lie below 0.
int intervalOf(const Value& value) {
  return std::clamp(intOf(value), -MAX_COUNT, MAX_COUNT);
}
int dropsOf(const Value& value) {
  return std::clamp(intOf(value), 0, CellSet::MAX_CELLS);
}
FieldCoord coordOf(const Value& pair) {
  return {intOf(pair[0]), intOf(pair[1])};
}
Normal normalOf(const Value& pair) {
  return {numberOf(pair[0]), numberOf(pair[1])};
}

// Reads a level object key by key. The order is fixed, as it is the order of the messages in the log, and
// later keys need earlier ones: contracts the goal, tubes the pipes, factories the points that they
// configure.
//
// Keys that only the level editor uses are checked all the same.
class LevelReader {
 public:
  LevelReader(const Value& object, Match3EventDispatcher& bus) : _bus(bus), _keys(object, bus) {}

  std::unique_ptr<LevelConfig> read() {
    if (_keys.has("userId")) _keys.getAsString("userId");
    if (_keys.has("date")) _keys.getAsNumber("date");
    _keys.getAsString("protocolVersion");
    readGoal();
    _config->randomSeed = static_cast<std::uint32_t>(_keys.getAsInt("randomSeed"));
    const Value seeds = optionalList("seeds");
    for (const Value& seed : seeds.items())
      _config->seeds.push_back(Value(numberOf(seed)).toUint());
    _config->numberOfItemColors = _keys.getAsInt("numberOfColors");
    readTileMap();
    readTrafficMap();
    readPipes();
    optionalList("preferredColors");
    readCameraPoints();
    checkInt("levelId");
    if (_keys.has("showTraffic")) _config->showAcceleration = _keys.getAsInt("showTraffic") != 0;
    readTubes();
    if (_keys.has("soCloseTargetPercent"))
      _config->soCloseTargetPercent = _keys.getAsNumber("soCloseTargetPercent");
    if (_keys.has("soCloseTargetValue")) _config->soCloseTargetValue = _keys.getAsInt("soCloseTargetValue");
    if (_keys.has("repeatNumberForHelp"))
      _config->repeatNumberForHelp = _keys.getAsInt("repeatNumberForHelp");
    readSpawnPoints();
    for (const Value& contract : entriesOf(optionalList("contracts")))
      readContract(contract);
    if (_keys.has("reverseLevelIntroCameraScroll"))
      _config->reverseLevelIntroCameraScroll = _keys.getAsBool("reverseLevelIntroCameraScroll");
    checkBool("hardLevel");
    if (_keys.has("colorWeights")) readColorWeights(_keys.getAsObject("colorWeights"));
    checkInt("useRandomColors");
    optionalList("tutorialsToShow");
    checkBool("showIntroCameraScroll");
    return std::move(_config);
  }
  std::vector<std::string> unreadKeys() const { return _keys.unread(); }

 private:
  // Small helpers.
  void error(std::string_view message) const { Match3Debug::error(_bus, message); }
  void checkInt(std::string_view key) const {
    if (_keys.has(key)) _keys.getAsInt(key);
  }
  void checkBool(std::string_view key) const {
    if (_keys.has(key)) _keys.getAsBool(key);
  }
  Value optionalList(std::string_view key) const { return _keys.has(key) ? _keys.getAsArray(key) : Value(); }
  // Reaches into the level object, which stays as it is while it is read.
  std::span<const Value> entriesOf(const Value& list) const {
    if (list.size() > MAX_ENTRIES) error("The level has a list that is too long; its end is left out");
    return list.items().first(std::min(list.items().size(), MAX_ENTRIES));
  }

  // The goal and what belongs to it.

  void readGoal() {
    readCommonGoal();
    if (_goal.type == LevelType::NONE || _goal.type == LevelType::ON_SCORE) {
      const std::string name = _keys.has("levelType") ? _keys.getAsString("levelType") : "null";
      error("Error when creating game mode task conf from name '" + name + "'");
      _goal.type = LevelType::NONE;
      return;
    }
    readCommonGoal();  // each type reads the common keys itself: their messages come twice
    switch (_goal.type) {
      case LevelType::CROSS_LINE:
        readPotions();
        readSaveLines();
        break;
      case LevelType::COLLECT_CONTAINER:
        readPotions();
        break;
      case LevelType::COLLECTOR:
        if (_keys.has("collectorTargets")) readCollectorTargets();
        break;
      case LevelType::FIND_HIDDEN:
        _goal.preferredNumberOfRabbits = countOf(_keys.getAsInt("maxNumberOfTargets"));
        if (_keys.has("maxNumberOfFakes"))
          _goal.preferredNumberOfFireFlies = countOf(_keys.getAsInt("maxNumberOfFakes"));
        break;
      case LevelType::BATTLE:
        readSide("leftTargets", _goal.leftTargets);
        readSide("rightTargets", _goal.rightTargets);
        if (_keys.has("targetCount")) _goal.targetCount = countOf(_keys.getAsInt("targetCount"));
        break;
      default:
        break;
    }
  }

  void readCommonGoal() {
    _goal.type = levelTypeByName(_keys.getAsString("levelType"));
    _goal.movesLimit = countOf(_keys.getAsInt("movesLimit"));
    if (_keys.has("starPoints")) readStarPoints(_keys.getAsArray("starPoints"));
  }

  // A shorter list has fewer stars: nobody reaches a score that isn't there.
  void readStarPoints(const Value& scores) {
    constexpr double MOST = std::numeric_limits<int>::max();
    if (!scores.isList()) return;
    for (std::size_t i = 0; i < _goal.scoreTargets.size(); ++i) {
      const double score = scores[i].leadingNumber();
      _goal.scoreTargets[i] = static_cast<int>(std::isnan(score) ? MOST : std::clamp(score, 0.0, MOST));
    }
  }

  void readPotions() {
    LevelVariantsConfig::Potion& potion = _goal.potion;
    if (_keys.has("generateFloodedLayers")) potion.autoFill = _keys.getAsBool("generateFloodedLayers");
    if (_keys.has("replaceOutsideScreen"))
      potion.replaceOutsideScreen = _keys.getAsBool("replaceOutsideScreen");
    for (const Value& points : entriesOf(_keys.getAsArray("floodedLayers"))) {
      if (points.size() == 0) error("The manual lemonade fill y is empty!");
      MistFillRow& row = potion.manualFillRows.emplace_back();
      for (const Value& point : entriesOf(points))
        row.addCoordinateToRow(coordOf(point));
    }
  }

  void readSaveLines() {
    for (const Value& entry : entriesOf(_keys.getAsArray("saveBubble"))) {
      BubbleSystem& system = _goal.saveBubble.emplace_back();
      system.id = intOf(entry["id"]);
      for (const Value& cell : entriesOf(entry["saveLine"])) {
        const FieldCoord coord{intOf(cell["x"]), intOf(cell["y"]), intOf(cell["normalX"]),
                               intOf(cell["normalY"])};
        if (!coord.isAt(0, 0)) system.saveLineSegment.push_back(coord);  // the editor's empty entries
      }
    }
  }

  void readCollectorTargets() {
    _goal.collectorTargets.clear();
    for (const Value& target : entriesOf(_keys.getAsArray("collectorTargets")))
      _goal.collectorTargets.push_back({intOf(target["code"]), countOf(target["count"])});
    while (_goal.collectorTargets.size() < 3)
      _goal.collectorTargets.push_back({});
  }

  void readSide(std::string_view key, std::array<int, 2>& colors) {
    const Value codes = optionalList(key);
    for (std::size_t i = 0; i < colors.size(); ++i)
      if (colorByCode(intOf(codes[i])) != ItemColor::NONE) colors[i] = intOf(codes[i]);
  }

  // The board. A map that cannot be used stays empty.

  void readTileMap() {
    const Value rows = _keys.getAsArray("tileMap");
    const std::size_t width = rows[0].size(), height = rows.size();
    if (width > LevelConfig::MAX_SIZE || height > LevelConfig::MAX_SIZE ||
        width * height > CellSet::MAX_CELLS)
      return error("The board of the level is too large");
    if (width == 0) return;
    for (const Value& row : rows.items()) {
      if (row.size() != width) error("A row of the tile map is longer or shorter than the first one");
      auto& cells = _config->tileMap.emplace_back(width);
      for (std::size_t x = 0; x < width; ++x)
        for (const Value& code : entriesOf(row[x]))
          cells[x].push_back(intOf(code));
    }
  }

  void readTrafficMap() {
    const Value rows = _keys.getAsArray("trafficMap");
    const auto width = static_cast<std::size_t>(_config->sizeX());
    std::vector<std::vector<Direction>> directions;
    for (std::size_t y = 0; y < _config->tileMap.size(); ++y) {
      if (rows[y].size() < width) return;
      std::vector<Direction>& row = directions.emplace_back();
      for (std::size_t x = 0; x < width; ++x)
        row.push_back(directionOf(intOf(rows[y][x][0]), intOf(rows[y][x][1])));
    }
    _config->accelerationMap = std::move(directions);
  }

  void readCameraPoints() {
    const Value points = optionalList("cameraPoints");
    if (points.size() == 0) return;
    _config->cameraTargets.clear();
    for (const Value& point : entriesOf(points))
      _config->cameraTargets.push_back(coordOf(point));
  }

  // A pipe is linked with the first one before it that it names; a later pipe may take that one over.
  void readPipes() {
    std::vector<Portal>& pipes = _config->portals;
    for (const Value& entry : entriesOf(optionalList("pipes"))) {
      const VerifyingKeyType keys(entry, _bus);
      const Value coord = keys.getAsArray("coord"), normal = keys.getAsArray("normal");
      Portal pipe;
      pipe.coordinate = coord.isList() && normal.isList() ? coordOf(coord) : FieldCoord{-1, -1};
      pipe.normal = normalOf(normal);
      pipe.id = keys.getAsString("id");
      const std::string linkId = keys.getAsString("linkId");
      const auto linked =
          std::find_if(pipes.begin(), pipes.end(), [&](const Portal& other) { return other.id == linkId; });
      if (linked != pipes.end()) {
        linked->connection = pipe.coordinate;
        pipe.connection = linked->coordinate;
      }
      pipes.push_back(std::move(pipe));
    }
  }

  void readTubes() {
    int id = 1;
    for (const Value& entry : entriesOf(optionalList("pipeSegments"))) {
      const VerifyingKeyType keys(entry, _bus);
      if (keys.has("id")) id = countOf(keys.getAsInt("id"));
      PortalTube& tube = _config->portalTubes.emplace_back();
      tube.id = id++;
      for (const Value& cell : entriesOf(keys.getAsArray("coord")))
        tube.segments.push_back(coordOf(cell));
      tube.portalA = lastPipe(keys.getAsString("pipeAId"));
      tube.portalB = lastPipe(keys.getAsString("pipeBId"));
    }
  }
  std::optional<Portal> lastPipe(std::string_view id) const {
    const auto& pipes = _config->portals;
    const auto found =
        std::find_if(pipes.rbegin(), pipes.rend(), [id](const Portal& pipe) { return pipe.id == id; });
    return found == pipes.rend() ? std::nullopt : std::optional(*found);
  }

  // New drops.

  void readSpawnPoints() {
    if (_keys.has("factoriesMap")) {
      for (const Value& place : entriesOf(_keys.getAsArray("factoriesMap"))) {
        SpawnPointData& point = _config->spawnPoints.emplace_back();
        point.id = intOf(place["factoryId"]);
        point.coordinate = place["coord"].isList() ? coordOf(place["coord"]) : FieldCoord{-1, -1};
      }
    } else {
      // Without any of its own a level gets them along its top.
      for (int x = 0; x < std::min(9, _config->sizeX()); ++x) {
        SpawnPointData& point = _config->spawnPoints.emplace_back();
        point.id = 1;
        point.coordinate = {x, 0};
        point.normal = Normal{0, 1};
      }
    }
    for (const Value& factory : entriesOf(optionalList("factories")))
      readFactory(factory);
  }

  void readFactory(const Value& factory) {
    std::vector<ItemColor> colors;
    for (const Value& code : entriesOf(factory["colors"]))
      addKnown(colors, colorByCode(intOf(code)), code);
    std::vector<ObjectType> products;
    for (const Value& code : entriesOf(factory["products"]))
      addKnown(products, ItemType::getTypeByCode(intOf(code)), code);
    for (SpawnPointData& point : _config->spawnPoints) {
      if (point.id != intOf(factory["id"])) continue;
      if (factory["normal"].isList()) point.normal = checkedNormal(factory["normal"]);
      point.colors = colors;
      point.ammunition = products;
    }
  }
  // Reports a normal that isn't straight. A diagonal one works all the same.
  Normal checkedNormal(const Value& pair) const {
    const Normal normal = normalOf(pair);
    if ((normal.x == 0) == (normal.y == 0))
      error("NO create spawn point normalType from normal '(" + Text::fromNumber(normal.x) + ", " +
            Text::fromNumber(normal.y) + ")'");
    return normal;
  }
  template <class Kind>
  void addKnown(std::vector<Kind>& kinds, Kind kind, const Value& code) const {
    if (kind == Kind::NONE)
      error("The level names an unknown drop or colour: " + std::to_string(intOf(code)));
    else
      kinds.push_back(kind);
  }

  void readContract(const Value& contract) {
    const ObjectType product = ItemType::getTypeByCode(intOf(contract["product"]));
    const int duration = intervalOf(contract["duration"]);
    const int min = dropsOf(contract["min"]), max = dropsOf(contract["max"]);
    if (!traits(product).rootKind) {
      error("The level schedules an unknown drop: " + std::to_string(intOf(contract["product"])));
    } else if (product == ObjectType::CONTAINER) {
      _goal.potion.spawnPotionAfterNumSwitches = duration;
      _goal.potion.minNumPotionOnScreen = min;
      _goal.potion.maxNumPotionOnScreen = max;
    } else if (product == ObjectType::STONE) {
      _config->stoneSpawnRate = duration;
      _config->minNumStoneOnScreen = min;
      _config->maxNumStoneOnScreen = max;
    } else {
      _config->specialItemsAmmunitionData.push_back(
          {product, duration, dropsOf(contract["amount"]), intervalOf(contract["startValue"])});
    }
  }

  void readColorWeights(const Value& weights) {
    for (int id = 1; id <= DROP_COLOR_COUNT; ++id) {
      const std::string_view name = nameOf(colorFromId(id));
      if (!weights.contains(name)) continue;
      double weight = weights[name].toNumber();
      if (!std::isfinite(weight) || weight < 0) {
        error("The level has a bad weight of the colour " + std::string(name));
        weight = 0;
      }
      _config->colorWeights[static_cast<std::size_t>(id)] = weight;
    }
  }

  Match3EventDispatcher& _bus;
  VerifyingKeyType _keys;
  std::unique_ptr<LevelConfig> _config = std::make_unique<LevelConfig>();
  LevelVariantsConfig& _goal = _config->levelVariant;
};

}  // namespace

std::unique_ptr<LevelConfig> LevelConfigFactory::createFromObject(const Value& object,
                                                                  Match3EventDispatcher& bus) {
  std::unique_ptr<LevelConfig> config = LevelReader(object, bus).read();
  return validate(*config, bus) ? std::move(config) : nullptr;
}

std::vector<std::string> LevelConfigFactory::unreadKeys(const Value& object) {
  Match3EventDispatcher nobodyHears;
  LevelReader reader(object, nobodyHears);
  reader.read();
  return reader.unreadKeys();
}

}  // namespace ravelo
