#pragma once

#include <memory>
#include <vector>

#include "base/Lifetime.h"
#include "match3/board/FieldCoord.h"

namespace ravelo {

class Container;
class FieldModel;
class FieldView;
class Node;
class Tween;
struct DropsBaseData;

// Points at cells: at the drop that the player has chosen, and at the move that is worth making.
class DropsCellSelector : public Lifetime {
 public:
  // The frame of a hint lies over the drops, on a layer that the edge of the window doesn't cut.
  DropsCellSelector(FieldView& field, const FieldModel& model, Container& frameLayer)
      : _field(field), _model(model), _frameLayer(frameLayer) {}

  // The one pulsing mark, in place of the last one; none where there is no board.
  void startSelectAnimation(FieldCoord cell);
  void clearSelection();
  // Still marks, in place of the last ones: what a booster would reach.
  void highlight(const std::vector<FieldCoord>& cells);
  // For the cells of a match that makes a special: a glow that fades.
  void transformBackLight(FieldCoord cell, double seconds);

  // A frame round the match to be, whose drops stir; the one to move shows its way.
  void selectHint(const DropsBaseData& move);
  void clearHint();

 private:
  std::shared_ptr<Node> mark(const char* texture, FieldCoord cell);
  void frame(const std::vector<FieldCoord>& cells);
  void bob(FieldCoord from, FieldCoord to);
  void wobble(FieldCoord cell);

  // A drop, or its picture, that goes to and fro.
  struct Stirring {
    std::weak_ptr<Node> node;
    std::shared_ptr<Tween> tween;
    double x, y;  // where it belongs
  };

  FieldView& _field;
  const FieldModel& _model;
  Container& _frameLayer;
  std::weak_ptr<Node> _mark, _picked;  // on the chosen drop, and its picture
  std::shared_ptr<Tween> _growth;      // of that picture
  std::vector<FieldCoord> _highlighted;
  std::vector<std::weak_ptr<Node>> _highlights;
  std::vector<std::weak_ptr<Node>> _pieces;  // of the hint
  std::vector<Stirring> _stirring;
};

}  // namespace ravelo
