#pragma once

#include <array>
#include <optional>
#include <vector>

#include "match3/matching/DropsComboData.h"

namespace ravelo {

class FieldModel;

// The shapes, the highest priority first: that is the order in which they are searched.
enum class ComboShape : std::uint8_t {
  BIG_T,
  LINE5,
  LINE_CROSS,
  LINE4_HORIZONTAL,
  LINE4_VERTICAL,
  QUAD5,
  QUAD4,
  LINE3
};
extern const std::array<DropComboConfig, 8> COMBO_SHAPES;

// Finds matches in the active window, those that stand and those that one swap would make.
//
// Each shape has templates, small grids of cells. A template is looked for at all places at once: the
// window's mask of a colour, shifted by each of the template's cells and and-ed, leaves a bit wherever it
// fits. Results come by shape, then template, then place; that order decides what becomes of a board.
namespace ComboMaker {
// Every match that stands, smaller ones inside bigger ones too. The swapped drops are given only in the first
// step after a swap: one of them becomes the special where it can.
void searchCombinations(FieldModel& field, const TriggerDrops& triggers, std::vector<DropsComboData>& found);
// Whether any match stands at all: every shape holds a line of three or a square.
bool hasSimpleCombo(const FieldModel& field);

// The same swap may come several times, once for each shape and template that it completes.
std::vector<DropsBaseData> getAllPossibleCombo(const FieldModel& field);
bool hasPossibleCombo(const FieldModel& field);
}  // namespace ComboMaker

}  // namespace ravelo
