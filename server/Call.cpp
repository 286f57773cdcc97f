#include "server/Call.h"

#include <algorithm>

#include "base/Text.h"

namespace ravelo {
namespace {

std::string decode(std::string_view text) {
  std::string blanks(text);
  std::replace(blanks.begin(), blanks.end(), '+', ' ');
  return Text::percentDecode(blanks);
}

}  // namespace

Form::Form(std::string_view body) {
  for (const auto pair : Text::split(body, "&")) {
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

Value refusal(std::string_view reason) {
  return Value::map({{"success", false}, {"error", reason}});
}

}  // namespace ravelo
