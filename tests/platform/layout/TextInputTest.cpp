/*
 * Types, presses keys and moves a mouse in a line and an area of text, and checks the text, the
 * focus and the keys that are left over for the game. Keys and written text reach the fields
 * through the keyboard given to the layer, the mouse through a router. Two counters record changes
 * of the line and key events that no field kept to itself. The layer shows each unit as two
 * pixels, so mouse points are twice the positions on the stage. A last test does the same for a
 * check box.
 */
#include <SDL.h>
#include <gmock/gmock.h>

#include "platform/controls/CheckBox.h"
#include "platform/controls/TextInput.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/text/Fonts.h"

namespace ravelo {
namespace {

using Kind = PointerInput::Kind;

// A line and an area below it, with a keyboard and a mouse.
class TextInputs : public testing::Test, public Lifetime {
 protected:
  TextInputs() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    SDL_InitSubSystem(SDL_INIT_VIDEO);  // the clipboard's
    // The line covers the pixels from 0 to 80 downwards, and the area, placed at 100 and 80 high,
    // those from 200 to 360.
    layer.fit({0, 0, 800, 800}, 400, 400);
    layer.setKeyboard(keyboard);
    router.setLayers({&layer});
    area->setPosition(0, 100);
    line->addEventListener(TextInput::CHANGED, listener([this](const Event&) { ++changes; }));
    // As the popup on top would take it.
    for (const auto type : {Keyboard::DOWN, Keyboard::UP})
      keyboard.addEventListener(type, listener([this](const Event&) { ++keysOfTheGame; }));
  }
  // A press that the fields let through counts twice in keysOfTheGame, once going down and once
  // coming up.
  void press(int keyCode, bool ctrl = false, bool shift = false) {
    keyboard.press({.keyCode = keyCode, .ctrlKey = ctrl, .shiftKey = shift});
    keyboard.release({.keyCode = keyCode});
  }
  void mouse(std::initializer_list<PointerInput> inputs) {
    for (const PointerInput& input : inputs) {
      router.push(input);
      router.deliver();
    }
  }
  std::shared_ptr<TextInput> make(TextInput::Kind kind, double height) {
    TextFormat format;
    format.align = HorizontalAlign::LEFT;
    return layer.stage().addChild(std::make_shared<TextInput>(fonts, kind, 300, height, format));
  }

