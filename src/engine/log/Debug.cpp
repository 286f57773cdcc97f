/*
 * Turns values into log lines and keeps the latest of them in memory. write makes the text,
 * addDebugPrefix puts level and time before it, and tracer blanks it, hands it to the output and
 * the page, and stores it. The super log is a separate text that shares only the blanking. All
 * state belongs to the run's one Debug object.
 */
#include "engine/log/Debug.h"

#include <utility>

#include "base/Date.h"
#include "base/Text.h"
#include "base/TracerExtended.h"
#include "base/WithoutKeys.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// A run that goes on for days keeps its latest lines.
constexpr std::size_t MAXIMAL_SIZE = 8 << 20;

}  // namespace

void Debug::write(std::string_view tag, const Value& value, bool numbersAsTheyAre) {
  // Only log passes numbersAsTheyAre, so log(5) writes a bare 5, while warn(5) writes a full dump
  // with its type.
  const bool isPlain = value.isText() || (numbersAsTheyAre && value.isNumber());
  tracer(addDebugPrefix(tag, isPlain ? value.toText() : TracerExtended::obj(value)));
}

std::string Debug::addDebugPrefix(std::string_view type, std::string_view text) {
  const auto time = Date::format(double(Run::device().clock().unixMilliseconds()), "HH:mm:ss");
  return std::string(type).append(" ").append(time).append(" >> ").append(text);
}

std::string Debug::withoutSecrets(std::string_view text) {
  auto shown = withoutKeys(text);
  // USER_AUTH_DATA is a plain member of Settings. Reading the login through getSetting could log a
  // warning and so lead back here.
  const auto login = Settings::USER_AUTH_DATA()["idExternal"].text();  // as a server may call a guest
  if (login.empty()) return shown;
  // The login may also stand in an address, where its special characters are percent-encoded, so
  // both spellings are replaced.
  for (const auto& written : {std::string(login), Text::percentEncode(login)})
    shown = Text::replaceAll(shown, written, "***");
  return shown;
}

void Debug::tracer(std::string line) {
  auto& self = Run::get<Debug>();
  // Has to stay first: the output, the page and the memory all get this blanked line.
  line = withoutSecrets(line);
  if (self._output) self._output(line);
  if (auto* page = Run::device().page()) page->call("zebDebugAddString", Value::list({line}));
  self._size += line.size();
  self._lines.push_back(std::move(line));
  // Drops the oldest lines until the rest fits. A single line above the limit drops itself too;
  // the size is then 0, which ends the loop before front() meets an empty deque.
  for (; self._size > MAXIMAL_SIZE; self._lines.pop_front())
    self._size -= self._lines.front().size();
}

std::string Debug::getAllLog(std::string_view separator) {
  const auto& self = Run::get<Debug>();
  std::string log;
  log.reserve(self._size + self._lines.size() * separator.size());
  for (const auto& line : self._lines) {
    // Compares addresses and not texts, so a later line that equals the first still gets its
    // separator.
    if (&line != &self._lines.front()) log += separator;
    log += line;
  }
  return log;
}

// The output runs inside tracer, so it must not log anything itself: that would call it again
// without end. An empty function turns it off.
void Debug::setOutput(std::function<void(std::string_view)> output) {
  Run::get<Debug>()._output = std::move(output);
}

void Debug::appendSuperLog(const Value& value) {
  const auto text = value.isText() ? std::string(value.text()) : TracerExtended::obj(value);
  Run::get<Debug>()._superLog += withoutSecrets(text) + "\n";
}

std::string Debug::getSuperLog() {
  return Run::get<Debug>()._superLog;
}
void Debug::clearSuperLog() {
  Run::get<Debug>()._superLog.clear();
}

}  // namespace ravelo
