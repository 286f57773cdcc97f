#include "match3/catalogue/Scores.h"
#include "match3/damage/DamageMap.h"

namespace ravelo {

int ScoreCalculator::activate(const std::vector<BaseModel*>& targets) {
  int sum = 0;
  for (const BaseModel* target : targets)
    if (target->lives <= 1) sum += target->traits().score;
  return sum * Scores::MULTIPLIER_ACTIVE;
}

int ScoreCalculator::doubleDamage(const std::vector<BaseModel*>& targets) {
  int sum = 0;
  for (const BaseModel* target : targets)
    if (target->lives <= 1 || target->traits().destroyFromDoubleDamage) sum += target->traits().score;
  return sum * Scores::MULTIPLIER_ACTIVE;
}

}  // namespace ravelo
