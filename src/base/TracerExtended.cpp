#include "base/TracerExtended.h"

#include <cmath>
#include <unordered_set>

#include "base/Text.h"
#include "base/ValueBuilder.h"

namespace ravelo::TracerExtended {

namespace {

constexpr int DEEPEST = 255;

bool isSecret(std::string_view key) {
  for (std::string_view secret : {"authKey", "auth_key", "ak"})
    if (Text::equalsIgnoreCase(key, secret)) return true;
  return false;
}

std::string typeName(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::MISSING:
    case Value::Kind::NONE:
      return "null";
    case Value::Kind::FLAG:
      return "Boolean";
    case Value::Kind::NUMBER: {
      const double number = value.toNumber();
      if (number == value.toInt()) return "int";
      return number == value.toUint() ? "uint" : "Number";
    }
    case Value::Kind::TEXT:
      return "String";
    case Value::Kind::LIST:
      return "Array";
    case Value::Kind::MAP:
      return value.className().empty() ? "Object" : std::string(value.className());
    case Value::Kind::BYTES:
      return "ByteArray";
    case Value::Kind::DATE:
      return "Date";
    case Value::Kind::NATIVE:
      break;
  }
  return "Native";
}

class Tracer {
 public:
  explicit Tracer(int allowedDepth) : _allowedDepth(allowedDepth) {}

  std::string trace(const Value& object, std::string_view title) {
    _text = "\n---BOTE---";
    if (!title.empty()) (_text += '\n') += title;
    _text += "\nObject type is: [" + typeName(object) + "]\nObject content is: ";
    value(object, "", "");
    return std::move(_text) + "\n---EOTE---\n";
  }

 private:
  // Nothing has its name before it in its own form: "name: null", even inside a list.
  void value(const Value& value, const std::string& name, const std::string& plainName) {
    switch (value.kind()) {
      case Value::Kind::MISSING:
      case Value::Kind::NONE:
        return piece(plainName + "null");
      case Value::Kind::TEXT:
        return piece(name + '"' + Text::replaceAll(value.text(), "\"", "\\\"") + '"');
      case Value::Kind::DATE:
        return piece(name + "Date.parse(\"" + value.toText() + "\")");
      case Value::Kind::LIST:
        return structure(value, name, '[', ']');
      case Value::Kind::MAP:
        return value.size() > 0 ? structure(value, name, '{', '}') : piece(name + value.toText());
      case Value::Kind::BYTES:
        return piece(name + "[" + std::to_string(value.text().size()) + " bytes]");
      case Value::Kind::FLAG:
      case Value::Kind::NUMBER:
      case Value::Kind::NATIVE:
        return piece(name + value.toText());
    }
  }

  void structure(const Value& value, const std::string& name, char opening, char closing) {
    piece(name + opening);
    ++_depth;
    if (_depth >= _allowedDepth)
      piece("/*!!!-The maximum limit of " + std::to_string(_depth) +
            " levels to trace has been reached-!!!*/");
    else if (!_expanded.insert(ValueBuilder::identity(value)).second)
      piece("/*!!!-Recursion - call to already traced object '" +
            std::string(value.isList() ? "[object Array]" : "[object Object]") + "' !!!*/");
    else
      members(value);
    --_depth;
    piece(std::string(1, closing));
  }

  void members(const Value& object) {
    int count = 0;
    for (const Value& item : object.items()) {
      const std::string number = std::to_string(count++);
      value(item, "/*" + number + "*/", number + ": ");
    }
    for (const Value::Entry& entry : object.entries()) {
      const std::string name = entry.key + ": ";
      value(isSecret(entry.key) ? Value("") : entry.value, name, name);
    }
    if (object.isList() && count == 0 && object.entries().empty()) ++_lastDepth;
  }

  void piece(const std::string& content) {
    if (_lastDepth == _depth) _text += ',';
    _lastDepth = _depth;
    _text += '\n';
    _text.append(static_cast<std::size_t>(_depth), '\t');
    _text += content;
  }

  const int _allowedDepth;
  int _depth = 0;
  int _lastDepth = -1;
  std::string _text;
  std::unordered_set<const void*> _expanded;
};

}  // namespace

std::string obj(const Value& object, std::string_view title) {
  return lev(object, DEEPEST, title);
}

std::string lev(const Value& object, int depth, std::string_view title) {
  return Tracer(depth).trace(object, title);
}

}  // namespace ravelo::TracerExtended
