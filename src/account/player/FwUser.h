#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "account/player/FwUserConsts.h"
#include "account/player/FwUserItems.h"
#include "account/player/LevelResults.h"
#include "account/player/UserField.h"
#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Signal.h"
#include "base/Value.h"

namespace ravelo {

// What the game knows of one person: the player (Framework::user()), a friend, or whoever sent a message.
//
// Each field is read as user.Life() and written as user.Life = 4; a few are written by functions, as
// user.setLevel(5), since more hangs on them. Panels listen to the fields that they show, user.Life.changed.
// Every change also raises EVENT_VALUE_CHANGED on the record, with its field and the new value.
class FwUser : public std::enable_shared_from_this<FwUser>, public EventDispatcher, public Lifetime {
 public:
  static constexpr std::string_view EVENT_VALUE_CHANGED = FwUserConsts::EVENT_VALUE_CHANGED;

  // The player's own record writes its identity to the device.
  explicit FwUser(bool isFrameworkUser = false);
  ~FwUser();

  // Takes over what an answer of the server says of that person. What it does not mention stays.
  static void updateUser(const Value& account, FwUser& user);

  // Who it is. An identity is the id and the network, "1234|fb". A player without a network connection is
  // known by the device: "<device id>|gst".
  std::string ExternalID();
  void setExternalID(std::string_view identity);
  const std::string& ExternalIDClean() const { return _externalID(); }  // the id alone
  const std::string& AuthKey() const { return _authKey(); }
  void setAuthKey(std::string_view key);
  bool isFrameworkUser() const { return _isFrameworkUser; }
  bool isAdmin() const { return Admin() == 1; }
  bool isTester() const { return Admin() == 3; }

  // Progress. Only administrators and testers get beyond the lock level.
  int Level() const;
  void setLevel(int level) { _level = level; }
  int LastLevel() const { return _lastLevel(); }  // last chosen or played; 0 for none
  void setLastLevel(int level);
  int location() const;  // of Level, at least 1; the next, too
  int world() const;
  int LastLoc() const;  // of LastLevel
  int LastWorld() const;

  // Money and what it buys.
  const std::string& PayerStatus() const { return _payerStatus(); }
  void setPayerStatus(std::string_view status);
  const std::string& PayerStatusBase() const { return _payerStatusBase(); }  // the first one of this run
  void setPayerCohort(double priceUSD);                                      // of the latest purchase
  FwUserItems& items() { return _items; }
  const FwUserItems& items() const { return _items; }
  int PowerUpsCount() const;

  // The person.
  std::string FullName() const { return FirstName() + " " + LastName(); }
  void setFullName(std::string_view name);
  const std::string& BaseFirstName() const { return FirstName(); }
  const std::string& Photo() const { return PhotoSocial(); }
  std::string Age();  // in whole years; "" without a birthday
  void setAge(std::string_view age) { _age = std::string(age); }
  std::string currentLocation() const;  // city and country
  Value Geoip() const;                  // three letters of a country; null if it is not known
  void clearData();                     // forgets the social profile

  // The wheel of fortune, as the latest account that knew of it has told: for WheelController.
  const Value& wheel() const { return _wheel; }
  void setWheel(const Value& wheel);
  Signal<FwUser> wheelChanged{*this};

  // Tests that the player takes part in.
  std::string getABGroup(std::string_view type);  // "" without a group
  std::string abGroupLevels();                    // "a" without one
  bool hasShareBonus() const;

  // An icon that shows this person: void update(FwUser&) is called now and at every change.
  template <class Icon>
  void addUserSprite(Icon& icon) {
    _sprites.addListener(icon, &Icon::update);
    icon.update(*this);
  }
  template <class Icon>
  void removeUserSprite(Icon& icon) {
    _sprites.removeListener(icon, &Icon::update);
  }

  // Everything that can be read, by name, for support and reports. The auth key is blank.
  Value getState();
  std::string stateText();  // the same for people: "Money - 120||Level - 7||"

  // The record as it is stored on the device.
  Value toVO() const;
  void reReadUserVO();
  void forceFlushUserVO();

  // While one of these is set, the server's word on that matter is ignored.
  bool useLocalLifeTime = false, useLocalLives = false, useLocalSoundLevels = false, useLocalMoney = false,
       useLocalLevels = false, useLocalPayerStatuses = false, useLocalAdmin = false,
       useLocalUserLevels = false, useLocalProfileStatus = false;
  void useLocal(bool isLocal);  // all of them
  bool isBot = false;           // one of the game's own three friends

 private:
  friend class AnyUserField;
  friend class Framework;
  struct Player;                       // owns the record of Framework::user()
  std::vector<AnyUserField*> _fields;  // in order of declaration

  // Fields with rules.
  UserField<int> _level{*this, "Level", 1}, _lastLevel{*this, "LastLevel"};
  UserField<std::string> _externalID{*this, "ExternalID", "000000000000000"}, _authKey{*this, "AuthKey"},
      _payerStatus{*this, "PayerStatus", std::string(UserCohort::NOT_PAYER)},
      _payerStatusBase{*this, "PayerStatusBase"}, _age{*this, "Age"};
  UserField<Value> _abGroups{*this, "ABGoups"};
  FwUserItems _items;

