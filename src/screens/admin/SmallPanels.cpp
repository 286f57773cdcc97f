/*
 * Builds the small tool panels: typed values for cheats, score and seed, and keys for speed and
 * pause. RowsPanel lays out rows whose key hands the field's text to a function, and OpenLevel and
 * RandomSeedPanel just fill such rows. PlayerPanel changes the speed factor held by ActionBase and
 * the device's running state, so its effect reaches beyond the panel.
 */
#include "screens/admin/SmallPanels.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "account/facade/RodarAdadodUvidere.h"
#include "base/Text.h"
#include "board/actions/ActionBase.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "match3/events/Match3EventDispatcher.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr double ROW = 31, MARGIN = 6, LABEL = 60, FIELD = 110;
constexpr double ROWS_WIDTH = 2 * MARGIN + LABEL + FIELD + 6 + CheatActionButton::WIDTH;
constexpr double STEP = CheatActionButton::WIDTH + 5;
constexpr double SLOWEST = 0.125, FASTEST = 4;

// Text without a leading number sends nothing, rather than a number nobody typed.
void cheat(std::string_view key, const std::string& text) {
  if (!std::isnan(Text::leadingNumber(text)))
    RodarAdadodUvidere::instance().useCheat(key, Text::leadingInt(text));
}

}  // namespace

// Three rows make 3 * 31 + 6 = 99. The number has to match the calls of addRow(), or the
// background does not fit.
RowsPanel::RowsPanel(int rows) : AdminSprite(ROWS_WIDTH, rows * ROW + MARGIN) {
  addBackground();
}

std::shared_ptr<TextInput> RowsPanel::addRow(std::string_view label,
                                             std::function<void(const std::string&)> set) {
  // Counts the row while placing it: the rows lie at 6, 37 and 68.
  const double y = MARGIN + ROW * _rows++;
  addLabel({MARGIN, y}, LABEL, label);
  auto field = addInput({MARGIN + LABEL, y}, TextInput::Kind::LINE, FIELD, CheatActionButton::HEIGHT);
  // The key refers to the field without owning it, which relies on both living in the same panel.
  addButton({MARGIN + LABEL + FIELD + 6, y}, "Set",
            [&field = *field, set = std::move(set)] { set(field.text()); });
  return field;
}

OpenLevel::OpenLevel() : RowsPanel(3) {
  addRow("Level", [](const std::string& text) { cheat("level", text); });
  addRow("Money", [](const std::string& text) { cheat("money", text); });
  addRow("Score", [](const std::string& text) {
    // Points need a loaded level to go to; without one the key does nothing.
    if (GameModelConfig::isLoaded())
      GameModelConfig::events().dispatchEventWith(Match3EventType::ADD_SCORE, int{Text::leadingInt(text)});
  });
}

RandomSeedPanel::RandomSeedPanel() : RowsPanel(1) {
  // The field gets the present seed once, when the panel is built, and does not follow later
  // changes from elsewhere.
  addRow("Seed", [](const std::string& text) {
    GameModelConfig::strongRandomSeed() = Text::wrapToUint(Text::leadingNumber(text));
  })->setText(std::to_string(GameModelConfig::strongRandomSeed()));
}

PlayerPanel::PlayerPanel() : AdminSprite(5 * STEP, CheatActionButton::HEIGHT) {
  addButton({0, 0}, "-", [this] { changeSpeed(0.5); });
  _speed = addLabel({STEP, 0}, CheatActionButton::WIDTH, "");
  addButton({2 * STEP, 0}, "+", [this] { changeSpeed(2); });
  addButton({3 * STEP, 0}, "Pause", [] {
    Device& device = Run::device();
    // The state is read from the device at each press, so the key stays right when something else
    // has paused the game.
    device.setGameLayerRunning(!device.isGameLayerRunning());
  });
  addButton({4 * STEP, 0}, "X", [this] { hide(); });
  showSpeed();
}

Point PlayerPanel::placeOn(double stageHeight) const {
  return {(960 - width()) / 2, stageHeight - height() - 10};
}

void PlayerPanel::changeSpeed(double factor) {
  double& speed = ActionBase::speedFactor();
  // Steps of two between 1/8 and 4: from 1 it takes three presses to the slowest and two to the
  // fastest, and further ones change nothing. Halves and doubles are exact, so the way back ends
  // at 1 again.
  speed = std::clamp(speed * factor, SLOWEST, FASTEST);
  showSpeed();
}

void PlayerPanel::showSpeed() {
  _speed->setText("x" + Text::fromNumber(ActionBase::speedFactor()));
}

}  // namespace ravelo
