/*
 * Dumps a value as indented text between two marker lines. lev writes the header with the type and
 * lets a Tracer do the content; obj does the same with a depth that ordinary data won't reach.
 * Inside the Tracer, write picks the form for one value, and structure and members call it again
 * for whatever a list or map holds. Every piece of content goes through piece, which sets line
 * breaks, tabs and commas from the depth.
 */
#include "engine/log/TracerExtended.h"

#include <vector>

#include "engine/log/Secrets.h"

namespace ravelo {

namespace {

constexpr int UNLIMITED_DEPTH = 255;

std::string typeName(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::MISSING:
    case Value::Kind::NONE:
      return "null";
    case Value::Kind::FLAG:
      return "Boolean";
    case Value::Kind::NUMBER:
      // A number without a fraction counts as "int": 3.0 is "int", 3.5 is "Number".
      return value.toNumber() == value.toInt() ? "int" : "Number";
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
  return "Object";
}

// Writes one value as pieces, each on a line of its own and indented by its depth.
class Tracer {
 public:
  explicit Tracer(int allowedDepth) : _allowedDepth(allowedDepth) {}

  // Moves the text out, so a Tracer serves for one trace only.
  std::string trace(const Value& value) {
    write({}, {}, value);
    return std::move(_text);
  }

 private:
  void piece(std::string_view content) {
    // A comma is due only when the piece before stood at the same depth. For {a: 1, b: 2} the
    // depths run 0, 1, 1, 0: just "b" follows a piece of its own depth, so the one comma lands
    // after "a: 1".
    if (_lastDepth == _depth) _text += ',';
    _text.append("\n").append(static_cast<std::size_t>(_depth), '\t').append(content);
    _lastDepth = _depth;
  }

  // A list's elements are named by a comment, except for those that are null.
  void write(const std::string& name, const std::string& comment, const Value& value) {
    const auto plainName = name.empty() ? name : name + ": ";
    const auto label = comment.empty() ? plainName : comment;
    // The order of these tests matters. Null comes first, so an empty secret shows as null; the
    // secret test precedes all others, so a secret list or map is blanked whole and never opened.
    if (value.isNone())
      piece(plainName + "null");
    else if (Secrets::isSecret(name))
      piece(label + "\"***\"");
    else if (value.isText())
      piece(label + quoted(value.text()));
    else if (value.isDate())
      piece(label + "Date.parse(\"" + value.toText() + "\")");
    else if (value.isList())
      structure(label, '[', ']', value);
    else if (value.isMap() && value.size() > 0)
      structure(label, '{', '}', value);
    else
      piece(label + value.toText());
  }

  static std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (const char letter : text) {
      if (letter == '"') result += '\\';
      result += letter;
    }
    return result + '"';
  }

  void structure(const std::string& label, char open, char close, const Value& value) {
    piece(label + open);
    ++_depth;
    // The depth has already grown by one here. A limit of 1 thus shows the outer brackets with
    // this note between them, and 2 shows the direct members as well.
    if (_depth >= _allowedDepth) {
      piece("/*!!!-The maximum limit of " + std::to_string(_depth) +
            " levels to trace has been reached-!!!*/");
    } else if (wasExpanded(value)) {
      piece("/*!!!-Recursion - call to already traced object '" + value.toText() + "' !!!*/");
    } else {
      // Noted before its members are written, so a value that contains itself is recognised. It is
      // never taken off again: a value that is reached twice by different ways is written out once
      // and gets the note the second time.
      _expanded.push_back(value);
      members(value);
    }
    --_depth;
    piece(std::string(1, close));
  }

  void members(const Value& value) {
    // An empty list writes nothing between its brackets, so both would count as neighbours at one
    // depth. Raising the last depth by one makes it look as if a member had been written.
    if (value.isList() && value.size() == 0) ++_lastDepth;  // its closing bracket gets no comma
    int count = 0;
    for (const auto& item : value.items()) {
      const auto number = std::to_string(count++);
      write(number, "/*" + number + "*/", item);
    }
    for (const auto& [key, member] : value.entries()) write(key, {}, member);
  }

  bool wasExpanded(const Value& value) const {
    for (const auto& seen : _expanded)
      if (seen.isSame(value)) return true;
    return false;
  }

  const int _allowedDepth;
  std::string _text;
  int _depth = 0, _lastDepth = -1;
  std::vector<Value> _expanded;
};

}  // namespace

std::string TracerExtended::obj(const Value& value, std::string_view title) {
  return lev(value, UNLIMITED_DEPTH, title);
}

std::string TracerExtended::lev(const Value& value, int depth, std::string_view title) {
  std::string text = "\n---BOTE---";
  if (!title.empty()) text.append("\n").append(title);
  text += "\nObject type is: [" + typeName(value) + "]\nObject content is: ";
  return text + Tracer(depth).trace(value) + "\n---EOTE---\n";
}

}  // namespace ravelo
