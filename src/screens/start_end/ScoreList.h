#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "ui/layout/SBButton.h"
#include "ui/layout/UISpriteSB.h"

namespace ravelo {

class ScrollContainer;
struct LevelInfo;

// The best scores of a level, the best first: the player's, those of friends, and the points that the stars
// take, beside the names of the game's own three friends.
class ScoreListSB : public Lifetime {
 public:
  // Layout documents of a row: of others, and of the player.
  struct Rows {
    std::string_view other, mine;
  };
  static constexpr Rows SMALL{"highscore_friend_icon", "highscore_my_icon"},
      LEADER_BOARD{"liderbord_friend_icon", "liderbord_my_icon"};

  struct Entry {
    std::string id;
    int score;
  };

  // Fills the container: at once, or when the server has told the scores of friends.
  ScoreListSB(std::shared_ptr<ScrollContainer> container, const LevelInfo& level, const Rows& rows);

  // Scrolls once to the player's row, now or when it is there.
  void scrollingToUser();

  // The friends' list with the player and the stars. Of equal scores a star's comes first, then the player's.
  static std::vector<Entry> merge(std::vector<Entry> friends, const Entry& player,
                                  const std::vector<int>& starPoints);

 private:
  void build(std::vector<Entry> friends);
  void tryToScroll();

  const std::weak_ptr<ScrollContainer> _container;
  const int _level;
  const std::vector<int> _starPoints;
  const Rows _rows;
  std::weak_ptr<Node> _myRow;
  bool _mayScroll = false;
};

// The list beside the dialog before a level.
class ScorePanelSB : public UISpriteSB {
 public:
  static constexpr double POS_X = 590, POS_Y = 165;  // in that dialog

  explicit ScorePanelSB(const LevelInfo& level);

 private:
  std::unique_ptr<ScoreListSB> _list;
  SBButton _invite;
};

}  // namespace ravelo
