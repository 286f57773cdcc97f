#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "board/view/GameViewConfig.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class BubbleMain;
class IngameScorePanelSB;
class TargetPanelSB;
struct LevelInfo;
struct Match3Event;

// The screen of a level: the board, and round it moves, score, stars and the goal. It is empty between
// levels.
//
//   GameField::getInstance().show();
//   GameField::getInstance().startGame(*Userlevels::getLevelInfo(12), alive([this] { backToMap(); }));
class GameField : public UIContainerSB, public GameScreenHooks {
 public:
  static GameField& getInstance() { return instanceOf<GameField>(); }
  explicit GameField(Key key);
  ~GameField() override;

  // The callback comes when the level is over, reported, and the player has read how it went.
  void startGame(const LevelInfo& info, std::function<void()> whenOver);
  // Ends the level, if one is up.
  void hide(bool fromPopupManager = false) override;
  TargetPanelSB* targetPanel() const { return _targetPanel.get(); }

  // What the board asks for.
  void showWinNotice(std::function<void()> onHide) override;
  std::shared_ptr<Node> goalIcon(std::string_view name) override;
  Container& flightLayer() override;

 private:
  void showGoal();
  void fadeLive();
  void onGameEnd(const Match3Event& event);

  std::unique_ptr<BubbleMain> _bubbleMain;
  std::unique_ptr<IngameScorePanelSB> _ingameScorePanel;
  std::unique_ptr<TargetPanelSB> _targetPanel;
  std::function<void()> _whenOver;
};

}  // namespace ravelo
