#include "platform/figures/Figure.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "platform/display/Image.h"
#include "platform/display/Stage.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

// The joint stays at the same place of the picture.
void change(Image& image, const std::shared_ptr<const Texture>& picture) {
  if (image.texture() == picture) return;
  const Rectangle before = image.ownBounds();
  image.setTexture(picture);
  const Rectangle after = image.ownBounds();
  image.setPivot(image.pivotX() / before.width * after.width, image.pivotY() / before.height * after.height);
}

}  // namespace

std::shared_ptr<Figure> Figure::make(std::string_view name, LayoutBuilder& builder, LayoutMediator& assets,
                                     const FigureScript::Report& report) {
  const Value document = assets.getObject(name);
  const Value& figure = document["figure"];
  const std::string_view layout = figure.isText() ? figure.text() : name;
  const auto body = builder.build(figure.isText() ? assets.getObject(layout) : figure, layout);
  if (!body) return nullptr;
  return std::make_shared<Figure>(
      body, FigureScript(
                document, assets.getObject("poses"), *body,
                [&assets](std::string_view picture) { return assets.getTexture(picture); }, report));
}

Figure::Figure(const std::shared_ptr<Container>& body, FigureScript script)
    : _script(std::move(script)), _values(_script.home), _start(_values), _look(_values) {
  addChild(body);
  setTouchable(false);
  addEventListener(NodeEvent::ADDED_TO_STAGE, listener(&Figure::enterStage));
  addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&Figure::leaveStage));
}

void Figure::enterStage() {
  stage()->clock().add(std::static_pointer_cast<Figure>(shared_from_this()));
}

void Figure::dispose() {
  removeFromClock();
  Container::dispose();
}

void Figure::play(std::string_view animation, bool loop) {
  const auto found = _script.animations.find(animation);
  if (found == _script.animations.end()) return;
  _queue.clear();
  begin({&found->second, loop});
}

void Figure::queue(std::string_view animation, bool loop) {
  const auto found = _script.animations.find(animation);
  if (found == _script.animations.end()) return;
  const Turn turn{&found->second, loop};
  if (_isPlaying)
    _queue.push_back(turn);
  else
    begin(turn);
}

void Figure::begin(const Turn& turn) {
  _turn = turn;
  _isPlaying = true;
  _time = 0;
  _start = _values;
}

void Figure::advanceTime(double frame) {
  _waited += frame;
  if (_waited < _step) return;
  const double seconds = std::exchange(_waited, 0);
  _age += seconds;
  bool hasEnded = false;
  if (_isPlaying) {
    _time += seconds;
    while (_isPlaying && _time >= _turn.animation->length - DUE_TOLERANCE) {
      hasEnded = true;
      _isPlaying = endPass();
    }
    take(_time);
  }
  show();
  if (hasEnded) dispatchEventWith(COMPLETE);
}

bool Figure::endPass() {
  const double rest = std::max(_time - _turn.animation->length, 0.0);
  take(_turn.animation->length);
  if (_queue.empty() && !_turn.loop) {
    _time = _turn.animation->length;
    return false;
  }
  const Turn next = _queue.empty() ? _turn : _queue.front();
  if (!_queue.empty()) _queue.erase(_queue.begin());
  begin(next);
  _time = rest;
  return true;
}

void Figure::take(double time) {
  for (const FigureTrack& track : _turn.animation->tracks)
    _values[track.channel] = track.at(time, _start[track.channel]);
}

void Figure::show() {
  _look = _values;
  for (const auto* layer : _script.always)
    add(*layer);
  if (_turn.animation)
    for (const auto* layer : _turn.animation->with)
      add(*layer);
  for (std::size_t part = 0; part < _script.parts.size(); ++part)
    place(_script.parts[part], &_look[FigureScript::channelOf(part, {})]);
}

// Breath, a wagging tail: small movements on top of the others. Their end is their beginning.
void Figure::add(const FigureAnimation& layer) {
  const double time = std::fmod(_age, layer.length);
  using enum FigureProperty;
  for (const FigureTrack& track : layer.tracks) {
    double& look = _look[track.channel];
    const double value = track.at(time, track.keys.back().value);
    switch (static_cast<FigureProperty>(track.channel % static_cast<std::size_t>(COUNT))) {
      case PICTURE:
        if (value != FigureScript::NO_PICTURE && std::ranges::find(layer.over, look) != layer.over.end())
          look = value;
        break;
      case SCALE_X:
      case SCALE_Y:
      case ALPHA:
        look *= value;
        break;
      default:
        look += value;
    }
  }
}

void Figure::place(const FigurePart& part, const double* look) const {
  using enum FigureProperty;
  const auto value = [look](FigureProperty property) { return look[static_cast<std::size_t>(property)]; };
  Node& node = *part.node;
  node.setPosition(part.x + value(X), part.y + value(Y));
  node.setScaleX(part.scaleX * value(SCALE_X));
  node.setScaleY(part.scaleY * value(SCALE_Y));
  node.setRotation(value(ROTATION) * std::numbers::pi / 180);
  node.setAlpha(value(ALPHA));
  node.setVisible(value(VISIBLE) != 0);
  if (value(PICTURE) == FigureScript::NO_PICTURE) return;

  change(static_cast<Image&>(node), dressed(_script.pictures[static_cast<std::size_t>(value(PICTURE))]));
}

void Figure::changeSkin(std::string_view skin) {
  const auto found = _script.skins.find(skin);
  const auto* old = std::exchange(_skin, found == _script.skins.end() ? nullptr : &found->second);
  dress(*this, old);
}

std::shared_ptr<const Texture> Figure::dressed(const std::shared_ptr<const Texture>& picture) const {
  if (_skin)
    for (const auto& [plain, other] : *_skin)
      if (plain == picture) return other;
  return picture;
}

// Also what never moves.
void Figure::dress(Container& parts, const FigureScript::Skin* old) const {
  for (const auto& child : parts.children()) {
    if (auto* container = dynamic_cast<Container*>(child.get())) dress(*container, old);
    auto* image = dynamic_cast<Image*>(child.get());
    if (!image) continue;
    auto picture = image->texture();
    if (old)
      for (const auto& [plain, other] : *old)
        if (other == picture) picture = plain;
    change(*image, dressed(picture));
  }
}

}  // namespace ravelo
