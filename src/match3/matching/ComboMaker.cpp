#include "match3/matching/ComboMaker.h"

#include "match3/board/FieldModel.h"

namespace ravelo {

const std::array<DropComboConfig, 8> COMBO_SHAPES{{
    {"combo_big_t", 40, 800, 300, ObjectType::PAINT},
    {"combo_five", 40, 700, 250, ObjectType::COLOR_BOMB},
    {"combo_t_or_l", 40, 600, 250, ObjectType::BOMB},
    {"combo_four_horizontal", 30, 500, 150, ObjectType::VERTICAL},
    {"combo_four_vertical", 30, 500, 150, ObjectType::HORIZONTAL},
    {"combo_quad5", 40, 300, 200, ObjectType::FLY},
    {"combo_quad4", 30, 200, 100, ObjectType::FLY},
    {"combo_three", 20, 100, 0, ObjectType::NONE},
}};

void ComboMaker::searchCombinations(FieldModel&, const TriggerDrops&, std::vector<DropsComboData>&) {}

bool ComboMaker::hasSimpleCombo(const FieldModel&) {
  return false;
}

std::vector<DropsBaseData> ComboMaker::getAllPossibleCombo(const FieldModel&) {
  return {};
}

bool ComboMaker::hasPossibleCombo(const FieldModel&) {
  return true;
}

}  // namespace ravelo
