#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "screens/tutorial/TutorialConfig.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

class BubbleMain;
class Node;
class TutorialMask;
struct Match3Event;

// Teaches the first levels by pointing at the right thing at the right moment. It belongs to the level on the
// screen and goes with it; TutorialConfig knows what it shows. What the board doesn't allow just then is left
// out, so nobody ever has to do what can't be done.
class Tutorial : public Lifetime {
 public:
  using Callback = std::function<void()>;
  using Nodes = std::vector<std::shared_ptr<Node>>;

  // The goal is where the screen tells what the level asks for. The cat, if she stands beside the board,
  // leaves her place whenever she speaks.
  Tutorial(BubbleMain& scene, Nodes goal, std::shared_ptr<Node> cat);
  ~Tutorial();

  // The films of the level, one after the other; then calls.
  void showStartLevelChain(Callback callback);
  // The board waits for a move, after so many.
  void showFieldHint(int index);

  // For the map: points at the point of the level that was just reached, if that is to be explained, then
  // calls. Whoever taps it away wants to play: the hint says so.
  static void showRoadPoint(int level, const std::shared_ptr<Node>& point,
                            const std::function<void(bool wantsToPlay)>& callback);
  // The booster whose button asks to be pressed on this level, or "".
  static std::string attractionForBooster(int level);

 private:
  void run(TutorialConfig::Steps steps, const Callback& callback);
  bool show(const TutorialStep& step);  // false: not now
  bool showMovie(const TutorialStep& step);
  bool showMask(const TutorialStep& step);
  bool isPossible(const ShownMove& move) const;
  void pointAtMove();
  bool removeMask();  // false: there was none
  void showCat(double alpha, double wait = 0) const;
  void close();
  void runNext();

  void onRightMove(const Match3Event& event);
  void onEndMove(const Match3Event& event);
  void onGameWin(const Match3Event& event);
  void onWrongMove(const Match3Event& event);
  void onWrongMoveEnd(const Match3Event& event);
  void onRightTap(const Match3Event& event);
  void onWrongTap(const Match3Event& event);
  void resetTutorialCounter();
  void countHelp(double fumble);

  BubbleMain& _scene;
  const Nodes _goal;
  const std::shared_ptr<Node> _cat;
  std::optional<PopupManager::Request> _movie;  // the last one shown
  std::shared_ptr<TutorialMask> _mask;          // none while the player plays
  const TutorialStep* _step = nullptr;          // what the mask shows
  Callback _next;                               // the steps behind it
  double _showTutorialCounter = 0;              // how much the player has fumbled since the last move
};

}  // namespace ravelo
