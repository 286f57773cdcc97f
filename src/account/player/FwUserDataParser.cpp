#include "account/player/FwUserDataParser.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "account/player/FwUser.h"
#include "base/JsonUtil.h"
#include "engine/level/LocationList.h"
#include "engine/locale/Locale.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

// What no real account holds. A broken one must not cost the player their name, lives or coins.
constexpr std::size_t LONGEST_TEXT = 2000;
constexpr double MOST_COINS = 1e12;
constexpr int MOST_LIVES = 1000000;

bool isPlain(const Value& value) {
  return !value.isList() && !value.isMap() && value.text().size() <= LONGEST_TEXT;
}
bool isNumber(const Value& value) {
  const bool isEmpty = value.isNone() || (value.isText() && value.text().empty());
  return isPlain(value) && !isEmpty && std::isfinite(value.toNumber());
}

// A plain value for a field of plain content, a list or map for a field of either.
template <auto Field>
void take(FwUser& user, const Value& value) {
  auto& field = user.*Field;
  using Content = std::decay_t<decltype(field())>;
  const bool fits = std::is_same_v<Content, Value>    ? value.isList() || value.isMap()
                    : std::is_same_v<Content, double> ? isNumber(value)
                                                      : isPlain(value);
  if (fits) field = field.convert(value);
}

void takeIdentity(FwUser& user, const Value& value) {
  const auto identity = isPlain(value) && !value.isFlag() ? value.toText() : "";
  if (!identity.empty() && identity.front() != '|') user.setExternalID(identity);
}
void takeAuthKey(FwUser& user, const Value& value) {
  if (isPlain(value) && value.isText() && !value.text().empty()) user.setAuthKey(value.text());
}
void takeMoney(FwUser& user, const Value& value) {
  if (isNumber(value)) user.Money = std::min(value.toNumber(), MOST_COINS);
}
void takeLives(FwUser& user, const Value& value) {
  if (isNumber(value)) user.Life = static_cast<int>(std::clamp<double>(value.toNumber(), 0, MOST_LIVES));
}
// The moment from which the next life counts never moves back, so one that lies far ahead would stay for
// good. By the device's own clock, which may be ahead of the server's, the game can have come to such a one.
void takeLifeTime(FwUser& user, const Value& value) {
  constexpr int DAY = 86400;
  const double now = Time::serverUnixTime();
  double time = isNumber(value) ? std::trunc(value.toNumber()) : 0;
  if (time > now + DAY) time = now;
  if (user.LifeTime() == 0 || user.LifeTime() < time || user.LifeTime() > now) user.LifeTime = time;
}
void takeLevel(FwUser& user, const Value& value) {
  const int level = isNumber(value) ? value.toInt() : 0;
  const int last = LocationList::getInstance().maxLevel();
  if (level > 0) user.setLevel(user.isFrameworkUser() && last > 0 ? std::min(level, last) : level);
}
void takeWorld(FwUser& user, const Value& value) {
  const int world = isNumber(value) ? value.toInt() : 0;
  const int last = LocationList::getInstance().maxWorld();
  if (world > 0 && (last == 0 || world <= last)) user.currentWorld = world;
}
void takeActivePayer(FwUser& user, const Value& value) {
  user.IsActivePayer = value.looselyEquals(1);
}
void takeItems(FwUser& user, const Value& value) {
  user.items().parse(value);
}
void takePayerStatus(FwUser& user, const Value& value) {
  if (isPlain(value)) user.setPayerStatus(value.toText());
}

// A text: {"sounds": "100", "voice": "100", "music": "100"}, or the volume of sounds alone.
void takeVolumes(FwUser& user, const Value& value) {
  const auto set = [](UserField<double>& field, const Value& volume) {
    if (isNumber(volume)) field = std::clamp<double>(volume.toNumber(), 0, 100);
  };
  if (!isPlain(value)) return;
  const Value volumes = JsonUtil::parse(value.toText());
  if (!volumes.contains("sounds") || !volumes.contains("voice") || !volumes.contains("music"))
    return set(user.soundLevel, volumes);
  set(user.soundLevel, volumes["sounds"]);
  set(user.voiceLevel, volumes["voice"]);
  set(user.musicLevel, volumes["music"]);
}

void takeLevels(FwUser& user, const Value& value) {
  if (value.isList() || value.isMap()) user.UserLevels.parse(value);
}

