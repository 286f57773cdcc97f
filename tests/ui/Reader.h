#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "platform/controls/ScrollContainer.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/text/TextField.h"

namespace ravelo {

// Reads all that stands on a stage, and says what a player can't read: texts that had to shrink too much,
// that are cut, leave their box or run into each other, and those that never got their words.
class Reader {
 public:
  static std::vector<std::string> complaintsAbout(const Stage& stage) {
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

  void read(const Node& node, const Rectangle& window, Rectangle view, double alpha) {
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
  }

  void check(const TextField& field, const Matrix& matrix, const Rectangle& view) {
    const Rectangle letters = field.textBounds(), place = matrix.boundsOf(letters);
    if (letters.isEmpty() || !view.intersects(place)) return;
    const auto complain = [&](const char* why) { _complaints.push_back("\"" + field.text() + "\" " + why); };
    if (field.letterSize() < LEAST_SIZE * field.format().size) complain("is too small");
    if (!field.ownBounds().grown(PLAY).contains(letters)) complain("leaves its box");
    if (place.x < view.x - PLAY || place.right() > view.right() + PLAY) complain("is cut");
    if (isToken(field.text())) complain("has no words");
    for (const char* mark : {" !", " ?", " :", " ;", " %"})
      if (field.text().find(mark) != std::string::npos) complain("may begin a line with its mark");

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
