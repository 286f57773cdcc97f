#pragma once

#include <array>
#include <span>
#include <vector>

#include "match3/catalogue/ItemColor.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

// The level's one source of colours for new drops. The first few colours of the order are in play; each
// comes as often as its weight says.
class WeightedColorGenerator {
 public:
  // Weights by colour id. One that is no number or negative counts as 0; all of them 0 count as 1.
  WeightedColorGenerator(int numberOfColors, const std::array<double, COLOR_ID_COUNT>& colorWeights,
                         SeededRand& random);

  ItemColor getRandomColor();  // one draw
  std::vector<ItemColor> getColors() const;
  int getNumberOfColors() const { return _numberOfColors; }
  ItemColor addOneColor();  // the next one joins; with all eight in play nothing changes

  // Doubles the weight of two colours, taken from the given ones while there are any, and names them.
  std::vector<ItemColor> setDominantColors(std::span<const ItemColor> spawnPointColors);

 private:
  void sumUp();

  std::array<double, COLOR_ID_COUNT> _weights;
  int _numberOfColors;
  double _totalWeights = 0;
  SeededRand& _random;
};

}  // namespace ravelo
