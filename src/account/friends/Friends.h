#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class FwUser;

// The player's friends: lists of their identities, and three friends that the game brings itself, for score
// lists. The records of people stand in SocialNetwork.
class Friends : public Lifetime {
 public:
  using Ids = std::vector<std::string>;

  // Asks the network for friends, then the game server for what it knows of them. Ends with
  // INTERNAL_FRIENDS_DATA_READY or EXTERNAL_FRIENDS_DATA_LOAD_FAILED. With social login, their places on the
  // map follow.
  static void loadFriendsInfo();
  static bool& friendsLoaded();
  static void forget();  // all of them: another player has friends of his own
  static void updateFriendsLists();

  // Live lists. A friend who got a gift moves from one of its pair to the other.
  static Ids& allFriends();
  static Ids& inAppFriends();
  static Ids& notInAppFriends();
  static Ids& giftedFriends();
  static Ids& notGiftedFriends();
  static Ids& helpRequestedFriends();
  static Ids& notHelpRequestedFriends();
  static Ids& invitedFriends();  // in earlier runs, too
  static bool isFriend(std::string_view externalId);

  // The game's own three, by their bare ids.
  static const std::vector<std::shared_ptr<FwUser>>& bots();
  static std::shared_ptr<FwUser> getBotById(std::string_view id);
  static bool isBotId(std::string_view id) { return getBotById(id) != nullptr; }

  // Friends' places on the map, as the game server sends them: one friend for a level. None before.
  static Value& lastLevelsFriends();
  static Value& friendsScoreListTEMP();  // for the score list that was shown last; unused so far

  // Whether to offer a post about a friend whom the player has overtaken, on the map or in score. Set to
  // true, it reads as false once the day's posts of that type are made (ViralManager::feed).
  static constexpr const char *BEATEN_BY_MAP = "byMap", *BEATEN_BY_SCORE = "byScore";
  static bool showBeatenFriendsByMap() { return mayPost(BEATEN_BY_MAP); }
  static bool showBeatenFriendsByScore() { return mayPost(BEATEN_BY_SCORE); }
  static void setShowBeatenFriendsByMap(bool show) { setMayPost(BEATEN_BY_MAP, show); }
  static void setShowBeatenFriendsByScore(bool show) { setMayPost(BEATEN_BY_SCORE, show); }
  static int MAX_FEEDS_COUNT_PER_DAY();

 private:
  static bool mayPost(const std::string& kind);
  static void setMayPost(const std::string& kind, bool may);

  void onListLoaded();
  void onListFailed();
  void finish(const Value& answer);
  void loadLevels();
  void stopListening();

  Ids _all, _inApp, _notInApp, _gifted, _notGifted, _helpRequested, _notHelpRequested, _invited;
  std::vector<std::shared_ptr<FwUser>> _bots;
  Value _lastLevels, _scoreList = Value::list();
  std::set<std::string> _postKinds;  // that are offered
  bool _loaded = false, _loading = false;
};

}  // namespace ravelo
