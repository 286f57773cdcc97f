#include "match3/level/LevelDrawing.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"

namespace ravelo {

namespace {

constexpr int CLOSED = 40000, MIST = 40200;
constexpr int MAX_ROWS_ABOVE = 400;
constexpr std::string_view COLOR_LETTERS = " CYOGRPBK";  // by the colours' numbers

[[noreturn]] void fail(const std::string& message) {
  throw std::runtime_error(message);
}

int codeOf(std::string_view name) {
  if (name == "mist") return MIST;
  if (const ItemColor color = colorByName(name); color != ItemColor::NONE) return traits(color).code;
  if (const ObjectType drop = ItemType::getTypeByName(name); drop != ObjectType::NONE)
    return traits(drop).code;
  if (const ObjectType blocker = BlockerType::getTypeByName(name); blocker != ObjectType::NONE)
    return traits(blocker).code;
  fail("nothing is called \"" + std::string(name) + "\"");
}

// "default ice_1": the codes of all that lies in a cell.
Value codesOf(std::string_view names) {
  Value codes = Value::list();
  while (!names.empty()) {
    const std::string_view name = names.substr(0, names.find(' '));
    if (!name.empty()) codes.push(codeOf(name));
    names.remove_prefix(std::min(name.size() + 1, names.size()));
  }
  return codes;
}

// Names may stand where the rules want codes.
void replaceNames(Value list) {
  for (std::size_t i = 0; i < list.size(); ++i)
    if (list[i].isText()) list.set(i, codeOf(list[i].text()));
}
void replaceName(Value entry, std::string_view key) {
  if (entry[key].isText()) entry.set(key, codeOf(entry[key].text()));
}

// A level that is written out may have names in its cells.
Value withCodes(const Value& level) {
  const Value coded = level.clone();
  for (const Value& row : coded["tileMap"].items())
    for (const Value& cell : row.items())
      replaceNames(cell);
  return coded;
}

class Drawing {
 public:
  explicit Drawing(const Value& drawing) : _level(drawing.clone()) {}

  Value toLevel() {
    _rows = rowsOf("board");
    _width = _rows.front().size();
    const int above = _level["rowsAbove"].toInt();
    if (above < 0 || above > MAX_ROWS_ABOVE) fail("\"rowsAbove\" is out of range");
    _above = static_cast<std::size_t>(above);
    _height = _above + _rows.size();
    _level.set("tileMap", mapOf(_rows, ' ', [this](char letter) { return tileOf(letter); }));
    drawFlow();
    if (!_level.has("factoriesMap")) placeSpawnPoints();
    for (const char* key : {"board", "legend", "flow", "rowsAbove"})
      _level.erase(key);

    for (const char* key : {"leftTargets", "rightTargets"})
      replaceNames(_level[key]);
    for (const Value& target : _level["collectorTargets"].items())
      replaceName(target, "code");
    for (const Value& contract : _level["contracts"].items())
      replaceName(contract, "product");
    for (const Value& factory : _level["factories"].items()) {
      replaceNames(factory["colors"]);
      replaceNames(factory["products"]);
    }
    // What the rules want to see in every level, or in every level of a kind.
    addMissing("protocolVersion", "1.0");
    addMissing("randomSeed", 0);
    const std::string_view type = _level["levelType"].text();
    if (type == "collect_container" || type == "cross_line") addMissing("floodedLayers", Value::list());
    return _level;
  }

 private:
  std::vector<std::string> rowsOf(std::string_view key) const {
    std::vector<std::string> rows;
    for (const Value& row : _level[key].items()) {
      rows.emplace_back(row.text());
      if (rows.back().size() != rows.front().size() || rows.back().empty())
        fail("row " + std::to_string(rows.size()) + " of \"" + std::string(key) + "\" has another length");
    }
    if (rows.empty()) fail("\"" + std::string(key) + "\" is no list of rows");
    return rows;
  }
  void addMissing(std::string_view key, Value value) {
    if (!_level.has(key)) _level.set(key, std::move(value));
  }

  // A value for each cell, by its letter. Those above the drawing have one letter.
  template <class ValueOf>
  Value mapOf(const std::vector<std::string>& rows, char above, ValueOf valueOf) const {
    Value map = Value::list();
    for (std::size_t y = 0; y < _height; ++y) {
      Value row = Value::list();
      for (std::size_t x = 0; x < _width; ++x)
        row.push(valueOf(y < _above ? above : rows[y - _above][x]));
      map.push(row);
    }
    return map;
  }

