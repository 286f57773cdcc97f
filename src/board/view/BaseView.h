#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "match3/objects/BaseModel.h"
#include "platform/clips/Clip.h"
#include "platform/display/Container.h"

namespace ravelo {

class GameViewConfig;
struct AnimationData;

// A drop or a blocker as the player sees it. It never looks at the rules' own object: the actions that play
// the level's records bring it up to date.
class BaseView : public Container {
 public:
  BaseView(GameViewConfig& views, const FieldObjectData& data);

  // What it shows.
  ObjectType type() const { return _data.type; }
  ItemColor color() const { return _data.color; }
  const FieldObjectData& data() const { return _data; }
  const ObjectTraits& traits() const { return ravelo::traits(_data.type); }
  bool isEqualWithData(const FieldObjectData& data) const { return _data == data; }

  // Its cell, or the top left one of several. The view itself stays where it is.
  int posX() const { return _data.x; }
  int posY() const { return _data.y; }
  void setCell(int x, int y);
  Point center() const;  // of all its cells, in board pixels

  // The picture, which actions move, shrink and tilt. Drawn anew, it is another one.
  virtual void redraw() = 0;
  const std::shared_ptr<Clip>& currentImage() const { return _image; }
  virtual std::string idleName() const = 0;                // of the picture at rest
  std::string flyImageName() const { return idleName(); }  // flies to the goal when it is collected

  // A hit, and the end: whoever hides it takes it off the board when the time is over. While it is busy with
  // something else it doesn't hide.
  virtual void takeDamage() = 0;
  void hide(double seconds);
  // What hits it is still on its way, so many seconds: it looks hit only then.
  void waitForHit(double seconds) { _secondsUntilHit = seconds; }
  void busyFor(double seconds);

 protected:
  virtual void hideAnimation(double seconds) = 0;
  void setPicture(const AnimationData& picture);
  // Plays once over the board, where it lies, turned by an angle. No name plays nothing.
  void burst(std::string_view clip, double rotation = 0) const;
  // Puts the part in place of "{0}".
  static std::string fillIn(std::string_view name, std::string_view part);

  GameViewConfig& _views;
  FieldObjectData _data;
  std::shared_ptr<Clip> _image;
  double _secondsUntilHit = 0;

 private:
  bool _isBusy = false;
};

}  // namespace ravelo