void takeRegistration(FwUser& user, const Value&) {
  user.Registration = true;
  user.firstBonusCount = user.Money();
}

struct Row {
  std::string_view key;
  void (*take)(FwUser& user, const Value& value);
  bool FwUser::*isLocal = nullptr;  // set: the device knows better
};

// In the order in which they are applied. Where two keys name one thing, the later one counts.
constexpr Row ROWS[] = {
    {"firstName", take<&FwUser::FirstName>},
    {"lastName", take<&FwUser::LastName>},
    {"link", take<&FwUser::Link>},
    {"sex", take<&FwUser::Sex>},
    {"photo", take<&FwUser::PhotoSocial>},
    {"Country", take<&FwUser::Country>},
    {"Gift", take<&FwUser::Gift>},
    {"HelpRequest", take<&FwUser::HelpRequest>},
    {"Ticket", take<&FwUser::Ticket>},
    {"ExternalID", takeIdentity},
    {"AuthKey", takeAuthKey},
    {"Money", takeMoney, &FwUser::useLocalMoney},
    {"Lives", takeLives, &FwUser::useLocalLives},
    {"LifeTime", takeLifeTime, &FwUser::useLocalLifeTime},
    {"coins", takeMoney, &FwUser::useLocalMoney},
    {"ExtMoney", take<&FwUser::ExtMoney>},
    {"Level", takeLevel, &FwUser::useLocalLevels},
    {"level", takeLevel, &FwUser::useLocalLevels},
    {"currentWorld", takeWorld, &FwUser::useLocalLevels},
    {"lastVisit", take<&FwUser::lastVisit>},
    {"firstVisit", take<&FwUser::firstVisit>},
    {"lastPayment", take<&FwUser::lastPayment>},
    {"daysInGame", take<&FwUser::daysInGame>},
    {"isActivePayer", takeActivePayer, &FwUser::useLocalPayerStatuses},
    {"cohort", take<&FwUser::cohort>, &FwUser::useLocalPayerStatuses},
    {"InvitedFriends", take<&FwUser::InvitedFriends>},
    {"items", takeItems},
    {"userNotifications", take<&FwUser::userNotifications>},
    {"free_spins", take<&FwUser::freeSpins>},
    {"soundLevel", takeVolumes, &FwUser::useLocalSoundLevels},
    {"is_registr", takeRegistration},
    {"helpRequestAllowed", take<&FwUser::helpRequestAllowed>},
    {"admin", take<&FwUser::Admin>, &FwUser::useLocalAdmin},
    {"detailed_debug", take<&FwUser::isDetailedDebug>},
    {"promosHistory", take<&FwUser::PromosHistory>},
    {"payerStatus", takePayerStatus, &FwUser::useLocalPayerStatuses},
    {"locale", take<&FwUser::locale>},
};
constexpr Row LAST_ROWS[] = {
    {"UserLevels", takeLevels, &FwUser::useLocalUserLevels},
    {"total_moves", take<&FwUser::total_moves>},
    {"last_share", take<&FwUser::last_share>},
};

template <std::size_t COUNT>
void apply(const Row (&rows)[COUNT], const Value& account, FwUser& user) {
  for (const auto& [key, take, isLocal] : rows)
    if (account.contains(key) && !(isLocal && user.*isLocal)) take(user, account[key]);
}

// A guest is called after the id, "Guest 42|gst", whatever name the account gives.
void nameGuest(FwUser& user) {
  constexpr std::string_view MARK = "guest";
  const auto identity = user.ExternalID();
  const auto place = identity.find(MARK);
  if (place == identity.npos) return;
  const bool isOnlyOne = identity.find(MARK, place + MARK.size()) == identity.npos;
  user.FirstName = Locale::T("Guest") + " " + (isOnlyOne ? identity.substr(place + MARK.size()) : "");
}

}  // namespace

void FwUserDataParser::parse(const Value& account) {
  if (!account.toFlag()) return;
  apply(ROWS, account, _user);
  if (account.contains("is_registr") && account.contains("countBoosters"))
    take<&FwUser::countBooster>(_user, account["countBoosters"]);
  nameGuest(_user);
  apply(LAST_ROWS, account, _user);
  if (account.contains("wheel")) _user.setWheel(account["wheel"]);
}

}  // namespace ravelo
