#include "platform/layout/LayoutReader.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <variant>

namespace ravelo {
namespace {

constexpr int DEEPEST = 40;
constexpr int MOST_NODES = 4000;
constexpr int MOST_STYLES = 8;       // that build on each other
constexpr double FARTHEST = 20'000;  // layout units; nothing reasonable lies beyond

// What a node can have, by kind of node.
enum Group : std::uint32_t {
  EVERY = 1,
  SIZE = 2,
  PICTURE = 4,
  BORDER = 8,
  COLOR = 16,
  GRADIENT = 32,
  TEXT = 64,
  FIELD = 128,
  BUTTON = 256,
  LINE = 512,  // children in a row
  ALIGN = 1024,
  SCROLL = 2048,
  PROGRESS = 4096,
  CLIP = 8192,
  INPUT = 16384,
  CHECK = 32768,
  ANY = ~0U
};

struct Type {
  std::string_view name;
  std::uint32_t groups;
};

constexpr Type TYPES[] = {
    {"container", 0},
    {"image", SIZE | PICTURE | COLOR},
    {"nineSlice", SIZE | PICTURE | BORDER | COLOR},
    {"tiled", SIZE | PICTURE},
    {"rectangle", SIZE | COLOR | GRADIENT},
    {"clip", SIZE | COLOR | CLIP},
    {"text", SIZE | COLOR | TEXT | FIELD | ALIGN},
    {"button", SIZE | PICTURE | BORDER | COLOR | TEXT | BUTTON | ALIGN},
    {"checkBox", SIZE | PICTURE | BORDER | COLOR | TEXT | BUTTON | ALIGN | CHECK},
    {"textInput", SIZE | PICTURE | BORDER | COLOR | TEXT | ALIGN | INPUT},
    {"textArea", SIZE | PICTURE | BORDER | COLOR | TEXT | ALIGN | INPUT},
    {"vertical", SIZE | LINE | ALIGN},
    {"horizontal", SIZE | LINE | ALIGN},
    {"anchor", SIZE},
    {"scroll", SIZE | SCROLL},
    {"progress", PROGRESS},
};

// Where a property is written to; what it points to decides which values fit.
using Slot = std::variant<double*, std::optional<double>*, bool*, std::string*, std::optional<Color>*, Color*,
                          std::optional<Point>*, std::optional<Rectangle>*, std::optional<LayoutNode::Sides>*,
                          HorizontalAlign*, VerticalAlign*, TextField::AutoSize*>;

struct Property {
  std::string_view name;
  std::uint32_t groups;
  Slot (*slot)(LayoutNode& node);
};

constexpr Property PROPERTIES[] = {
    {"name", EVERY, [](LayoutNode& node) -> Slot { return &node.name; }},
    {"x", EVERY, [](LayoutNode& node) -> Slot { return &node.x; }},
    {"y", EVERY, [](LayoutNode& node) -> Slot { return &node.y; }},
    {"size", SIZE, [](LayoutNode& node) -> Slot { return &node.size; }},
    {"scale", EVERY, [](LayoutNode& node) -> Slot { return &node.scale; }},
    {"pivot", EVERY, [](LayoutNode& node) -> Slot { return &node.pivot; }},
    {"rotation", EVERY, [](LayoutNode& node) -> Slot { return &node.rotation; }},
    {"alpha", EVERY, [](LayoutNode& node) -> Slot { return &node.alpha; }},
    {"saturation", EVERY, [](LayoutNode& node) -> Slot { return &node.saturation; }},
    {"brightness", EVERY, [](LayoutNode& node) -> Slot { return &node.brightness; }},
    {"visible", EVERY, [](LayoutNode& node) -> Slot { return &node.visible; }},
    {"touchable", EVERY, [](LayoutNode& node) -> Slot { return &node.touchable; }},
    {"oneTarget", EVERY, [](LayoutNode& node) -> Slot { return &node.oneTarget; }},
    {"clip", EVERY, [](LayoutNode& node) -> Slot { return &node.clip; }},
    {"shadow", EVERY, [](LayoutNode& node) -> Slot { return &node.shadow; }},
    {"shadowColor", EVERY, [](LayoutNode& node) -> Slot { return &node.shadowColor; }},
    {"left", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.left; }},
    {"top", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.top; }},
    {"right", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.right; }},
    {"bottom", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.bottom; }},
    {"centerX", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.centerX; }},
    {"centerY", EVERY, [](LayoutNode& node) -> Slot { return &node.anchor.centerY; }},
    {"picture", PICTURE, [](LayoutNode& node) -> Slot { return &node.picture; }},
    {"border", BORDER, [](LayoutNode& node) -> Slot { return &node.border; }},
    {"color", COLOR, [](LayoutNode& node) -> Slot { return &node.color; }},
    {"bottomColor", GRADIENT, [](LayoutNode& node) -> Slot { return &node.bottomColor; }},
    {"text", TEXT, [](LayoutNode& node) -> Slot { return &node.text; }},
    {"token", TEXT, [](LayoutNode& node) -> Slot { return &node.token; }},
    {"font", TEXT, [](LayoutNode& node) -> Slot { return &node.format.font; }},
    {"fontSize", TEXT, [](LayoutNode& node) -> Slot { return &node.format.size; }},
    {"bold", TEXT, [](LayoutNode& node) -> Slot { return &node.format.bold; }},
    {"lineHeight", TEXT, [](LayoutNode& node) -> Slot { return &node.format.lineHeight; }},
    {"outline", TEXT, [](LayoutNode& node) -> Slot { return &node.format.outline; }},
    {"outlineColor", TEXT, [](LayoutNode& node) -> Slot { return &node.format.outlineColor; }},
    {"align", ALIGN, [](LayoutNode& node) -> Slot { return &node.format.align; }},
    {"verticalAlign", ALIGN, [](LayoutNode& node) -> Slot { return &node.format.verticalAlign; }},
    {"autoSize", FIELD, [](LayoutNode& node) -> Slot { return &node.autoSize; }},
    {"shrink", FIELD, [](LayoutNode& node) -> Slot { return &node.shrink; }},
    {"wrap", FIELD, [](LayoutNode& node) -> Slot { return &node.wrap; }},
    {"padding", BUTTON | INPUT, [](LayoutNode& node) -> Slot { return &node.padding; }},
    {"enabled", BUTTON, [](LayoutNode& node) -> Slot { return &node.enabled; }},
    {"checked", CHECK, [](LayoutNode& node) -> Slot { return &node.checked; }},
    {"limit", INPUT, [](LayoutNode& node) -> Slot { return &node.limit; }},
    {"gap", LINE | SCROLL, [](LayoutNode& node) -> Slot { return &node.gap; }},
    {"skipInvisible", LINE, [](LayoutNode& node) -> Slot { return &node.skipInvisible; }},
    {"wheelStep", SCROLL, [](LayoutNode& node) -> Slot { return &node.wheelStep; }},
    {"fill", PROGRESS, [](LayoutNode& node) -> Slot { return &node.fill; }},
    {"value", PROGRESS, [](LayoutNode& node) -> Slot { return &node.value; }},
    {"frames", CLIP, [](LayoutNode& node) -> Slot { return &node.frames; }},
    {"fps", CLIP, [](LayoutNode& node) -> Slot { return &node.framesPerSecond; }},
    {"loop", CLIP, [](LayoutNode& node) -> Slot { return &node.loop; }},
};

