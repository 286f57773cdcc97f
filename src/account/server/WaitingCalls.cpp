#include "account/server/WaitingCalls.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/server/SetupLoader.h"
#include "base/JsonUtil.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/storage/RequestBackupService.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::size_t DIGITS = 8;  // of the number at a name's beginning, by which they are in order
constexpr int REFUSALS_TAKEN = 10;
constexpr int INSUFFICIENT_STORAGE = 507;
constexpr std::string_view SECURITY_ERROR = "securityError";

Folder folder() {
  return DeviceSettingsManager::documents().folder(DeviceSettingsManager::WAITING);
}
Disk& disk() {
  return Run::device().disk();
}

std::vector<std::string> names() {
  return disk().list(folder());
}

// Two windows may draw the same number, but not the same name.
std::string newName(std::string_view mark) {
  const auto others = names();
  auto number = std::to_string(others.empty() ? 1 : Text::leadingInt(others.back()) + 1);
  number.insert(0, DIGITS - std::min(DIGITS, number.size()), '0');
  return number + "-" + std::string(mark);
}

Value read(const std::string& name) {
  return JsonUtil::decode(disk().read(folder(), name).value_or(""));
}

void forget(const std::string& name) {
  disk().remove(folder(), name);
}

}  // namespace

std::string WaitingCalls::keep(Value call, Disk::WhenWritten whenKept) {
  const auto mark = Http::newMark(), name = newName(mark);
  call.set("mark", mark);
  auto his = call.clone();  // the call itself may go out at once, and says nothing of the rest then
  his.set("eid", Framework::user().ExternalID());
  his.set("queued", true);
  his.set("time", std::floor(Time::serverUnixTime()));
  // A finished level outlives a power cut, and so does what the record shows of it.
  const bool isPrecious = call["action"].text() == "end_game";
  if (isPrecious) DeviceSettingsManager::copyNextUserVO();
  disk().write(folder(), name, JsonUtil::encode(his), std::move(whenKept),
               isPrecious ? Folder::Outlives::POWER_CUT : Folder::Outlives::GAME);
  return name;
}

void WaitingCalls::keepUntilAnswered(const Value& call, OnAnswer& callback, OnAnswer& error) {
  const auto name = keep(call);
  callback = [name, callback](const Value& answer) {
    if (callback) callback(answer);  // the record is to know what it says
    forget(name);
  };
  error = [name, error](const Value& report) {
    // Who is not safe to speak to is no server.
    if (report["type"].text() != SECURITY_ERROR) forget(name);
    if (error) error(report);
  };
}

bool WaitingCalls::isEmpty() {
  return names().empty();
}

bool WaitingCalls::has(std::string_view player) {
  return std::ranges::any_of(names(), [&](const auto& name) { return read(name)["eid"].toText() == player; });
}

// Telling.

void WaitingCalls::tell(std::function<void()> whenDone) {
  auto& self = Run::get<WaitingCalls>();
  if (self._whenDone) {
    self._whenDone = [first = std::move(self._whenDone), whenDone] { first(), tell(whenDone); };
    return;
  }
  const auto waiting = names();
  self._names.assign(waiting.begin(), waiting.end());
  const Value& login = Settings::USER_AUTH_DATA();
  self._keys = {{login["idExternal"].toText(), login["authKey"].toText()}};
  self._whenDone = std::move(whenDone);
  self.tellNext();
}

void WaitingCalls::tellNext() {
  while (!_names.empty()) {
    const auto call = read(_names.front());
    const auto player = call["eid"].toText();
    const auto key = _keys.find(player);
    if (call.isMap() && key == _keys.end()) return askForKey(player);
    if (call.isMap() && !key->second.empty()) return send(call, key->second);
    if (!call.isMap()) forget(_names.front());  // another window has told it, or it is damaged
    _names.pop_front();                         // else it waits for its player to come back
  }
  stop();
}

void WaitingCalls::askForKey(const std::string& player) {
  SetupLoader::askForKey(player, alive([this, player](const Value& login) {
                           _keys[player] = login["authKey"].toText();
                           tellNext();
                         }));
}

void WaitingCalls::send(Value call, const std::string& key) {
  Application::send(call, key, alive([this, key](const Value& answer) {
                      Http::isRefusal(answer) && !answer.has("account") ? blameTheCall(key) : next();
                    }),
                    alive([this, key](const Value& report) { onFailed(report, key); }));
}

void WaitingCalls::next() {
  _refusals = 0;
  forget(_names.front());
  _names.pop_front();
  tellNext();
}

void WaitingCalls::stop() {
  _names.clear();
  if (const auto whenDone = std::exchange(_whenDone, nullptr)) whenDone();
}

// Without a connection, or with a server that is ill as a whole, everything waits. One that answers others
// and stumbles over this call will do so for ever, and what stands behind it has waited long enough.
void WaitingCalls::onFailed(const Value& report, const std::string& key) {
  if (!Settings::OFFLINE_BEHAVIOUR())  // Http has found out which it is, with the player's help
    return report["type"].text() == SECURITY_ERROR ? stop() : next();
  const int status = report["status"].toInt();
  if (status == 0 || status == INSUFFICIENT_STORAGE || ++_refusals < REFUSALS_TAKEN) return stop();
  blameTheCall(key);
}

// Unless the server answers nobody, or doesn't know the player by this key.
void WaitingCalls::blameTheCall(const std::string& key) {
  Application::askLobby("auth", Value::map({{"authKey", key}}), alive([this, key](const Value& answer) {
                          if (answer.isMap() && !Http::isRefusal(answer)) return next();
                          for (auto& [player, other] : _keys)
                            if (other == key) other.clear();
                          tellNext();
                        }),
                        alive([this](const Value&) { stop(); }));
}

void WaitingCalls::takeOver() {
  constexpr const char* OLD = "httpRequestsQueue";
  const auto& cache = Run::device().files().cache;
  if (!cache.exists(std::string(OLD) + ".bak")) return;
  RequestBackupService old(OLD);
  if (!old.run()) return;
  while (old.length() > 0) {
    auto call = old.getRequest(0).clone();
    if (!call.has("mark")) call.set("mark", Http::newMark());
    if (!folder().write(newName(call["mark"].toText()), JsonUtil::encode(call))) return;
    old.removeFirst();
  }
}

}  // namespace ravelo