  Value tileOf(char letter) const {
    const std::string name(1, letter);
    if (_level["legend"].has(name)) return codesOf(_level["legend"][name].text());
    if (letter == ' ') return Value::list({CLOSED});
    if (letter == '-') return Value::list();
    Value codes = Value::list({traits(ObjectType::DEFAULT).code});
    if (letter == '.') return codes;
    const std::size_t color = COLOR_LETTERS.find(letter);
    if (color == std::string_view::npos) fail("the legend lacks \"" + name + "\"");
    codes.push(traits(colorFromId(static_cast<int>(color))).code);
    return codes;
  }

  // One sign for the whole board, or one for each cell; downwards where the drawing is silent.
  void drawFlow() {
    const Value flow = _level["flow"];
    std::vector<std::string> signs(_rows.size(), std::string(_width, 'v'));
    if (flow.isText() && flow.text().size() == 1)
      signs.assign(_rows.size(), std::string(_width, flow.text()[0]));
    if (flow.isList()) signs = rowsOf("flow");
    if (signs.size() != _rows.size() || signs.front().size() != _width)
      fail("\"flow\" and \"board\" differ in size");
    _level.set("trafficMap", mapOf(signs, 'v', directionOf));
  }

  static Value directionOf(char sign) {
    switch (sign) {
      case ' ':
      case 'v':
        return Value::list({0, 1});
      case '^':
        return Value::list({0, -1});
      case '<':
        return Value::list({-1, 0});
      case '>':
        return Value::list({1, 0});
      default:
        fail(std::string("\"") + sign + "\" is no direction: use v ^ < >");
    }
  }

  // New drops come in wherever a way begins: at the top of each column where drops fall. Under mist they
  // rise, so another way begins at the bottom.
  void placeSpawnPoints() {
    Value points = Value::list(), factories = Value::list();
    for (const Way side : {Way{0, 1}, {0, -1}, {-1, 0}, {1, 0}}) {
      const int id = static_cast<int>(factories.size()) + 1;
      bool used = false;
      for (int y = 0; y < static_cast<int>(_height); ++y)
        for (int x = 0; x < static_cast<int>(_width); ++x)
          for (const bool underMist : {false, true})
            if (isOpen(x, y) && wayOf(x, y, underMist) == side && isSource(x, y, underMist)) {
              points.push(Value::map({{"factoryId", id}, {"coord", Value::list({x, y})}}));
              used = true;
            }
      if (used) factories.push(Value::map({{"id", id}, {"normal", Value::list({side.x, side.y})}}));
    }
    _level.set("factoriesMap", points);
    if (!_level.has("factories")) _level.set("factories", factories);
  }

  struct Way {
    int x = 0, y = 0;
    friend bool operator==(const Way&, const Way&) = default;
  };

  const Value& tile(int x, int y) const { return _level["tileMap"][y][x]; }
  bool isOpen(int x, int y) const {
    return x >= 0 && y >= 0 && tile(x, y).isList() && tile(x, y)[0].toInt() != CLOSED;
  }
  // Where drops go from here, before or after the mist has gone; nowhere when there is none.
  Way wayOf(int x, int y, bool underMist) const {
    const Value& direction = _level["trafficMap"][y][x];
    const Way way{direction[0].toInt(), direction[1].toInt()};
    if (!underMist) return way;
    for (const Value& code : tile(x, y).items())
      if (code.toInt() == MIST) return {-way.x, -way.y};
    return {};
  }
  // No other cell and no pipe leads here, and what lies behind is the outside, or a gap that no drop can
  // slide round.
  bool isSource(int x, int y, bool underMist) const {
    const Way way = wayOf(x, y, underMist);
    const int backX = x - way.x, backY = y - way.y;
    const bool isCutOff = !isOpen(backX, backY) && !isOpen(backX - way.y, backY - way.x) &&
                          !isOpen(backX + way.y, backY + way.x);
    for (int i = x - way.x, j = y - way.y; i >= 0 && j >= 0 && tile(i, j).isList(); i -= way.x, j -= way.y)
      if (isOpen(i, j) && !isCutOff) return false;
    for (const Way side : {Way{0, 1}, {0, -1}, {-1, 0}, {1, 0}})
      if (isOpen(x - side.x, y - side.y) && wayOf(x - side.x, y - side.y, underMist) == side) return false;
    for (const Value& pipe : _level["pipes"].items())
      if (pipe["coord"][0].toInt() == x && pipe["coord"][1].toInt() == y &&
          Way{pipe["normal"][0].toInt(), pipe["normal"][1].toInt()} == way)
        return false;
    return true;
  }

  Value _level;
  std::vector<std::string> _rows;
  std::size_t _width = 0, _height = 0, _above = 0;
};

}  // namespace

Value LevelDrawing::toLevel(const Value& drawing) {
  return drawing.has("board") ? Drawing(drawing).toLevel() : withCodes(drawing);
}

}  // namespace ravelo
