#include "account/player/FwUser.h"

#include <algorithm>

#include "account/player/FwUserDataParser.h"
#include "base/Amf3.h"
#include "base/Date.h"
#include "base/JsonUtil.h"
#include "base/MathUtils.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/transport/Time.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::string_view STORED_CLASS = "FwUserVO";
constexpr const char* STARTING_RECORD = "app:/initial_data/user.vo";
constexpr int FLUSH_INTERVAL = 5000;  // milliseconds

// The key is a secret. The others say what has happened in this run, or follow from who plays.
bool isStored(const AnyUserField& field) {
  constexpr std::string_view MOMENTARY[] = {
      "AuthKey",      "Registration",    "FirstPlay", "isSocialNetworkConnected", "Age", "PayerStatusBase",
      "anotherWorld", "lastLevelwasWon", "ABGoups"};
  return std::ranges::find(MOMENTARY, field.name()) == std::end(MOMENTARY);
}

std::string deviceId() {
  const auto id = Settings::FLASHVARS()["fv_gid"].toText();
  return id.empty() ? Run::device().identity().id() : id;
}

}  // namespace

AnyUserField::AnyUserField(FwUser& owner, std::string_view name) : _owner(owner), _name(name) {
  owner._fields.push_back(this);
}
void AnyUserField::tellChange() {
  _owner.onChanged(*this);
}

FwUser::FwUser(bool isFrameworkUser) : _isFrameworkUser(isFrameworkUser) {
  if (isFrameworkUser) flushLater();
}

FwUser::~FwUser() = default;

void FwUser::updateUser(const Value& account, FwUser& user) {
  FwUserDataParser(user).parse(account);
}

void FwUser::onChanged(AnyUserField& field) {
  _hasValueChanged = true;
  field.changed.brodcaste();
  _sprites.brodcaste();
  dispatchEventWith(EVENT_VALUE_CHANGED, Value::map({{"field", field.name()}, {"value", field.toValue()}}));
}

// Who it is.

std::string FwUser::ExternalID() {
  if (_isFrameworkUser && !isSocialNetworkConnected() && Network() != FwUserConsts::GUEST_NETWORK) {
    _externalID = deviceId();
    Network = std::string(FwUserConsts::GUEST_NETWORK);
  }
  return _externalID() + "|" + Network();
}

void FwUser::setExternalID(std::string_view identity) {
  const auto parts = Text::split(identity, "|");
  _externalID = std::string(parts.front());
  if (parts.size() == 2) Network = std::string(parts[1]);
  if (_isFrameworkUser) DeviceSettingsManager::setSetting("ExternalID", ExternalID());
}

void FwUser::setAuthKey(std::string_view key) {
  if (_authKey() == key) return;
  _authKey = std::string(key);
  if (_isFrameworkUser) DeviceSettingsManager::setSetting("AuthKey", std::string(key));
}

// Progress.

int FwUser::Level() const {
  const int lock = LocationList::getInstance().lockAtLevel();
  return Admin() == 0 ? std::min(_level(), lock) : _level();
}

void FwUser::setLastLevel(int level) {
  Debug::log("LastLevel = " + std::to_string(level));
  if (Admin() == 0) level = std::min(level, LocationList::getInstance().lockAtLevel());
  _lastLevel = level;
}

int FwUser::location() const {
  return std::max(1, LocationList::getInstance().getLocation(Level()));
}
int FwUser::world() const {
  return std::max(1, LocationList::getInstance().getWorld(Level()));
}
int FwUser::LastLoc() const {
  return std::max(1, LocationList::getInstance().getLocation(LastLevel() > 0 ? LastLevel() : Level()));
}
int FwUser::LastWorld() const {
  return std::max(1, LocationList::getInstance().getWorld(LastLevel() > 0 ? LastLevel() : Level()));
}

// Money.

void FwUser::setPayerStatus(std::string_view status) {
  _payerStatus = std::string(status);
  if (_payerStatusBase().empty()) _payerStatusBase.restore(status);
}

void FwUser::setPayerCohort(double priceUSD) {
  constexpr std::pair<double, std::string_view> COHORTS[] = {{20, UserCohort::PAYER_30},
                                                             {10, UserCohort::PAYER_20},
                                                             {5, UserCohort::PAYER_10},
                                                             {2, UserCohort::PAYER_5},
                                                             {0, UserCohort::PAYER_2}};
  for (const auto& [price, name] : COHORTS)
    if (priceUSD > price) {
      cohort = std::string(name);
      return;
    }
  cohort = std::string(UserCohort::NOT_PAYER);
}

int FwUser::PowerUpsCount() const {
  return _items.count({}, {"in_game", "start"});
}

// The person.

