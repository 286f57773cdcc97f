#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/controls/TextEditor.h"
#include "platform/display/Container.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"

namespace ravelo {

// A field to write in: one line, or an area with many. A press on it opens the device's keyboard, one beside
// it closes it, and Tab leads to the next field. Its children are its picture; the text lies on top of them.
//
//   auto name = std::make_shared<TextInput>(fonts, TextInput::Kind::LINE, 440, 50);
//   name->setLimit(20);
//   name->addEventListener(TextInput::CHANGED, listener(&Menu::onNameChanged));
class TextInput : public Container, public TextReceiver {
 public:
  static constexpr std::string_view CHANGED = "changed";  // by whoever writes, not by setText
  static constexpr std::string_view ENTERED = "entered";  // Enter ended the line

  enum class Kind { LINE, AREA };

  TextInput(Fonts& fonts, Kind kind, double width, double height, const TextFormat& format = {});
  ~TextInput() override;

  const std::string& text() const { return _editor.text(); }
  void setText(std::string_view text);
  // In characters; 0: none.
  void setLimit(int characters);
  // What can't be changed can't be written in either.
  bool isEditable() const { return _isEditable; }
  void setEditable(bool editable);
  // Where the text stands, in the field's own space; all over it unless set.
  void setTextArea(const Rectangle& area);

  // Gives it the keyboard, as a press does. Only on the stage.
  void focus();
  void leave();
  bool isFocused() const { return _isFocused; }

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  void draw(Renderer& renderer, const DrawState& state) override;

  // From the keyboard.
  bool takesKey(const KeyEvent& key) override;
  void onText(std::string_view text) override;
  void onComposition(std::string_view text) override;
  void onFocusLost() override;

 private:
  void onTouch(const Event& event);
  void onStageTouch(const Event& event);
  void onWheel(const Event& event);
  void onFrame(const Event& event);
  void onCommand(int keyCode);
  void focusNext(bool backwards);
  std::size_t placeFor(const KeyEvent& key) const;  // where an arrow key leads to
  std::size_t placeUnder(Point own) const;
  void edit(const std::function<void()>& change);
  void update();  // after the text or the cursor has changed
  void scrollTo(Point position);
  Rectangle caret() const;

  const Kind _kind;
  const double _width, _height;
  Rectangle _area;
  TextEditor _editor;
  const std::shared_ptr<TextField> _page;  // what is seen: the text, and in it what is being composed
  std::string _composition;                // by an input method
  Point _scroll;
  bool _isEditable = true;
  bool _isFocused = false;
  double _rest = 0;                               // seconds since the cursor moved; it blinks
  std::size_t _pressedPlace = std::string::npos;  // last; none once something was written
};

}  // namespace ravelo
