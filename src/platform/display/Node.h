#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "platform/geometry/Align.h"
#include "platform/geometry/Color.h"
#include "platform/geometry/Matrix.h"
#include "platform/geometry/Rectangle.h"

namespace ravelo {

class Container;
class Renderer;
class Stage;
struct DrawState;

// What nodes tell about themselves. Every event reaches its listeners inside the call that causes it, while
// the node's fields are still valid.
namespace NodeEvent {
constexpr std::string_view ADDED_TO_STAGE = "addedToStage";  // the node or an ancestor came onto the stage
constexpr std::string_view REMOVED_FROM_STAGE = "removedFromStage";  // also when it only moves elsewhere
constexpr std::string_view REMOVED = "removed";                      // left its parent, on stage or off
constexpr std::string_view ENTER_FRAME = "enterFrame";  // once a frame while on stage; data: seconds passed
constexpr std::string_view TOUCH = "touch";             // see TouchEvent
constexpr std::string_view MOUSE_WHEEL = "mouseWheel";  // data: notches, up is positive
}  // namespace NodeEvent

// Something on the screen: it has a place, a size and a look, and stands in a tree.
//
// Make nodes with std::make_shared. A node belongs to its parent, or to whoever took it off; others hold it
// weakly. What is taken off the stage stays in memory until the turn ends, so a node may remove or dispose
// itself in any of its own callbacks.
class Node : public EventDispatcher, public Lifetime, public std::enable_shared_from_this<Node> {
 public:
  Node();
  virtual ~Node();

  std::string name;

  // Where it is, in its parent's space. Its pivot, a point of its own space, lies on (x, y).
  double x() const { return _x; }
  double y() const { return _y; }
  virtual void setX(double x);
  virtual void setY(double y);
  void setPosition(double x, double y);
  double scaleX() const { return _scaleX; }  // negative mirrors
  double scaleY() const { return _scaleY; }
  virtual void setScaleX(double scale);
  virtual void setScaleY(double scale);
  double scale() const { return _scaleX; }
  void setScale(double scale);
  double rotation() const { return _rotation; }  // radians, clockwise, always from -pi to pi
  void setRotation(double radians);
  double pivotX() const { return _pivotX; }
  double pivotY() const { return _pivotY; }
  void setPivot(double x, double y);
  void alignPivot(HorizontalAlign horizontal = HorizontalAlign::CENTER,
                  VerticalAlign vertical = VerticalAlign::CENTER);

  // How large it is in its parent's space. Setting a size sets the scale; a node without any extent keeps its
  // scale. Controls with a size of their own override all four.
  virtual double width() const;
  virtual double height() const;
  virtual void setWidth(double width);
  virtual void setHeight(double height);

  // How it looks. Everything here counts for the whole subtree.
  double alpha() const { return _alpha; }
  void setAlpha(double alpha);  // kept from 0 to 1
  bool isVisible() const { return _visible; }
  void setVisible(bool visible) { _visible = visible; }
  // Nothing shows outside the clip, and nothing can be touched there. An upright rectangle of its own space.
  const std::optional<Rectangle>& clip() const { return _clip; }
  void setClip(const std::optional<Rectangle>& clip) { _clip = clip; }

  // Filters are numbers that the renderer's one shader reads, never an extra pass.
  double saturation() const { return _filter.saturation; }  // -1: grey
  void setSaturation(double saturation);
  double brightness() const { return _filter.brightness; }  // -1 black .. 1 white
  void setBrightness(double brightness);
  // Dyes it with a grey: at strength 1 only light and dark remain of its own colours.
  void setDye(Color color, double strength);
  // Its silhouette in one colour behind it, moved by an offset. Blur softens the edge, and draws the node
  // sixteen times more; a NineSlice paints that once.
  void setShadow(double offsetX, double offsetY, Color color = 0x000000, double alpha = 0.5, double blur = 0);
  // A seam of light around it.
  void setGlow(Color color, double width, double alpha = 1);
  void clearFilter();
  bool hasFilter() const { return _filter.isSet; }

