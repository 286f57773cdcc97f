#include "match3/spawn/WeightedColorGenerator.h"

#include <algorithm>

namespace ravelo {

namespace {
constexpr std::size_t DOMINANT_COLOR_NUMBER = 2;
constexpr double DOMINANT_COLOR_MULTIPLIER = 2;
constexpr int MAX_DRAWS = 1000;  // with a single colour in play a second one never comes out
}  // namespace

WeightedColorGenerator::WeightedColorGenerator(int numberOfColors,
                                               const std::array<double, COLOR_ID_COUNT>& colorWeights,
                                               SeededRand& random)
    : _weights(colorWeights), _random(random) {
  for (int id = 1; id <= DROP_COLOR_COUNT; ++id)
    _colors[static_cast<std::size_t>(id - 1)] = colorFromId(id);
  setNumberOfColors(numberOfColors);
}

// Added in the order of the colours: another order could round differently.
void WeightedColorGenerator::setNumberOfColors(int number) {
  _numberOfColors = std::clamp(number, 1, DROP_COLOR_COUNT);
  _totalWeights = 0;
  for (const ItemColor color : getColors())
    _totalWeights += _weights[static_cast<std::size_t>(color)];
  if (_totalWeights > 0) return;
  _weights.fill(1);
  _totalWeights = _numberOfColors;
}

ItemColor WeightedColorGenerator::getRandomColor() {
  const double drawn = _random.nextFloat() * _totalWeights;
  double sum = 0;
  auto color = _colors.begin();
  for (const auto last = color + _numberOfColors - 1; color != last; ++color) {
    sum += _weights[static_cast<std::size_t>(*color)];
    if (drawn <= sum) break;
  }
  return *color;
}

std::vector<ItemColor> WeightedColorGenerator::getColors() const {
  return {_colors.begin(), _colors.begin() + _numberOfColors};
}

ItemColor WeightedColorGenerator::addOneColor() {
  setNumberOfColors(_numberOfColors + 1);
  return _colors[static_cast<std::size_t>(_numberOfColors - 1)];
}

ItemColor WeightedColorGenerator::removeOneColor() {
  setNumberOfColors(_numberOfColors - 1);
  return _colors[static_cast<std::size_t>(_numberOfColors)];
}

// It changes places with the one that would join or leave.
void WeightedColorGenerator::addColor(ItemColor color) {
  const auto next = _colors.begin() + _numberOfColors, found = std::find(next, _colors.end(), color);
  if (found == _colors.end()) return;
  std::iter_swap(found, next);
  addOneColor();
}

void WeightedColorGenerator::removeColor(ItemColor color) {
  const auto end = _colors.begin() + _numberOfColors, found = std::find(_colors.begin(), end, color);
  if (found == end) return;
  std::iter_swap(found, end - 1);
  removeOneColor();
}

std::vector<ItemColor> WeightedColorGenerator::setDominantColors(
    std::span<const ItemColor> spawnPointColors) {
  std::vector<ItemColor> preferred(spawnPointColors.begin(), spawnPointColors.end()), chosen;
  const auto choose = [&](ItemColor color) {
    if (std::find(chosen.begin(), chosen.end(), color) != chosen.end()) return;
    _weights[static_cast<std::size_t>(color)] *= DOMINANT_COLOR_MULTIPLIER;
    setNumberOfColors(_numberOfColors);
    chosen.push_back(color);
  };
  for (int draw = 0; draw < MAX_DRAWS && chosen.size() < DOMINANT_COLOR_NUMBER; ++draw) {
    const auto popped = VectorUtils::randomPop(preferred, _random);
    choose(popped ? *popped : getRandomColor());
  }
  for (const ItemColor color : getColors())
    if (chosen.size() < DOMINANT_COLOR_NUMBER) choose(color);
  return chosen;
}

}  // namespace ravelo
