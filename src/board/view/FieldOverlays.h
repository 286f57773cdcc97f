#pragma once

#include <memory>

namespace ravelo {

class Container;
class FieldView;
class Match3Logic;

// What level authors can have written over the board. Each hides the others, but the path finder leaves the
// spawn grid.
class FieldOverlays {
 public:
  FieldOverlays(FieldView& field, const Match3Logic& level) : _field(field), _level(level) {}

  // The coordinates of every cell.
  void showGrid();
  void hideGrid();
  bool isGridVisible() const { return _grid != nullptr; }

  // On every drop that lies there now, where it came onto the board.
  void showSpawnGrid();
  void hideSpawnGrid();
  bool isSpawnGridVisible() const { return _isSpawnGridVisible; }

  // The cheapest way of a bubble to a save line, and what it costs to enter each cell.
  void showPathFinder();
  void hidePathFinder();
  bool isPathFinderVisible() const { return _path != nullptr; }

 private:
  std::shared_ptr<Container> makeLayer() const;

  FieldView& _field;
  const Match3Logic& _level;
  std::shared_ptr<Container> _grid, _path;
  bool _isSpawnGridVisible = false;
};

}  // namespace ravelo