  // Touch. An untouchable node lets touches through, with its whole subtree.
  bool isTouchable() const { return _touchable; }
  virtual void setTouchable(bool touchable);
  bool hasHandCursor() const { return _handCursor; }
  void setHandCursor(bool hand) { _handCursor = hand; }
  // The topmost node under a point of this node's space, or null.
  virtual Node* hitTest(Point point);

  // Its place in the tree.
  Container* parent() const { return _parent; }
  Stage* stage() const { return _stage; }  // null while it is not on the screen
  // Hands the node over: keep the result to keep the node. Nothing happens without a parent.
  std::shared_ptr<Node> removeFromParent(bool dispose = false);
  // Takes the node out for good: it lets go of its children, listeners, callbacks and filter, never of
  // textures others use. May be called twice. An override ends with the base's dispose().
  virtual void dispose();
  bool isDisposed() const { return _disposed; }
  bool isInside(const Node& ancestor) const;  // a node is inside itself

  // Coordinates. Off the stage, the topmost ancestor stands in for it.
  const Matrix& matrix() const;  // from its own space to its parent's
  Matrix matrixToStage() const;
  Matrix matrixTo(const Node& other) const;
  Point toStage(Point own) const { return matrixToStage() * own; }
  Point fromStage(Point point) const { return matrixToStage().inverse() * point; }
  Rectangle boundsIn(const Node& other) const { return boundsUnder(matrixTo(other)); }
  Rectangle bounds() const { return boundsUnder(matrix()); }  // in its parent's space

  // For those who write new kinds of nodes.
  // What the node itself draws, in its own space, without children. Touches and sizes rest on it.
  virtual Rectangle ownBounds() const { return {}; }
  // The upright rectangle around it, seen through a matrix that leads out of its own space.
  virtual Rectangle boundsUnder(const Matrix& matrix) const;
  // Draws the node's content; the state is already its own: matrix, clip, opacity and filter.
  virtual void draw(Renderer&, const DrawState&) {}
  // Draws its silhouette with a soft edge, for shadows and glow: the state is ready for it. `parent` leads
  // from the space that `blur` is measured in.
  virtual void drawBlurred(Renderer& renderer, const DrawState& silhouette, const Matrix& parent, float blur,
                           float opacity);
  // Draws the node below a parent that is drawn with this state.
  void render(Renderer& renderer, const DrawState& parentState);

 protected:
  // Whether touches at this point of its own space can mean it or anything below it.
  bool lets(Point point) const;

 private:
  friend class Container;
  friend class Stage;

  enum class Presence : std::uint8_t { OFF_STAGE, ENTERING, ON_STAGE };  // as its listeners know it
  struct Shadow {
    float x = 0, y = 0, blur = 0, alpha = 0;
    Color color = 0x000000;
  };
  struct Filter {
    bool isSet = false;
    float saturation = 0;
    float brightness = 0;
    Color tint = WHITE;
    float dyeSaturation = 0;
    Shadow shadow;
  };

  void renderShadow(Renderer& renderer, DrawState state, const Matrix& parent);
  void updateFilter();
  Matrix matrixWith(double scaleX, double scaleY) const;
  virtual Container* asContainer() { return nullptr; }

  double _x = 0;
  double _y = 0;
  double _scaleX = 1;
  double _scaleY = 1;
  double _rotation = 0;
  double _pivotX = 0;
  double _pivotY = 0;
  mutable Matrix _matrix;
  Container* _parent = nullptr;
  Stage* _stage = nullptr;
  float _alpha = 1;
  bool _visible = true;
  bool _touchable = true;
  bool _handCursor = false;
  bool _disposed = false;
  bool _isLeaving = false;  // its parent; its listeners are hearing of it
  Presence _presence = Presence::OFF_STAGE;
  mutable bool _matrixIsOld = false;
  Filter _filter;
  std::optional<Rectangle> _clip;
};

}  // namespace ravelo
