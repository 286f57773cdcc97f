#include "platform/figures/FigureScript.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>
#include <utility>

#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/layout/LayoutBuilder.h"

namespace ravelo {

namespace {

using Curve = double (*)(double);

constexpr std::string_view PROPERTY_NAMES[] = {"rotation", "x",     "y",       "scaleX",
                                               "scaleY",   "alpha", "visible", "picture"};
constexpr double POSE_SECONDS = 0.25;
constexpr double SHORTEST = 0.01;  // seconds; an animation without length would never end

double smooth(double x) {
  return x * x * (3 - 2 * x);
}
// A little too far, and back.
double back(double x) {
  return 1 + 2.7 * std::pow(x - 1, 3) + 1.7 * std::pow(x - 1, 2);
}
// What can't be half there changes at the key.
double jump(double) {
  return 0;
}

// None for a name that nothing has.
Curve curveNamed(std::string_view name) {
  constexpr std::pair<std::string_view, Curve> CURVES[] = {
      {"", smooth},
      {"smooth", smooth},
      {"linear", [](double x) { return x; }},
      {"in", [](double x) { return x * x; }},
      {"out", [](double x) { return x * (2 - x); }},
      {"back", back},
      {"swing", [](double x) { return 1 - (1 - x) * (1 - x) * std::cos(3 * std::numbers::pi * x); }}};
  for (const auto& [each, curve] : CURVES)
    if (each == name) return curve;
  return nullptr;
}

bool isNumber(FigureProperty property) {
  return property < FigureProperty::VISIBLE;
}

class Reader {
 public:
  Reader(FigureScript& script, const Value& document, const Value& poses, Container& body,
         const FigureScript::Pictures& pictures, const FigureScript::Report& report)
      : _script(script),
        _document(document),
        _poses(poses),
        _body(body),
        _pictures(pictures),
        _report(report) {}

  void read() {
    findNodes();
    makeGroups();
    for (const auto& [path, node] : _nodes)
      addPart(path, node);
    findUsed();
    // First the names, since animations name each other.
    const Value& animations = _document["animations"];
    for (const auto& [name, source] : animations.entries())
      _script.animations[name];
    for (const auto& [name, source] : animations.entries())
      readAnimation(source, _script.animations[name]);
    _script.always = named(_document["always"]);
    for (const auto& [name, source] : _document["skins"].entries())
      readSkin(source, _script.skins[name]);
  }

 private:
  // Before the groups are made: paths are those of the document.
  void findNodes() {
    const Value& groups = _document["groups"];
    for (const auto& [name, group] : groups.entries())
      for (const Value& member : group["nodes"].items())
        if (!findNode(member.text()) && !groups.has(member.text())) miss("part", member.text());
    for (const auto& [name, animation] : _document["animations"].entries())
      for (const auto& [path, tracks] : animation["tracks"].entries())
        if (!findNode(path) && !groups.has(path)) miss("part", path);
    for (const auto& [name, pose] : _poses.entries())
      for (const auto& [path, value] : pose.entries())
        findNode(path);
  }
  bool findNode(std::string_view path) {
    const auto node = LayoutBuilder::find(_body.shared_from_this(), path);
    if (node) _nodes.emplace(path, node);
    return node != nullptr;
  }
  void miss(std::string_view kind, std::string_view name) const {
    _report("there is no " + std::string(kind) + " \"" + std::string(name) + '"');
  }

  void readSkin(const Value& source, FigureScript::Skin& skin) {
    for (const auto& [plain, other] : source.entries()) {
      auto from = _pictures(plain), to = _pictures(other.text());
      if (!from) miss("picture", plain);
      if (!to) miss("picture", other.text());
      if (from && to) skin.emplace_back(std::move(from), std::move(to));
    }
  }

  void makeGroups() {
    for (const auto& [name, source] : _document["groups"].entries()) {
      const auto group = std::make_shared<Container>();
      group->name = name;
      group->setPosition(source["x"].toNumber(), source["y"].toNumber());
      for (const Value& member : source["nodes"].items()) {
        const auto found = _nodes.find(member.text());
        if (found == _nodes.end()) continue;
        const auto& node = found->second;
        if (!group->parent()) _body.addChildAt(group, _body.indexOf(*node));
        node->setPosition(node->x() - group->x(), node->y() - group->y());
        group->addChild(node);
      }
      _nodes[name] = group;
    }
  }

  void addPart(const std::string& path, const std::shared_ptr<Node>& node) {
    _partOf[path] = _script.parts.size();
    _script.parts.push_back({node, node->x(), node->y(), node->scaleX(), node->scaleY()});
    const auto* image = dynamic_cast<const Image*>(node.get());
    const double values[] = {node->rotation() * 180 / std::numbers::pi,
                             0,
                             0,
                             1,
                             1,
                             node->alpha(),
                             node->isVisible() ? 1.0 : 0.0,
                             image ? placeOf(image->texture()) : FigureScript::NO_PICTURE};
    _script.home.insert(_script.home.end(), std::begin(values), std::end(values));
  }

  double pictureNamed(std::string_view name) {
    const auto picture = _pictures(name);
    if (!picture) miss("picture", name);
    return placeOf(picture);
  }
  double placeOf(const std::shared_ptr<const Texture>& picture) {
    auto& pictures = _script.pictures;
    const auto place = std::ranges::find(pictures, picture) - pictures.begin();
    if (place == std::ssize(pictures)) pictures.push_back(picture);
    return static_cast<double>(place);
  }

