#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/geometry/Rectangle.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

class RenderTexture;

// Darkness over the screen, with holes where the player should look. The holes stay over what they frame,
// also when the window changes its shape.
//
// Popups lie above it: there is always a way to answer them.
class TutorialMask : public SceneElementStarling {
 public:
  TutorialMask();

  // Appears after a wait. Until it is there it keeps all touches to itself.
  void show(double wait);
  // Fades and is gone; touches go through it at once.
  void leave();

  // A hole over a part of a node, in the node's own space.
  void cuteRect(const std::shared_ptr<Node>& target, const Rectangle& part);
  // One over a whole node, larger than it by the scale; and a round one.
  void cuteRectByTarget(const std::shared_ptr<Node>& target, double scale = 1);
  void cuteCircleByTarget(const std::shared_ptr<Node>& target, double scale = 1);

  std::vector<Rectangle> holes() const;  // as they lie now
  // Lies on the mask. It is placed anew whenever a hole or the window has changed.
  void attach(const std::shared_ptr<Node>& node, std::function<Point()> place);

  // Called when it begins to fade.
  std::function<void()> onLeave;
  // Called once, by a touch anywhere, by Enter, Space and the back key. Without it, touches inside the
  // rectangles reach what lies below, and all others are lost.
  std::function<void()> onTap;
  void goOn();

  Node* hitTest(Point point) override;

 private:
  struct Hole {
    std::weak_ptr<Node> target;
    Rectangle part;  // none for a round one
    double scale = 1;
    Rectangle place = {};  // on the mask, as it was drawn
  };

  struct Attached {
    std::shared_ptr<Node> node;
    std::function<Point()> place;
  };

  Rectangle placeOf(const Hole& hole) const;
  void follow();
  void makeSheet();
  void redraw();
  void onTouch(const Event& event);
  void onKey(const Event& event);

  std::vector<Hole> _holes;
  std::vector<Attached> _attached;
  std::shared_ptr<RenderTexture> _sheet;
  bool _isComing = false;
};

}  // namespace ravelo