 public:
  // Fields without. Names, spellings and defaults are those of servers and stored records.
  UserField<int> Admin{*this, "Admin"};  // 0 player, 1 administrator, 3 tester
  UserField<std::string> Network{*this, "Network"};
  UserField<bool> isSocialNetworkConnected{*this, "isSocialNetworkConnected", true};
  UserField<bool> isApp{*this, "isApp"};                // plays this game
  UserField<bool> Registration{*this, "Registration"};  // the account is new
  UserField<bool> isDetailedDebug{*this, "isDetailedDebug"};

  UserField<int> Life{*this, "Life", 5};
  UserField<double> LifeTime{*this, "LifeTime"};  // Unix seconds from which the next life counts
  UserField<int> currentWorld{*this, "currentWorld", 1};
  UserField<unsigned> total_moves{*this, "total_moves"};
  LevelResults UserLevels{*this, "UserLevels"};  // user.UserLevels[12].star
  UserField<bool> FirstPlay{*this, "FirstPlay"};
  UserField<bool> lastLevelwasWon{*this, "lastLevelwasWon"};  // the map has yet to show it
  UserField<bool> anotherWorld{*this, "anotherWorld"};        // the next level lies there
  UserField<bool> isAnotherLvl{*this, "isAnotherLvl"};        // the level played was not the furthest
  UserField<bool> isNewLoc{*this, "isNewLoc"};
  UserField<bool> isLockedOnLocation{*this, "isLockedOnLocation"};

  UserField<double> Money{*this, "Money", 0, atLeastNothing};  // coins
  UserField<double> ExtMoney{*this, "ExtMoney"};
  UserField<double> firstBonusCount{*this, "firstBonusCount"};  // coins of a new account
  UserField<int> countBooster{*this, "countBooster"};           // boosters of a new account
  UserField<int> freeSpins{*this, "freeSpins"};
  UserField<int> Ticket{*this, "Ticket"};
  UserField<double> specialBonus{*this, "specialBonus"};
  UserField<bool> IsActivePayer{*this, "IsActivePayer"};
  UserField<std::string> cohort{*this, "cohort", std::string(UserCohort::NOT_PAYER)};
  UserField<std::optional<std::string>> lastPayment{*this, "lastPayment", ""};
  UserField<Value> Currency{*this, "Currency"};
  UserField<std::string> CurrencyCode{*this, "CurrencyCode"};  // of the store
  UserField<Value> PaymentMobilePricepoints{*this, "PaymentMobilePricepoints", Value::map()};
  UserField<Value> Products{*this, "Products", Value::map()};

  UserField<std::string> FirstName{*this, "FirstName"}, LastName{*this, "LastName"};
  UserField<std::string> PhotoSocial{*this, "PhotoSocial"};  // an address, or a built-in avatar's name
  UserField<int> Sex{*this, "Sex"};                          // FwUserConsts::FEMALE, MALE or 0
  UserField<std::string> Birthday{*this, "Birthday"};        // 1990-05-17
  UserField<Value> AgeRange{*this, "AgeRange", ""};
  UserField<std::string> City{*this, "City"}, Country{*this, "Country"};
  UserField<std::string> Email{*this, "Email"}, Link{*this, "Link"};
  UserField<std::string> Language{*this, "Language", "en"};
  UserField<std::string> locale{*this, "locale", "en"};  // the game's language
  UserField<std::string> sid{*this, "sid"};

  // Gifts and requests between friends. Gift and HelpRequest are 0 once one was sent to this person.
  UserField<int> Gift{*this, "Gift", 1}, HelpRequest{*this, "HelpRequest", 1};
  UserField<bool> helpRequestAllowed{*this, "helpRequestAllowed", true};
  UserField<std::string> ExternalInvitorID{*this, "ExternalInvitorID"};
  UserField<std::string> InvitedFriends{*this, "InvitedFriends"};
  UserField<Value> Groups{*this, "Groups", Value::list()};
  UserField<std::optional<std::string>> last_share{*this, "last_share", ""};
  UserField<std::optional<std::string>> league{*this, "league"};

  // Volumes, 0 to 100.
  UserField<double> soundLevel{*this, "soundLevel"}, musicLevel{*this, "musicLevel"},
      voiceLevel{*this, "voiceLevel"};

  UserField<std::string> lastVisit{*this, "lastVisit"}, firstVisit{*this, "firstVisit"};
  UserField<std::string> LastGameVisit{*this, "LastGameVisit"};
  UserField<int> daysInGame{*this, "daysInGame"};
  UserField<Value> userNotifications{*this, "userNotifications", Value::map()};
  UserField<Value> PromosHistory{*this, "PromosHistory", Value::map()};
  UserField<Value> Statistic{*this, "Statistic", Value::map()};
  UserField<bool> assistantEnabled{*this, "assistantEnabled"};
  UserField<int> isEligiblePromo{*this, "isEligiblePromo"};
  UserField<bool> isGuestMerged{*this, "isGuestMerged"};
  UserField<bool> isReceivedSpecialBonus{*this, "isReceivedSpecialBonus"};
  UserField<int> raundCount{*this, "raundCount"};

 private:
  static double atLeastNothing(double coins) { return coins > 0 ? coins : 0; }
  void onChanged(AnyUserField& field);
  void flushLater();

  const bool _isFrameworkUser;
  bool _hasValueChanged = false;  // since the record was last written to the device
  Signal<FwUser> _sprites{*this};
  Value _wheel;
};

struct FwUser::Player {
  std::shared_ptr<FwUser> record = std::make_shared<FwUser>(true);
};

}  // namespace ravelo