  // The values that any animation or pose touches: a pose decides about all of them.
  void findUsed() {
    for (const auto& [name, animation] : _document["animations"].entries())
      for (const auto& [path, tracks] : animation["tracks"].entries())
        for (const auto& [property, keys] : tracks.entries())
          use(path, property);
    for (const auto& [name, pose] : _poses.entries())
      for (const auto& [path, value] : pose.entries())
        if (value.isText()) {
          use(path, "picture");
        } else {
          use(path, "rotation");
          use(path, "visible");
        }
  }
  void use(const std::string& path, std::string_view property) {
    const auto part = _partOf.find(path);
    if (part == _partOf.end()) return;
    const auto* name = std::ranges::find(PROPERTY_NAMES, property);
    const auto used = static_cast<FigureProperty>(name - std::begin(PROPERTY_NAMES));
    const bool isImage = dynamic_cast<const Image*>(_script.parts[part->second].node.get());
    if (name == std::end(PROPERTY_NAMES) || (used == FigureProperty::PICTURE && !isImage))
      miss("property", path + "." + std::string(property));
    else
      _used.emplace(path, used);
  }

  std::vector<const FigureAnimation*> named(const Value& names) const {
    std::vector<const FigureAnimation*> found;
    for (const Value& name : names.items())
      if (const auto each = _script.animations.find(name.text()); each != _script.animations.end())
        found.push_back(&each->second);
      else
        miss("animation", name.text());
    return found;
  }

  void readAnimation(const Value& source, FigureAnimation& animation) {
    animation.length = std::max(source["length"].toNumber(), SHORTEST);
    animation.with = named(source["with"]);
    for (const Value& pose : source["poses"].items())
      if (!_poses.has(pose[1].text()) && pose[1].text() != "rest") miss("pose", pose[1].text());
    for (const Value& picture : source["over"].items())
      animation.over.push_back(pictureNamed(picture.text()));
    for (const auto& [path, property] : _used) {
      const Value& keys = source["tracks"][path][PROPERTY_NAMES[static_cast<std::size_t>(property)]];
      FigureTrack track{FigureScript::channelOf(_partOf.at(path), property), {}};
      if (keys.size() > 0)
        readKeys(keys, property, track);
      else
        writeOutPoses(source["poses"], path, property, track);
      if (!track.keys.empty()) animation.tracks.push_back(std::move(track));
    }
  }

  void readKeys(const Value& keys, FigureProperty property, FigureTrack& track) {
    for (const Value& key : keys.items()) {
      const Value& value = key[1];
      Curve curve = isNumber(property) ? curveNamed(key[2].text()) : jump;
      if (!curve) miss("ease", key[2].text());
      double number = value.toNumber();
      if (property == FigureProperty::PICTURE)
        number = value.isNull() ? FigureScript::NO_PICTURE : pictureNamed(value.text());
      track.keys.push_back({key[0].toNumber(), number, curve ? curve : smooth});
    }
  }

  // Joints turn with a little overshoot; pictures change when they are half way.
  void writeOutPoses(const Value& poses, const std::string& path, FigureProperty property,
                     FigureTrack& track) {
    for (const Value& pose : poses.items()) {
      const double time = pose[0].toNumber();
      const double seconds = pose[2].isNumber() ? pose[2].toNumber() : POSE_SECONDS;
      const double value = posed(_poses[pose[1].text()], path, property);
      if (isNumber(property)) {
        if (!track.keys.empty()) track.keys.push_back({time, track.keys.back().value, smooth});
        track.keys.push_back({time + seconds, value, back});
      } else {
        track.keys.push_back({time + seconds / 2, value, jump});
      }
    }
  }

  double posed(const Value& pose, const std::string& path, FigureProperty property) {
    const Value& value = pose[path];
    const double home = _script.home[FigureScript::channelOf(_partOf.at(path), property)];
    if (value.isText() && property == FigureProperty::PICTURE) {
      // A figure may have a picture of its own in place of the usual one.
      const Value& own = _poses[kind()][value.text()];
      return pictureNamed(own.isText() ? own.text() : value.text());
    }
    if (value.isNumber() && property == FigureProperty::ROTATION) return value.toNumber();
    if (property == FigureProperty::VISIBLE && !value.isNone())
      return value.isNumber() || value.toFlag() ? 1 : 0;
    return home;
  }

  // "character_pig" is a "pig".
  std::string_view kind() const {
    const std::string_view figure = _document["figure"].text();
    return figure.substr(figure.rfind('_') + 1);
  }

  FigureScript& _script;
  const Value& _document;
  const Value& _poses;
  Container& _body;
  const FigureScript::Pictures& _pictures;
  const FigureScript::Report& _report;
  std::map<std::string, std::shared_ptr<Node>, std::less<>> _nodes;  // by path
  std::map<std::string, std::size_t, std::less<>> _partOf;
  std::set<std::pair<std::string, FigureProperty>> _used;
};

}  // namespace

double FigureTrack::at(double time, double start) const {
  double before = 0, value = start;
  for (const Key& key : keys) {
    if (time < key.time)
      return value + (key.value - value) * key.curve((time - before) / (key.time - before));
    before = key.time;
    value = key.value;
  }
  return value;
}

FigureScript::FigureScript(const Value& document, const Value& allPoses, Container& body,
                           const Pictures& findPicture, const Report& report) {
  Reader(*this, document, allPoses, body, findPicture, report).read();
}

}  // namespace ravelo