  CountingRenderer renderer;
  Fonts fonts{renderer, FONT_DIR};
  Keyboard keyboard;
  Layer layer;
  TouchRouter router;
  // The line is made first and so comes first on the stage. Both need the layer and fonts above
  // them.
  std::shared_ptr<TextInput> line = make(TextInput::Kind::LINE, 40), area = make(TextInput::Kind::AREA, 80);
  int changes = 0, keysOfTheGame = 0;
};

TEST_F(TextInputs, AreWrittenInWhereTheMouseHasPressed) {
  // No field has the focus yet, so this text must go nowhere.
  keyboard.enterText("lost");
  mouse({{Kind::DOWN, {20, 20}}, {Kind::UP, {20, 20}}});
  keyboard.enterText("Zoë\nis 5");
  // The key alone writes nothing: characters come from enterText, and a second 5 here would mean
  // that they were taken twice. The line break entered before has become a space, as a line holds
  // just one row.
  press('5');
  EXPECT_EQ(line->text(), "Zoë is 5");
  mouse({{Kind::DOWN, {1, 20}}, {Kind::UP, {1, 20}}});  // before the first letter
  keyboard.enterText("¡");
  EXPECT_EQ(line->text(), "¡Zoë is 5");
  EXPECT_EQ(changes, 2);

  mouse({{Kind::DOWN, {20, 250}}, {Kind::UP, {20, 250}}});
  EXPECT_FALSE(line->isFocused());
  keyboard.enterText("a");
  press(Key::ENTER);
  keyboard.enterText("b");
  EXPECT_EQ(area->text(), "a\nb");
  EXPECT_EQ(keysOfTheGame, 0);

  mouse({{Kind::DOWN, {20, 700}}, {Kind::UP, {20, 700}}});  // beside both
  keyboard.enterText("lost");
  press(Key::ENTER);
  EXPECT_EQ(area->text(), "a\nb");
  EXPECT_EQ(keysOfTheGame, 2);
}

TEST_F(TextInputs, FollowTheKeysOfADesktop) {
  struct Case {
    // Where the "x" lands shows the cursor, and what it replaces shows the selection, neither of
    // which the text alone would tell.
    const char* name;
    std::function<void()> keys;
    std::string text, thenX;  // "x" is written afterwards
  };
  const std::string start = "one two\nthree";
  const Case cases[] = {
      {"at its end", [] {}, start, "one two\nthreex"},
      {"up",
       [&] {
         press(Key::HOME);
         press(Key::UP);
       },
       start, "xone two\nthree"},
      {"begin of a line", [&] { press(Key::HOME); }, start, "one two\nxthree"},
      {"begin of all", [&] { press(Key::HOME, true); }, start, "xone two\nthree"},
      {"back over a word",
       [&] {
         // From the end, the first jump stops before "three" and the second, across the line
         // break, before "two".
         press(Key::LEFT, true);
         press(Key::LEFT, true);
       },
       start, "one xtwo\nthree"},
      {"erase", [&] { press(Key::BACKSPACE); }, "one two\nthre", "one two\nthrex"},
      {"erase a word", [&] { press(Key::BACKSPACE, true); }, "one two\n", "one two\nx"},
      {"join lines",
       [&] {
         press(Key::HOME);
         press(Key::BACKSPACE);
       },
       "one twothree", "one twoxthree"},
      {"replace",
       [&] {
         press(Key::LEFT, false, true);
         press(Key::LEFT, false, true);
       },
       start, "one two\nthrx"},
      {"leave a selection",
       [&] {
         // Leaving a selection to the left puts the cursor at its start, not one character before
         // its end.
         press('A', true);
         press(Key::LEFT);
       },
       start, "xone two\nthree"},
      {"cut and paste",
       [&] {
         // Selects back to the start of the row, so "three" is cut. Both pastes put it in at the
         // cursor, which moves on behind it each time.
         press(Key::HOME, false, true);
         press('X', true);
         press('V', true);
         press('V', true);
       },
       "one two\nthreethree", "one two\nthreethreex"},
  };
  area->focus();
  for (const Case& expected : cases) {
    // Setting the text also puts the cursor at the end and drops the selection, so no case depends
    // on the one before it.
    area->setText(start);
    expected.keys();
    EXPECT_EQ(area->text(), expected.text) << expected.name;
    keyboard.enterText("x");
    EXPECT_EQ(area->text(), expected.thenX) << expected.name;
  }
}

TEST_F(TextInputs, SelectWhatTheMousePassesAndWordsThatItPressesTwice) {
  line->setText("one two three");
  // Pixel 590 is still inside the line but beyond its last letter, so the drag selects the whole
  // text and the next words replace it.
  mouse({{Kind::DOWN, {1, 20}}, {Kind::MOVE, {590, 20}}, {Kind::UP, {590, 20}}});
  keyboard.enterText("four five");
  EXPECT_EQ(line->text(), "four five");
  // The second press selects the word under the mouse together with the space after it: of "four
  // five", "five" is left.
  mouse({{Kind::DOWN, {20, 20}}, {Kind::UP, {20, 20}}, {Kind::DOWN, {20, 20}}, {Kind::UP, {20, 20}}});
  keyboard.enterText("");
  EXPECT_EQ(line->text(), "five");
}

TEST_F(TextInputs, CountAndEraseCharactersAsOneSeesThem) {
  line->focus();
  // Four code points but two visible characters: a letter with its accent and a thumb with its
  // skin colour. Backspace has to take each pair as one.
  line->setText("e\u0301👍🏽");
  press(Key::BACKSPACE);
  EXPECT_EQ(line->text(), "e\u0301");
  press(Key::BACKSPACE);
  EXPECT_EQ(line->text(), "");
  // The limit counts characters, not bytes: the four letters kept here are eight bytes in UTF-8.
  line->setLimit(4);
  keyboard.enterText("Привет");
  EXPECT_EQ(line->text(), "Прив");
  press('A', true);
  // The stray byte is not valid UTF-8 and turns into the replacement character, while the sign
  // after it is kept. With the old text selected, the limit leaves room for both.
  keyboard.enterText("\xff!");
  EXPECT_EQ(line->text(), "\uFFFD!");
}

TEST_F(TextInputs, ShowWhatAnInputMethodPutsTogether) {
  line->focus();
  // Letters being composed are not part of text() until enterText delivers the final ones, so no
  // trace of "ni" may remain.
  keyboard.composeText("ni");
  press(Key::BACKSPACE);  // the input method's own
  EXPECT_EQ(line->text(), "");
  keyboard.composeText("");
  keyboard.enterText("你");
  EXPECT_EQ(line->text(), "你");
}

TEST_F(TextInputs, GiveTheKeyboardBack) {
  const std::function<void()> ways[] = {[&] { press(Key::ENTER); }, [&] { line->setEditable(false); },
                                        [&] { line->removeFromParent(); }};
  for (const auto& way : ways) {
    // The second way leaves the line locked, and a locked line could not take the focus for the
    // third.
    line->setEditable(true);
    line->focus();
    EXPECT_TRUE(keyboard.isWriting());
    way();
    EXPECT_FALSE(keyboard.isWriting());
    EXPECT_FALSE(line->isFocused());
  }
  EXPECT_EQ(keysOfTheGame, 0);  // not even the release of Enter
  // The last way took the line off the stage. It now comes after the area, so the second Tab has
  // to go on from the area to the line.
  layer.stage().addChild(line);
  line->focus();
  press(Key::TAB);
  EXPECT_TRUE(area->isFocused());
  press(Key::TAB);
  EXPECT_TRUE(line->isFocused());
  area->focus();
  press(Key::BACK);  // closes the dialog around it
  // Down and up of Back alone: the two presses of Tab stayed with the fields.
  EXPECT_EQ(keysOfTheGame, 2);
}

TEST_F(TextInputs, ALongTextKeepsItsCursorInSight) {
  area->focus();
  std::string text;
  for (int i = 0; i < 50; ++i)
    text += "line\n";
  keyboard.enterText(text);
  // With 50 rows entered, the area must have scrolled to its end for this press to reach the last
  // row. Otherwise the "x" would land among the first rows.
  mouse({{Kind::DOWN, {10, 350}}, {Kind::UP, {10, 350}}});  // the last line that shows
  keyboard.enterText("x");
  EXPECT_EQ(area->text(), text + "x");
}

TEST_F(TextInputs, ACheckBoxShowsItsMark) {
  const auto box = layer.stage().addChild(std::make_shared<CheckBox>(fonts));
  box->addChild(std::make_shared<Quad>(50, 50));
  const auto mark = box->addChild(std::make_shared<Quad>(20, 20));
  // The box finds its mark by this name. It is given after the child was added and before the
  // state is set, which is when the mark is first needed.
  mark->name = "mark";
  box->setPosition(300, 300);
  box->setChecked(false);
  for (const bool isOn : {true, false}) {
    // Pixel 620 is unit 310, inside the box that begins at 300. Each tap turns the state round,
    // and the mark has to follow.
    mouse({{Kind::DOWN, {620, 620}}, {Kind::UP, {620, 620}}});
    EXPECT_EQ(box->isChecked(), isOn);
    EXPECT_EQ(mark->isVisible(), isOn);
  }
}

}  // namespace
}  // namespace ravelo
