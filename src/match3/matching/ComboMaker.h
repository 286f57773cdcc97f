#pragma once

#include <vector>

#include "match3/board/WindowMask.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {

class FieldModel;

// Finds matches in the active window, those that stand and those that one swap would make.
//
// Each shape has templates, small grids of cells. A template is looked for at all places at once: the
// window's mask of a colour, shifted by each of the template's cells and and-ed, leaves a bit wherever it
// fits. Results come by shape, then template, then place; that order decides what becomes of a board.
namespace ComboMaker {
// Every match that stands, smaller ones inside bigger ones too, the best first. The swapped drops are given
// only in the first step after a swap: one of them becomes the special where it can.
void searchCombinations(const FieldModel& field, const TriggerDrops& triggers,
                        std::vector<DropsComboData>& found);
// Whether any match stands at all: every shape holds a line of three or a square.
bool hasSimpleCombo(const FieldModel& field);

// The same swap may come several times, once for each shape and template that it completes.
std::vector<DropsBaseData> getAllPossibleCombo(const FieldModel& field);
bool hasPossibleCombo(const FieldModel& field);

// Neighbours in the window whose swap completes a line of three or a square, if the two may be swapped at
// all. Each pair is marked at its left or upper cell.
struct SwapMasks {
  WindowMask right = 0, down = 0;
};
SwapMasks findSwaps(const FieldModel& field);
}  // namespace ComboMaker

}  // namespace ravelo
