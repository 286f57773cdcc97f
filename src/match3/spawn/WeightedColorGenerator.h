#pragma once

#include <array>
#include <span>
#include <vector>

#include "match3/catalogue/ItemColor.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

// The level's one source of colours for new drops. The first few of its colours are in play, never none; each
// comes as often as its weight says.
class WeightedColorGenerator {
 public:
  // Weights by colour id; where all in play are 0, every colour weighs the same.
  WeightedColorGenerator(int numberOfColors, const std::array<double, COLOR_ID_COUNT>& colorWeights,
                         SeededRand& random);

  ItemColor getRandomColor();  // one draw
  std::vector<ItemColor> getColors() const;

  // Which colours are in play. Those that join or leave are named.
  int getNumberOfColors() const { return _numberOfColors; }
  void setNumberOfColors(int number);
  ItemColor addOneColor();     // the next one; with all eight in play nothing changes
  ItemColor removeOneColor();  // the last one
  void addColor(ItemColor color);
  void removeColor(ItemColor color);

  // Doubles the weight of two colours, taken from the given ones while there are any, and names them.
  std::vector<ItemColor> setDominantColors(std::span<const ItemColor> spawnPointColors);

 private:
  std::array<double, COLOR_ID_COUNT> _weights;  // by colour id
  std::array<ItemColor, DROP_COLOR_COUNT> _colors;
  int _numberOfColors = 0;
  double _totalWeights = 0;
  SeededRand& _random;
};

}  // namespace ravelo
