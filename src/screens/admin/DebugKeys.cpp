/*
 * Measures the frame rate and listens for the key chords that open the panels or call a stored
 * function. StatisticsPanel adds up frames and their seconds on each frame event and rewrites its
 * text when half a second is full. DebugKeys hears nothing until addSercertKeyEvent() attaches its
 * listener, and it keeps one function at a time, the last one given.
 */
#include "screens/admin/DebugKeys.h"

#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "platform/display/Container.h"
#include "platform/graphics/Renderer.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "platform/native/Memory.h"
#include "platform/text/TextField.h"
#include "screens/admin/CheatPanel.h"

namespace ravelo {

namespace {

constexpr double WIDTH = 150, LINE = 18, MARGIN = 6, REFRESH = 0.5;  // seconds
constexpr int LINES = 4, CHORD = 4;

// A megabyte here is 1 << 20 bytes: 1572864 bytes are 1.5.
std::string mebibytes(std::size_t bytes) {
  return Text::fixed(static_cast<double>(bytes) / (1 << 20), 1) + " MB";
}

}  // namespace

StatisticsPanel::StatisticsPanel() : AdminSprite(WIDTH, LINES * LINE) {
  addBackground();
  root().setTouchable(false);
  TextFormat format;
  format.size = 13;
  format.align = HorizontalAlign::LEFT;
  _figures = root().addChild(
      std::make_shared<TextField>(Framework::fonts(), WIDTH - 2 * MARGIN, LINES * LINE, "", format));
  _figures->setX(MARGIN);
  root().addEventListener(NodeEvent::ENTER_FRAME, listener(&StatisticsPanel::countFrame));
}

void StatisticsPanel::countFrame(const Event& event) {
  // Frames that arrive while the panel is hidden count too, so the first figure after showing it
  // averages over them.
  ++_frames;
  _seconds += event.data.toNumber();
  if (_seconds < REFRESH || !isShow()) return;
  const auto drawn = Run::device().renderer().statistics();
  // Reading the sums also sets them to zero for the next span: 30 frames in 0.5 seconds show 60.0.
  // The test above keeps the divisor from being zero.
  _figures->setText("FPS: " + Text::fixed(std::exchange(_frames, 0) / std::exchange(_seconds, 0), 1) +
                    "\nMEM: " + mebibytes(Memory::inUse()) + "\nGPU: " + mebibytes(drawn.textureBytes) +
                    "\nDRW: " + std::to_string(drawn.drawCalls));
}

void DebugKeys::addSercertKeyEvent(std::function<void()> secretKeyFunction) {
  auto& self = Run::get<DebugKeys>();
  self._secretKeyFunction = std::move(secretKeyFunction);
  self._secretKeys = 0;
  Run::device().keyboard().addEventListener(Keyboard::UP, self.listener(&DebugKeys::onSercertKeyPressed));
}

void DebugKeys::onSercertKeyPressed(const Event& event) {
  const auto& key = KeyEvent::of(event);
  const bool isBackquote = key.keyCode == Key::BACKQUOTE;
  if (key.ctrlKey && isBackquote && Framework::fStarling()) StatisticsPanel::getInstance().toggle();
  // Stricter than CheatPanel::offer(): a test build alone is not enough here.
  if (key.ctrlKey && key.keyCode == '1' && Framework::user().Admin() != 0) CheatPanel::getInstance().toggle();

  // Keys count when they are released. A release without Shift starts the chord over, while
  // another key released with Shift leaves the count as it is. The fourth backquote calls the
  // function and clears the count.
  if (!key.shiftKey) _secretKeys = 0;
  if (!key.shiftKey || !isBackquote || ++_secretKeys < CHORD) return;
  _secretKeys = 0;
  if (_secretKeyFunction) _secretKeyFunction();
}

}  // namespace ravelo
