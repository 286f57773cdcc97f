#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/display/Container.h"
#include "platform/geometry/Point.h"

namespace ravelo {

class Image;
class RoadPointSB;
class WorldScenery;

// One world of the map: its picture, and on it the levels, the ways to its neighbours, and what closes the
// road. The world's document says where everything stands:
//
//   tiles                 as wide as the scene
//   road_point_7          the seventh level of the world
//   portal_in, portal_out the ways to the next world and to the one before
//   stop_8                closes the road in front of the eighth level, while that can't be played
//
// Everything else is decoration.
class WorldTile : public Container {
 public:
  // Without its own document it is a plain one.
  explicit WorldTile(int world);
  ~WorldTile() override;

  // In the picture's own units.
  std::optional<Point> placeOf(int level) const;
  std::shared_ptr<RoadPointSB> getRoadPoint(int level) const;  // none outside this world
  // Fits it to the scene.
  void fit();

  // The size of "tiles", whatever stands over its edges.
  Rectangle boundsUnder(const Matrix& matrix) const override { return matrix.boundsOf(_tiles); }

 private:
  void addRoadPoint(const std::shared_ptr<Image>& image);
  void addPortalIn(Image& image) const;
  void addPortalOut(Image& image) const;
  void addLock(Image& image) const;
  void onFrame(const Event& event);

  const int _world;
  const int _firstLevel;
  std::shared_ptr<Container> _picture;
  Rectangle _tiles;
  std::vector<std::shared_ptr<RoadPointSB>> _roadPoints;  // by their places on the road; some may be missing
  std::unique_ptr<WorldScenery> _scenery;
};

}  // namespace ravelo
