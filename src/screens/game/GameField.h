#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "board/scene/LevelScreen.h"
#include "screens/start_end/LevelDialogs.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class AdminInput;
class BoosterPanel;
class BubbleMain;
class CharactersHUD;
class IngameScorePanelSB;
class OutOfMoves;
class TargetPanelSB;
class Tutorial;
struct LevelInfo;

// The screen of a level: the board, and round it moves, score, stars and the goal. It is empty between
// levels.
//
//   GameField::getInstance().show();
//   GameField::getInstance().startGame(*Userlevels::getLevelInfo(12), ways);
class GameField : public UIContainerSB, public LevelScreen {
 public:
  static GameField& getInstance() { return instanceOf<GameField>(); }
  GameField();
  ~GameField() override;

  // False when the level can't be played: its description is missing or broken. Once it is over and reported,
  // a dialog tells the player how it went and leads on by one of the ways.
  bool startGame(const LevelInfo& info, const LevelDialogs::Ways& ways);
  TargetPanelSB* targetPanel() const { return _targetPanel.get(); }
  BubbleMain* scene() const { return _bubbleMain.get(); }  // none between levels
  // For dialogs of the level: the animals from beside the board stand in the dialog's element "characters",
  // in "left" and "right", as long as it is open.
  void showCharactersIn(const std::shared_ptr<Container>& light);
  // A frame of lights round the board, for as long as one of them holds this.
  std::shared_ptr<void> light();
  // The boosters beside the board make room for them.
  void showBoosterButtons(bool isVisible);

  // What the level asks for.
  void showWinNotice(std::function<void()> onHide) override;
  void showLevelWon(const LevelEnd& end) override;
  void showLevelLost(const LevelEnd& end) override;
  void showOutOfMoves() override;
  std::shared_ptr<Node> goalIcon(std::string_view name) override;
  std::shared_ptr<Node> movesCounter() override;
  Container& flightLayer() override;
  void showFieldHint(int moves) override;
  void showBoosterShop(std::string_view code) override;

 protected:
  void onResize() override;

 private:
  void onHide() override;  // ends the level, if one is up
  void placePanels();
  void showPlace(const LevelInfo& info);
  void showGoal();
  void showLive(bool isTaken);

  std::unique_ptr<BubbleMain> _bubbleMain;
  std::unique_ptr<AdminInput> _adminInput;  // none for players
  std::unique_ptr<IngameScorePanelSB> _ingameScorePanel;
  std::unique_ptr<TargetPanelSB> _targetPanel;
  std::unique_ptr<CharactersHUD> _characters;
  std::unique_ptr<Tutorial> _tutorial;
  std::unique_ptr<BoosterPanel> _boosterPanel;
  std::unique_ptr<OutOfMoves> _outOfMoves;
  LevelDialogs::Ways _ways;
  std::vector<PopupManager::Request> _dialogs;  // of this level
  double _panelRise = 0;                        // from where the layout has them
};

}  // namespace ravelo