void FwUser::setFullName(std::string_view name) {
  const auto parts = Text::split(name, " ");
  if (!parts.front().empty()) FirstName = std::string(parts.front());
  if (parts.size() > 1 && !parts[1].empty()) LastName = std::string(parts[1]);
}

std::string FwUser::Age() {
  if (_age().empty()) _age.restore(MathUtils::getFullYearsOld(Birthday()));
  return _age();
}

std::string FwUser::currentLocation() const {
  return City() + (City().empty() || Country().empty() ? "" : ", ") + Country();
}

Value FwUser::Geoip() const {
  const Value& country = Settings::ADDITIONAL_DATA()["userCountryISO3Code"];
  return _isFrameworkUser && !country.isMissing() ? country : Value(nullptr);
}

void FwUser::clearData() {
  FirstName = "";
  LastName = "";
  Sex = 0;
  Link = "";
  Birthday = "";
  AgeRange = nullptr;
  City = "";
  Country = "";
  Email = "";
  PhotoSocial = "";
}

// Tests and offers.

void FwUser::setWheel(const Value& wheel) {
  _wheel = wheel;
  wheelChanged.brodcaste();
}

std::string FwUser::getABGroup(std::string_view type) {
  if (_abGroups().isNone()) _abGroups.restore(Settings::USER_AB_TESTS());
  return _abGroups()[type].toText();
}

std::string FwUser::abGroupLevels() {
  const auto group = getABGroup("levels");
  return group.empty() ? "a" : group;
}

bool FwUser::hasShareBonus() const {
  return Time::parseDate(last_share().value_or("")) < Time::serverDate();
}

// As a whole.

Value FwUser::getState() {
  const auto identity = ExternalID();  // may reset the network
  auto state = Value::map();
  for (const auto* field : _fields)
    if (field != &_abGroups && field != &raundCount) state.set(field->name(), field->toValue());
  const std::pair<std::string_view, Value> computed[] = {
      {"ExternalID", identity},
      {"AuthKey", ""},
      {"Level", Level()},
      {"Age", Age()},
      {"items", _items.toValue()},
      {"FullName", FullName()},
      {"BaseFirstName", BaseFirstName()},
      {"ExternalIDClean", ExternalIDClean()},
      {"Photo", Photo()},
      {"PowerUpsCount", PowerUpsCount()},
      {"location", location()},
      {"world", world()},
      {"LastLoc", LastLoc()},
      {"LastWorld", LastWorld()},
      {"currentLocation", currentLocation()},
      {"isAdmin", isAdmin()},
      {"isTester", isTester()},
      {"abGroupLevels", abGroupLevels()},
      {"Geoip", Geoip()},
      {"hasShareBonus", hasShareBonus()},
      {"isFrameworkUser", isFrameworkUser()},
  };
  for (const auto& [name, value] : computed)
    state.set(name, value);
  return state;
}

std::string FwUser::stateText() {
  std::string text;
  const auto state = getState();
  for (const auto& [name, value] : state.entries())
    text.append(name).append(" - ").append(JsonUtil::encode(value)).append("||");
  return text;
}

Value FwUser::toVO() const {
  auto stored = Value::map();
  stored.setClassName(STORED_CLASS);
  for (const auto* field : _fields)
    if (isStored(*field)) stored.set(field->name(), field->toValue());
  stored.set("items", _items.toValue()["list"]);
  return stored;
}

// That of whoever plays; a new player's if the device has none of his.
void FwUser::reReadUserVO() {
  Value stored = DeviceSettingsManager::getUserVO();
  const auto owner = stored["ExternalID"].toText() + "|" + stored["Network"].toText();
  if (stored.className() != STORED_CLASS || owner != ExternalID())
    stored = Amf3::read(Run::device().files().load(STARTING_RECORD).value_or("")).value;
  for (auto* field : _fields)
    if (isStored(*field) && stored.contains(field->name())) field->restore(stored[field->name()]);
  _items.list.clear();
  _items.parse(stored["items"]);
}

void FwUser::forceFlushUserVO() {
  _hasValueChanged = false;
  DeviceSettingsManager::saveUserVO(toVO());
}

void FwUser::useLocal(bool isLocal) {
  for (bool* matter :
       {&useLocalLifeTime, &useLocalLives, &useLocalSoundLevels, &useLocalMoney, &useLocalLevels,
        &useLocalPayerStatuses, &useLocalAdmin, &useLocalUserLevels, &useLocalProfileStatus})
    *matter = isLocal;
}

// Every run writes it, since the next one may find no server. Until the game is ready it is nobody's.
void FwUser::flushLater() {
  Run::device().timers().callAfter(FLUSH_INTERVAL, alive([this] {
                                     if (Framework::applicationIsReady() && _hasValueChanged)
                                       forceFlushUserVO();
                                     flushLater();
                                   }));
}

}  // namespace ravelo
