#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"

namespace ravelo {

class Container;
class Node;
class Texture;

// What an animation moves on a part of a figure.
enum class FigureProperty : std::size_t { ROTATION, X, Y, SCALE_X, SCALE_Y, ALPHA, VISIBLE, PICTURE, COUNT };

// A part of a figure, with its place and scale in the figure's document.
struct FigurePart {
  std::shared_ptr<Node> node;
  double x, y, scaleX, scaleY;
};

// The way of one value through an animation.
struct FigureTrack {
  struct Key {
    double time, value;
    double (*curve)(double);  // how the value gets there from the key before
  };

  std::size_t channel;  // which value: FigureScript::channelOf
  std::vector<Key> keys;

  // What the value is by then, if it was `start` when the animation began.
  double at(double time, double start) const;
};

struct FigureAnimation {
  double length = 0;
  std::vector<FigureTrack> tracks;
  std::vector<const FigureAnimation*> with;  // run beside it
  std::vector<double> over;                  // the pictures that its own may cover
};

// All that a figure can do, read from its document; content/figures/README.md tells what stands there. What
// it names and nothing has is left out.
//
// Every value is a number: a degree, a unit, a place in the list of pictures.
struct FigureScript {
  using Pictures = std::function<std::shared_ptr<const Texture>(std::string_view name)>;
  using Report = std::function<void(const std::string& problem)>;
  static constexpr double NO_PICTURE = -1;

  // Puts the parts of the body into the groups that the document asks for.
  FigureScript(const Value& document, const Value& poses, Container& body, const Pictures& pictures,
               const Report& report);

  static std::size_t channelOf(std::size_t part, FigureProperty property) {
    return part * static_cast<std::size_t>(FigureProperty::COUNT) + static_cast<std::size_t>(property);
  }

  std::vector<FigurePart> parts;  // those that move
  std::vector<double> home;       // by channel: the values of the document
  std::vector<std::shared_ptr<const Texture>> pictures;
  std::map<std::string, FigureAnimation, std::less<>> animations;
  std::vector<const FigureAnimation*> always;  // run beside all others
  // What a skin shows in place of other pictures.
  using Skin = std::vector<std::pair<std::shared_ptr<const Texture>, std::shared_ptr<const Texture>>>;
  std::map<std::string, Skin, std::less<>> skins;
};

}  // namespace ravelo
