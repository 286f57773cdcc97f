#pragma once

#include <array>
#include <functional>
#include <memory>

#include "base/Lifetime.h"
#include "match3/events/Match3Event.h"
#include "ui/layout/WrapperSB.h"

namespace ravelo {

class TextField;

// The bar of the three stars. Each third of it spans the points from one star to the next.
class ScoreProgressSB {
 public:
  using StarPoints = std::array<int, 3>;

  explicit ScoreProgressSB(const std::shared_ptr<Node>& progress);
  void init(const StarPoints& starPoints);
  void setScore(int score);

 private:
  const std::weak_ptr<Node> _progress;
  const double _length;  // of the full bar
  StarPoints _starPoints{};
};

// Level, moves, score and stars, beside the board.
class IngameScorePanelSB : public WrapperSB, public Lifetime {
 public:
  // For the level on the screen.
  explicit IngameScorePanelSB(std::shared_ptr<Container> root);
  void dispose() override;

 private:
  void onUpdateScore(const Match3Event& event);
  void onUpdateMoves(const Match3Event& event);
  void drawScore();
  void announceStars();
  void addMoves(int count);
  void countUp(int count, const std::function<void()>& callback);
  void showAddedMoves(int count);

  const std::shared_ptr<TextField> _scoreField, _movesField;
  ScoreProgressSB _progress;
  ScoreProgressSB::StarPoints _starPoints;
  int _countMoves;        // what the panel shows
  int _movesToCount = 0;  // bought, and not yet shown
  int _currentStar = 0;   // how many stars it has announced
};

}  // namespace ravelo