// Read by the reader itself.
constexpr std::string_view STRUCTURE[] = {"type",   "style",    "styles", "sheet",
                                          "dialog", "children", "comment"};

bool isStructure(std::string_view key) {
  return std::ranges::find(STRUCTURE, key) != std::end(STRUCTURE);
}

// Writers: each says which values it takes when one doesn't fit, else "".
struct Writer {
  const Value& value;

  static bool isLength(const Value& number) {
    return number.isNumber() && std::abs(number.toNumber()) <= FARTHEST;
  }

  bool numbers(double* to, std::size_t count, bool oneForAll) const {
    if (oneForAll && isLength(value)) {
      std::fill_n(to, count, value.toNumber());
      return true;
    }
    if (!value.isList() || value.size() != count || !std::ranges::all_of(value.items(), isLength))
      return false;
    for (std::size_t i = 0; i < count; ++i)
      to[i] = value[i].toNumber();
    return true;
  }

  template <class Enumeration>
  std::string choice(Enumeration* to, std::initializer_list<std::string_view> names) const {
    const auto found = std::ranges::find(names, value.text());
    if (found != names.end()) {
      *to = static_cast<Enumeration>(found - names.begin());
      return "";
    }
    std::string all = "one of";
    for (const std::string_view each : names)
      all += " \"" + std::string(each) + '"';
    return all;
  }

  std::string operator()(double* to) const { return numbers(to, 1, true) ? "" : "a number"; }
  std::string operator()(std::optional<double>* to) const {
    double number = 0;
    if (!numbers(&number, 1, true)) return "a number";
    *to = number;
    return "";
  }
  std::string operator()(bool* to) const {
    if (!value.isFlag()) return "true or false";
    *to = value.toFlag();
    return "";
  }
  std::string operator()(std::string* to) const {
    if (!value.isText()) return "a text";
    *to = value.text();
    return "";
  }
  std::string operator()(Color* to) const {
    const std::string_view text = value.text();
    Color color = 0;
    const char* end = text.data() + text.size();
    if (text.size() != 7 || text[0] != '#' || std::from_chars(text.data() + 1, end, color, 16).ptr != end)
      return "a colour like \"#ffcc00\"";
    *to = color;
    return "";
  }
  std::string operator()(std::optional<Color>* to) const {
    Color color = 0;
    std::string wanted = (*this)(&color);
    if (wanted.empty()) *to = color;
    return wanted;
  }
  std::string operator()(std::optional<Point>* to) const {
    double pair[2];
    if (!numbers(pair, 2, true)) return "a number or a list of two";
    *to = Point{pair[0], pair[1]};
    return "";
  }
  std::string operator()(std::optional<Rectangle>* to) const {
    double four[4];
    if (!numbers(four, 4, false)) return "a list of x, y, width and height";
    *to = Rectangle{four[0], four[1], std::max(0.0, four[2]), std::max(0.0, four[3])};
    return "";
  }
  std::string operator()(std::optional<LayoutNode::Sides>* to) const {
    LayoutNode::Sides four;
    if (!numbers(four.data(), 4, true)) return "a number or a list of four";
    *to = four;
    return "";
  }
  std::string operator()(HorizontalAlign* to) const { return choice(to, {"left", "center", "right"}); }
  std::string operator()(VerticalAlign* to) const { return choice(to, {"top", "center", "bottom"}); }
  std::string operator()(TextField::AutoSize* to) const {
    return choice(to, {"none", "vertical", "horizontal", "both"});
  }
};

