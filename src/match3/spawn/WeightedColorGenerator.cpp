#include "match3/spawn/WeightedColorGenerator.h"

#include <algorithm>
#include <cmath>

namespace ravelo {

namespace {
constexpr std::size_t DOMINANT_COLOR_NUMBER = 2;
constexpr double DOMINANT_COLOR_MULTIPLIER = 2;
constexpr int MAX_DRAWS = 1000;  // with a single colour in play a second one never comes out
}  // namespace

WeightedColorGenerator::WeightedColorGenerator(int numberOfColors,
                                               const std::array<double, COLOR_ID_COUNT>& colorWeights,
                                               SeededRand& random)
    : _weights(colorWeights),
      _numberOfColors(std::clamp(numberOfColors, 1, DROP_COLOR_COUNT)),
      _random(random) {
  for (double& weight : _weights)
    if (!std::isfinite(weight) || weight < 0) weight = 0;
  sumUp();
  if (_totalWeights > 0) return;
  _weights.fill(1);
  sumUp();
}

// Added in the order of the colours: another order could round differently.
void WeightedColorGenerator::sumUp() {
  _totalWeights = 0;
  for (int id = 1; id <= _numberOfColors; ++id)
    _totalWeights += _weights[static_cast<std::size_t>(id)];
}

ItemColor WeightedColorGenerator::getRandomColor() {
  const double drawn = _random.nextFloat() * _totalWeights;
  double sum = 0;
  for (int id = 1; id < _numberOfColors; ++id) {
    sum += _weights[static_cast<std::size_t>(id)];
    if (drawn <= sum) return colorFromId(id);
  }
  return colorFromId(_numberOfColors);
}

std::vector<ItemColor> WeightedColorGenerator::getColors() const {
  std::vector<ItemColor> colors;
  for (int id = 1; id <= _numberOfColors; ++id)
    colors.push_back(colorFromId(id));
  return colors;
}

ItemColor WeightedColorGenerator::addOneColor() {
  _numberOfColors = std::min(_numberOfColors + 1, DROP_COLOR_COUNT);
  sumUp();
  return colorFromId(_numberOfColors);
}

std::vector<ItemColor> WeightedColorGenerator::setDominantColors(
    std::span<const ItemColor> spawnPointColors) {
  std::vector<ItemColor> preferred(spawnPointColors.begin(), spawnPointColors.end()), chosen;
  const auto choose = [&](ItemColor color) {
    if (std::find(chosen.begin(), chosen.end(), color) != chosen.end()) return;
    _weights[static_cast<std::size_t>(color)] *= DOMINANT_COLOR_MULTIPLIER;
    sumUp();
    chosen.push_back(color);
  };
  for (int draw = 0; draw < MAX_DRAWS && chosen.size() < DOMINANT_COLOR_NUMBER; ++draw) {
    const auto popped = VectorUtils::randomPop(preferred, _random);
    choose(popped ? *popped : getRandomColor());
  }
  for (int id = 1; id <= _numberOfColors && chosen.size() < DOMINANT_COLOR_NUMBER; ++id)
    choose(colorFromId(id));
  return chosen;
}

}  // namespace ravelo
