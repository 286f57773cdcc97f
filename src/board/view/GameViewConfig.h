#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "board/effects/BoardEffects.h"
#include "board/view/FieldContainer.h"
#include "board/view/FieldView.h"
#include "board/view/FlyWords.h"
#include "match3/actions/ActionData.h"

namespace ravelo {

class DirectionView;
class DropsCellSelector;
class FieldFlood;
class FieldOverlays;
class Match3Logic;

// What the board asks of the screen around it.
class GameScreenHooks {
 public:
  virtual ~GameScreenHooks() = default;
  virtual void showWinNotice(std::function<void()> onHide) = 0;
  virtual std::shared_ptr<Node> goalIcon(std::string_view name) = 0;
  virtual std::shared_ptr<Node> movesCounter() { return nullptr; }
  virtual Container& flightLayer() = 0;
};

// Where the actions, tools and boosters of a level find its views. They are there from build() on; a level
// that is closed earlier has none.
class GameViewConfig {
 public:
  GameViewConfig();
  ~GameViewConfig();
  // The level has its drops by now.
  void build(Match3Logic& level, Container& parent, GameScreenHooks& screen);
  // Shows the board as it lies now, whatever was on its way.
  void drawAnew(const Match3Logic& level);

  FieldView& field() const { return *_field; }
  FieldContainer& fieldContainer() const { return *_container; }  // the camera moves it
  BoardEffects& effects() const { return *_effects; }
  FlyWords& floatingWords() const { return *_words; }
  FlyWords& goalPoints() const { return *_goalPoints; }  // in the layer of what flies to the goals, over it
  DropsCellSelector& selector() const { return *_selector; }
  FieldOverlays& overlays() const { return *_overlays; }  // for level authors
  GameScreenHooks& screen() const { return *_screen; }

  // A bomb goes off over a cell. Its neighbours give way, and the whole board feels it.
  void blow(FieldCoord cell, int radius);
  void shake(double pixels);

  // Arrows that show which way the drops fall, while the player may move. Most levels have none.
  void enableFlow();
  void disableFlow();

  Point inWindow(Point board) const;  // where it is seen, whatever the camera shows
  void drawRowFlood(const std::vector<CellData>& cells);

 private:
  void buildGround(const Match3Logic& level);
  void buildMarks(const Match3Logic& level);

  GameScreenHooks* _screen = nullptr;
  std::shared_ptr<FieldContainer> _container;
  std::shared_ptr<FieldView> _field;
  std::shared_ptr<FieldFlood> _flood;
  std::shared_ptr<DirectionView> _directions;  // none on levels that don't ask for it
  std::shared_ptr<FlyWords> _words, _goalPoints;
  std::unique_ptr<BoardEffects> _effects;
  std::unique_ptr<DropsCellSelector> _selector;
  std::unique_ptr<FieldOverlays> _overlays;
};

}  // namespace ravelo