std::string quoted(std::string_view text) {
  return '"' + std::string(text.substr(0, 60)) + '"';
}

}  // namespace

LayoutNode LayoutReader::read(const Value& document) {
  LayoutNode root;
  if (!document.isMap()) {
    _report("", "a document is a map");
    return root;
  }
  // The document's own styles stand before those of the sheet it names.
  _styles = Value::map();
  if (const Value& sheet = document["sheet"]; !sheet.isMissing()) {
    const Value shared = _sheets(sheet.text());
    if (!shared.isMap()) _report("", "unknown sheet " + quoted(sheet.toText()));
    for (const auto& [name, style] : shared.entries())
      _styles.set(name, style);
  }
  for (const auto& [name, style] : document["styles"].entries())
    _styles.set(name, style);

  readNode(document, root, 0);
  return root;
}

std::vector<Value> LayoutReader::layersOf(const Value& source, const std::string& path) const {
  std::vector<Value> layers{source};
  while (layers.back().contains("style")) {
    const Value& name = layers.back()["style"];
    const Value style = name.isText() ? _styles[name.text()] : Value();
    if (!style.isMap()) {
      _report(path, "unknown style " + quoted(name.toText()));
      break;
    }
    if (layers.size() > MOST_STYLES) {
      _report(path, "style " + quoted(name.text()) + " builds on itself");
      break;
    }
    layers.push_back(style);
  }
  std::ranges::reverse(layers);
  return layers;
}

void LayoutReader::readNode(const Value& source, LayoutNode& node, int depth) {
  const std::vector<Value> layers = layersOf(source, node.path);
  for (const Value& layer : layers)
    if (layer["type"].isText()) node.type = layer["type"].text();

  const auto* type = std::ranges::find(TYPES, node.type, &Type::name);
  const bool isKnown = type != std::end(TYPES);
  if (!isKnown && !_isFurtherType(node.type)) {
    _report(node.path, "unknown type " + quoted(node.type));
    node.type = "container";
  }

  for (const Value& layer : layers)
    for (const auto& [key, value] : layer.entries())
      if (!isStructure(key)) readProperty(key, value, node, isKnown ? type->groups | EVERY : ANY);
  if (!isKnown) {
    node.properties = Value::map();
    for (const Value& layer : layers)
      for (const auto& [key, value] : layer.entries())
        node.properties.set(key, value);
  }
  for (const Value& layer : layers)
    readChildren(layer["children"], node, depth + 1);
}

void LayoutReader::readChildren(const Value& list, LayoutNode& parent, int depth) {
  if (list.isMissing()) return;
  if (!list.isList()) return _report(parent.path, "\"children\" takes a list");
  if (depth > DEEPEST) return _report(parent.path, "nodes lie too deep inside each other");

  for (const Value& source : list.items()) {
    LayoutNode node;
    const std::string_view name = source["name"].text();
    const std::string label =
        name.empty() ? '#' + std::to_string(parent.children.size() + 1) : std::string(name);
    node.path = parent.path.empty() ? label : parent.path + '|' + label;
    if (!source.isMap()) {
      _report(node.path, "a node is a map");
      continue;
    }
    if (++_nodes > MOST_NODES) {
      if (_nodes == MOST_NODES + 1) _report(node.path, "too many nodes");
      return;
    }
    readNode(source, node, depth);
    parent.children.push_back(std::move(node));
  }
}

void LayoutReader::readProperty(std::string_view key, const Value& value, LayoutNode& node,
                                std::uint32_t groups) {
  const auto* property = std::ranges::find(PROPERTIES, key, &Property::name);
  if (property == std::end(PROPERTIES) || (property->groups & groups) == 0) {
    if (groups != ANY) _report(node.path, node.type + " has no property " + quoted(key));
    return;
  }
  const std::string wanted = std::visit(Writer{value}, property->slot(node));
  if (!wanted.empty()) _report(node.path, quoted(key) + " takes " + wanted);
}

}  // namespace ravelo
