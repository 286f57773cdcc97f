#include "server/Call.h"

#include <algorithm>
#include <utility>

#include "base/Json.h"
#include "base/Text.h"

namespace ravelo {
namespace {

constexpr std::size_t LONGEST_TEXT = 64 * Form::LONGEST_LIST;  // of a list; ids have some 20 letters

std::vector<std::string_view> beginning(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (!text.empty() && parts.size() < Form::LONGEST_LIST) {
    const auto end = std::min(text.find(separator), text.size());
    parts.push_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return parts;
}

std::string decode(std::string_view text) {
  std::string blanks(text);
  std::replace(blanks.begin(), blanks.end(), '+', ' ');
  return Text::percentDecode(blanks);
}

}  // namespace

Form::Form(std::string_view body) {
  for (const auto pair : beginning(body, '&')) {
    const auto end = std::min(pair.find('='), pair.size());
    _fields[decode(pair.substr(0, end))] = decode(pair.substr(std::min(end + 1, pair.size())));
  }
}

const std::string& Form::text(std::string_view name) const {
  static const std::string ABSENT;
  const auto field = _fields.find(name);
  return field == _fields.end() ? ABSENT : field->second;
}

int Form::number(std::string_view name) const {
  return Text::leadingInt(text(name));
}

std::vector<std::string> Form::list(std::string_view name) const {
  std::vector<std::string> entries;
  const auto add = [&entries](std::string entry) {
    if (std::ranges::find(entries, entry) == entries.end()) entries.push_back(std::move(entry));
  };
  const std::string& written = text(name);
  if (written.starts_with('[')) {
    if (written.size() > LONGEST_TEXT) return {};
    const Value values = Json::parse(written);
    for (std::size_t i = 0; i < std::min(values.size(), LONGEST_LIST); ++i)
      add(values[i].toText());
  } else {
    for (const auto entry : beginning(written, ','))
      add(std::string(entry));
  }
  return entries;
}

Value refusal(std::string_view reason) {
  return Value::map({{"success", false}, {"error", reason}});
}

}  // namespace ravelo
