#pragma once
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "board/effects/BoardEffects.h"
#include "board/view/FieldView.h"
#include "board/view/FlyWords.h"
#include "match3/actions/ActionData.h"

namespace ravelo {

class Match3Logic;

class GameScreenHooks {
 public:
  virtual ~GameScreenHooks() = default;
  virtual void showWinNotice(std::function<void()> onHide) = 0;
  virtual std::shared_ptr<Node> goalIcon(std::string_view name) = 0;
  virtual Container& flightLayer() = 0;
};

class GameViewConfig {
 public:
  void build(Match3Logic& level, Container& parent, GameScreenHooks& screen);
  ~GameViewConfig();
  FieldView& field() { return *_field; }
  BoardEffects& effects() { return *_effects; }
  Container& fieldContainer() { return *_container; }
  FlyWords& floatingWords() { return *_words; }
  GameScreenHooks& screen() { return *_screen; }
  void stopHints() {}
  void startHints() {}
  Point inWindow(Point board) const { return board + Point{_container->x(), _container->y()}; }
  void drawRowFlood(const std::vector<CellData>& cells);
  void transformBackLight(FieldCoord cell, double seconds);

 private:
  GameScreenHooks* _screen = nullptr;
  std::shared_ptr<Container> _container, _effectsLayer;
  std::shared_ptr<FieldView> _field;
  std::shared_ptr<FlyWords> _words;
  std::unique_ptr<BoardEffects> _effects;
};

}  // namespace ravelo
