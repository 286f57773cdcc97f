#pragma once
#include <functional>
#include <memory>
#include <string>

#include "match3/objects/BaseModel.h"
#include "platform/clips/Clip.h"
#include "platform/display/Container.h"

namespace ravelo {

class GameViewConfig;
class FieldView;

class BaseView : public Container {
 public:
  BaseView(GameViewConfig& views, const FieldObjectData& data);
  virtual void redraw() = 0;
  ObjectType type() const { return _data.type; }
  ItemColor color() const { return _data.color; }
  int posX() const { return _data.x; }
  int posY() const { return _data.y; }
  void setCell(int x, int y) { _data.x = std::int16_t(x), _data.y = std::int16_t(y); }
  const ObjectTraits& traits() const { return ravelo::traits(_data.type); }
  const std::shared_ptr<Clip>& currentImage() const { return _image; }
  bool isEqualWithData(const FieldObjectData& data) const { return _data == data; }
  void hide(double seconds);
  virtual std::string flyImageName() const { return {}; }
  virtual void takeDamage() {}
  void busyFor(double seconds);
  Point center() const { return {posX() * 64. + traits().width * 32., posY() * 64. + traits().height * 32.}; }

 protected:
  virtual void hideAnimation(double seconds) = 0;
  void setPicture(const std::string& prefix);
  void burst(const std::string& prefix, double fps = 30);
  GameViewConfig& _views;
  FieldObjectData _data;
  std::shared_ptr<Clip> _image;
  bool _isHide = false;
};

class ItemView : public BaseView {
 public:
  using BaseView::BaseView;
  void redraw() override;
  void setColor(ItemColor color);
  void combine(double seconds, int toX, int toY);
  void charge();
  std::shared_ptr<Node> makeIdlePicture() const;
  std::string flyImageName() const override { return idleName(); }
  void takeDamage() override;

 private:
  std::string idleName() const;
  void hideAnimation(double seconds) override;
  bool _charged = false;
};

class BlockerView : public BaseView {
 public:
  using BaseView::BaseView;
  void redraw() override;
  void spawn();
  void grow(ObjectType type);
  void transform(ObjectType type, double seconds);
  void takeDamage() override;
  std::string flyImageName() const override { return "hidden_target_2x1_idle"; }
  void dispose() override;

 private:
  std::string idleName() const;
  void hideAnimation(double seconds) override;
  std::shared_ptr<Image> _bottom;
};

}  // namespace ravelo
