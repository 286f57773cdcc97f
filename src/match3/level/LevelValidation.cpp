#include "match3/level/LevelValidation.h"

#include <algorithm>
#include <string>

#include "match3/board/ActiveFieldModel.h"
#include "match3/events/Match3Debug.h"
#include "match3/level/LevelConfig.h"

namespace ravelo {

namespace {

class Validation {
 public:
  Validation(LevelConfig& config, Match3EventDispatcher& bus) : _config(config), _bus(bus) {}

  bool run() {
    require(!_config.tileMap.empty(), "it has no board");
    require(_config.accelerationMap.size() >= _config.tileMap.size(),
            "its traffic map is smaller than its board");
    require(_config.numberOfItemColors >= 1 && _config.numberOfItemColors <= DROP_COLOR_COUNT,
            "it needs 1 to 8 colours");
    require(_config.levelVariant.type != LevelType::NONE, "it has no goal");
    if (!_usable) return false;
    checkPipes();
    checkSpawnPoints();
    leaveOutStrayCells();
    leaveOutOverhangingBlockers();
    return _usable;
  }

 private:
  void require(bool condition, std::string_view reason) {
    if (condition) return;
    Match3Debug::error(_bus, "The level cannot be played: " + std::string(reason));
    _usable = false;
  }
  bool isOnBoard(const FieldCoord& cell) const {
    return cell.x >= 0 && cell.x < _config.sizeX() && cell.y >= 0 && cell.y < _config.sizeY();
  }

  void checkPipes() {
    for (const Portal& pipe : _config.portals) {
      require(isOnBoard(pipe.coordinate), "pipe " + pipe.id + " is off the board");
      require(pipe.connection.has_value(), "pipe " + pipe.id + " leads nowhere");
    }
    for (const PortalTube& tube : _config.portalTubes)
      require(tube.portalA && tube.portalB, "tube " + std::to_string(tube.id) + " has no pipes");
  }

  void checkSpawnPoints() {
    for (const SpawnPointData& point : _config.spawnPoints) {
      require(isOnBoard(point.coordinate), "spawn point " + std::to_string(point.id) + " is off the board");
      require(point.normal.has_value(), "spawn point " + std::to_string(point.id) + " has no direction");
    }
  }

  template <class Condition>
  void leaveOut(std::vector<FieldCoord>& cells, std::string_view what, Condition isStray) {
    if (std::erase_if(cells, isStray) > 0)
      Match3Debug::error(_bus, "The level has " + std::string(what) + " off the board");
  }

  void leaveOutStrayCells() {
    const auto isOff = [this](const FieldCoord& cell) { return !isOnBoard(cell); };
    for (PortalTube& tube : _config.portalTubes)
      leaveOut(tube.segments, "a tube", isOff);
    for (BubbleSystem& system : _config.levelVariant.saveBubble)
      leaveOut(system.saveLineSegment, "a save line", isOff);
    for (MistFillRow& row : _config.levelVariant.potion.manualFillRows)
      leaveOut(row.coordinates, "mist", isOff);
    // A camera may look past an edge, but not past the whole board.
    constexpr int REACH = ActiveFieldModel::CAMERA_FOCUS;
    leaveOut(_config.cameraTargets, "a camera point", [this](const FieldCoord& target) {
      return target.x < -REACH || target.x >= _config.sizeX() + REACH || target.y < -REACH ||
             target.y >= _config.sizeY() + REACH;
    });
    if (_config.cameraTargets.empty()) _config.cameraTargets = {{REACH, REACH}};
  }

  void leaveOutOverhangingBlockers() {
    for (int y = 0; y < _config.sizeY(); ++y)
      for (int x = 0; x < _config.sizeX(); ++x) {
        auto& codes = _config.tileMap[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
        const auto overhangs = [&](int code) {
          const ObjectTraits& blocker = traits(BlockerType::getTypeByCode(code));
          return x + blocker.width > _config.sizeX() || y + blocker.height > _config.sizeY();
        };
        if (std::erase_if(codes, overhangs) > 0)
          Match3Debug::error(_bus, "The level has a blocker that does not fit on the board");
      }
  }

  LevelConfig& _config;
  Match3EventDispatcher& _bus;
  bool _usable = true;
};

}  // namespace

bool validate(LevelConfig& config, Match3EventDispatcher& bus) {
  return Validation(config, bus).run();
}

}  // namespace ravelo
