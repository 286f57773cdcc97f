#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "engine/core/Run.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Renderer.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

// Reads all that stands on a stage, and says what a player can't read: texts that had to shrink too much,
// that are cut, leave their box, run into each other or lie under a picture, and those that never got their
// words. Look at the frame before: to see through pictures, he has some drawn alone.
class Reader {
 public:
  static std::vector<std::string> complaintsAbout(Stage& stage) {
    Reader reader;
    const Rectangle window{0, 0, stage.width(), stage.height()};
    reader.read(stage, window, window, 1);
    reader.compareLines();
    return std::move(reader._complaints);
  }

 private:
  static constexpr double LEAST_SIZE = 0.6;  // of the letters, compared with what was designed
  static constexpr double PLAY = 1.5;        // units that nobody sees
  static constexpr double FAINT = 0.2;

  struct Line {
    const TextField* field;
    Rectangle place;  // of its small letters
  };

  void read(Node& node, const Rectangle& window, Rectangle view, double alpha) {
    const double alphaAbove = alpha;
    alpha *= node.alpha();
    if (!node.isVisible() || alpha < FAINT) return;
    const Matrix matrix = node.matrixToStage();
    if (node.clip()) view = view.intersection(matrix.boundsOf(*node.clip()));
    if (const auto* field = dynamic_cast<const TextField*>(&node)) return check(*field, matrix, view);
    // Nobody reads what lies under a shade.
    if (dynamic_cast<const Quad*>(&node) && matrix.boundsOf(node.ownBounds()).contains(window)) {
      _lines.clear();
      _complaints.clear();
    }
    if (const auto* container = dynamic_cast<const Container*>(&node))
      for (const auto& child : container->children())
        read(*child, window, view, alpha);
    else
      lookUnder(node, matrix.boundsOf(node.ownBounds()).intersection(view), alphaAbove);
  }

  // What lies under a picture as a whole is not meant to be read, and a thin line crosses out.
  void lookUnder(Node& picture, const Rectangle& place, double alpha) {
    constexpr double STROKE = 5, ALL = 0.9;
    const Rectangle own = picture.ownBounds();
    if (std::min(own.width, own.height) < STROKE) return;
    std::erase_if(_lines, [&](const Line& line) {
      if (!line.place.intersects(place)) return false;
      const double hidden = hiddenArea(picture, line.place, alpha);
      if (hidden > ALL * line.place.width * line.place.height) return true;
      if (hidden > PLAY * PLAY) _complaints.push_back("\"" + line.field->text() + "\" lies under a picture");
      return false;
    });
  }

  // Pictures have holes, and rims of light.
  static double hiddenArea(Node& picture, const Rectangle& place, double alpha) {
    constexpr double DENSITY = 2;  // pixels a unit
    auto& renderer = Run::device().renderer();
    renderer.beginFrame(static_cast<int>(std::ceil(place.width * DENSITY)),
                        static_cast<int>(std::ceil(place.height * DENSITY)));
    DrawState state = renderer.frameState();
    state.matrix = Matrix{DENSITY, 0, 0, DENSITY, -place.x * DENSITY, -place.y * DENSITY} *
                   picture.parent()->matrixToStage();
    state.alpha = static_cast<float>(alpha);
    state.isSilhouette = true;
    state.silhouette = WHITE;
    picture.render(renderer, state);
    renderer.endFrame();
    const Bitmap seen = renderer.readPixels();
    int solid = 0;
    for (int y = 0; y < seen.height(); ++y)
      for (int x = 0; x < seen.width(); ++x)
        solid += seen.at(x, y)[0] > 127;
    return solid / (DENSITY * DENSITY);
  }

  void check(const TextField& field, const Matrix& matrix, const Rectangle& view) {
    const Rectangle letters = field.textBounds(), place = matrix.boundsOf(letters);
    if (letters.isEmpty() || !view.intersects(place)) return;
    const auto complain = [&](const char* why) { _complaints.push_back("\"" + field.text() + "\" " + why); };
    if (field.letterSize() < LEAST_SIZE * field.format().size) complain("is too small");
    if (!field.ownBounds().grown(PLAY).contains(letters)) complain("leaves its box");
    if (place.x < view.x - PLAY || place.right() > view.right() + PLAY) complain("is cut");
    if (isToken(field.text())) complain("has no words");

    for (Rectangle line : field.layout().linesOf(0, field.text().size())) {
      line.y += line.height * 0.3;
      line.height *= 0.4;
      line = matrix.boundsOf(line).intersection(view);
      if (!line.isEmpty()) _lines.push_back({&field, line});
    }
  }

  // SOME_TOKEN, or a place for a value.
  static bool isToken(const std::string& text) {
    const auto isPartOfToken = [](char letter) {
      return letter == '_' || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
    };
    return text.find('{') != text.npos ||
           (text.find('_') != text.npos && std::all_of(text.begin(), text.end(), isPartOfToken));
  }

  void compareLines() {
    for (auto one = _lines.begin(); one != _lines.end(); ++one)
      for (auto other = one + 1; other != _lines.end(); ++other) {
        const Rectangle both = one->place.intersection(other->place);
        if (one->field != other->field && both.width > PLAY && both.height > PLAY)
          _complaints.push_back("\"" + one->field->text() + "\" runs into \"" + other->field->text() + "\"");
      }
  }

  std::vector<Line> _lines;
  std::vector<std::string> _complaints;
};

}  // namespace ravelo
