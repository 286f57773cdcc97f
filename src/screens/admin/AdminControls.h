#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"
#include "engine/core/Run.h"
#include "platform/controls/CheckBox.h"
#include "platform/controls/TextInput.h"
#include "platform/geometry/Point.h"

namespace ravelo {

// What the administrators' panels are made of. They stand on the native stage, which needs no asset pack, and
// count as if it were 960 units wide.

// A small key that says what it does.
class CheatActionButton : public Button {
 public:
  static constexpr double WIDTH = 60, HEIGHT = 25;

  CheatActionButton(std::string_view label, std::function<void()> action);

 private:
  void onTouch(const Event& event);
};

class CheatCheckBox : public CheckBox {
 public:
  explicit CheatCheckBox(std::string_view label, std::function<void(bool checked)> action = {});
};

// A panel, there for the whole run once it was asked for. It begins hidden, and keeps what was typed.
class AdminSprite : public Lifetime {
 public:
  void show();
  void hide();
  void toggle() { isShow() ? hide() : show(); }
  bool isShow() const;

 protected:
  AdminSprite(double width, double height);
  virtual ~AdminSprite();

  Container& root() const { return *_root; }
  double width() const { return _width; }
  double height() const { return _height; }
  // Where it stands on a stage 960 units wide and so many high.
  virtual Point placeOn(double stageHeight) const;
  void fit();

  void addBackground();
  std::shared_ptr<CheatActionButton> addButton(Point place, std::string_view label,
                                               std::function<void()> action);
  std::shared_ptr<TextField> addLabel(Point place, double labelWidth, std::string_view text);
  std::shared_ptr<TextInput> addInput(Point place, TextInput::Kind kind, double inputWidth,
                                      double inputHeight);

 private:
  const std::shared_ptr<Container> _root;
  const double _width, _height;
};

}  // namespace ravelo
