#include "board/boosters/BoosterBase.h"

#include <algorithm>
#include <iterator>

#include "board/boosters/BoosterSwap.h"
#include "board/scene/BubbleMain.h"
#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

struct Blow {
  BoosterType type;
  std::string_view soundUse;
  void (*show)(BoardEffects& effects, FieldCoord cell);
};
constexpr Blow BLOWS[] = {
    {BoosterType::PICK, SoundNames::BOOSTER_WAND,
     [](BoardEffects& effects, FieldCoord cell) { effects.show(BoardEffect::BOOSTER_PICK_WAVE, cell); }},
    {BoosterType::BOMB, SoundNames::ACTIVATE_T_L_BOMB,
     [](BoardEffects& effects, FieldCoord cell) { effects.radiusBlowWave(cell, 3); }},
    {BoosterType::COLOR_BOMB, SoundNames::DESTROY_COLOR_BOMB,
     [](BoardEffects& effects, FieldCoord cell) {
       effects.show(BoardEffect::COLOR_BOMB_DESTROY, cell);
       effects.radiusBlowWave(cell, 5);
     }},
};

// The pick hits a cell, the bomb a square, the colour booster every drop of the colour that it is held over.
class BoosterBlow final : public BoosterBase {
 public:
  BoosterBlow(BubbleMain& scene, const Blow& blow) : BoosterBase(scene), _blow(blow) {}

  std::string_view name() const override { return nameOf(_blow.type); }
  std::string_view soundUse() const override { return _blow.soundUse; }
  std::vector<FieldCoord> select(FieldCoord cell) const override {
    const BaseModel* top = _scene.level().field().getOnTop(cell.x, cell.y);
    if (_blow.type == BoosterType::PICK && (!top || !top->traits().destructible)) return {};
    return _scene.level().damage().reachOf(_blow.type, cell);
  }
  void action(FieldCoord cell, const std::function<void()>& whenUsed) override {
    whenUsed();
    _blow.show(_scene.views().effects(), cell);
    _scene.level().useBooster(cell.x, cell.y, _blow.type);
  }

 private:
  const Blow& _blow;
};

}  // namespace

std::shared_ptr<BoosterBase> BoosterBase::create(BubbleMain& scene, std::string_view code) {
  const BoosterType type = boosterTypeByName(code);
  if (type == BoosterType::SWAP) return std::make_shared<BoosterSwap>(scene);
  const Blow* blow = std::ranges::find(BLOWS, type, &Blow::type);
  return blow == std::end(BLOWS) ? nullptr : std::make_shared<BoosterBlow>(scene, *blow);
}

}  // namespace ravelo
