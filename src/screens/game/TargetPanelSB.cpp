#include "screens/game/TargetPanelSB.h"

#include <algorithm>
#include <string>
#include <utility>

#include "board/view/Assets.h"
#include "engine/level/GameModelConfig.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/modes/BattleGameMode.h"
#include "match3/modes/CollectorGameMode.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr std::string_view SLOTS[] = {"target_1", "target_2", "target_3"};

std::vector<std::string_view> namesOf(const std::vector<ItemColor>& colors) {
  std::vector<std::string_view> names;
  for (const ItemColor color : colors)
    names.push_back(nameOf(color));
  return names;
}

}  // namespace

std::unique_ptr<TargetPanelSB> TargetPanelSB::create(const std::shared_ptr<Container>& screen) {
  const GameModeBase& mode = *GameModelConfig::gameMode();
  const auto* collector = dynamic_cast<const CollectorGameMode*>(&mode);
  const auto* battle = dynamic_cast<const BattleGameMode*>(&mode);
  const std::string_view chosen = collector ? "collect_targets" : battle ? "battle_targets" : "level_target";
  for (const std::string_view name : {"collect_targets", "battle_targets", "level_target"})
    if (const auto panel = elementOf(screen, name)) panel->setVisible(name == chosen);

  auto root = elementOf<Container>(screen, chosen);
  if (collector) return std::make_unique<TargetPanelCollectorSB>(std::move(root), *collector);
  if (battle) return std::make_unique<TargetPanelBattleSB>(std::move(root), *battle);
  return std::make_unique<TargetPanelSB>(std::move(root), mode);
}

TargetPanelSB::TargetPanelSB(std::shared_ptr<Container> root) : WrapperSB(std::move(root)) {
  GameModelConfig::events().addEventListener<&TargetPanelSB::onUpdateTargets>(Match3EventType::UPDATE_TARGETS,
                                                                              *this);
}

TargetPanelSB::TargetPanelSB(std::shared_ptr<Container> root, const GameModeBase& mode)
    : TargetPanelSB(std::move(root)) {
  const std::string type(nameOf(mode.type()));
  _target.emplace(mode.currentCount(), mode.targetCount(), this->root(), type);
  _target->setIcons({Assets::getLevelTargetIconName(type)});
}

void TargetPanelSB::dispose() {
  silence();
  WrapperSB::dispose();
}

std::shared_ptr<Node> TargetPanelSB::getTargetIcon(std::string_view) const {
  return _target ? _target->icon() : nullptr;
}

void TargetPanelSB::onUpdateTargets(const Match3Event& event) {
  if (GameModelConfig::isLoaded() && !GameModelConfig::logic()->endGame().isGameFinished()) update(event);
}

void TargetPanelSB::update(const Match3Event&) {
  _target->updateValue(GameModelConfig::gameMode()->currentCount());
}

TargetPanelCollectorSB::TargetPanelCollectorSB(std::shared_ptr<Container> root, const CollectorGameMode& mode)
    : TargetPanelSB(std::move(root)) {
  const auto& targets = mode.currentTargets();
  const auto first = part(SLOTS[0]), second = part(SLOTS[1]);
  const double rowHeight = first && second ? second->y() - first->y() : 0;
  const auto back = getDialogElement("back");
  for (std::size_t i = 0; i < std::size(SLOTS); ++i) {
    const auto slot = part(SLOTS[i]);
    if (i < targets.size()) {
      const std::string name(targets[i].name());
      _targets.emplace_back(0, targets[i].target, slot, name).setIcons({Assets::getItemIcon(name)});
      continue;
    }
    if (slot) slot->removeFromParent(true);
    if (back) back->setHeight(back->height() - rowHeight);
  }
}

std::shared_ptr<Node> TargetPanelCollectorSB::getTargetIcon(std::string_view name) const {
  for (const TargetIconSB& target : _targets)
    if (target.type() == name) return target.icon();
  return nullptr;
}

// The mode stops counting at its goal, the panel doesn't.
void TargetPanelCollectorSB::update(const Match3Event& event) {
  const CollectedObject* collected = event.get<CollectedObject>();
  const auto* mode = dynamic_cast<const CollectorGameMode*>(GameModelConfig::gameMode());
  if (!collected || !mode) return;
  for (std::size_t i = 0; i < _targets.size(); ++i) {
    TargetIconSB& target = _targets[i];
    const bool counts = target.type() == nameOf(collected->color) || target.type() == nameOf(collected->type);
    target.updateValue(std::max(mode->currentTargets()[i].current, target.value() + (counts ? 1 : 0)));
  }
}

TargetPanelBattleSB::TargetPanelBattleSB(std::shared_ptr<Container> root, const BattleGameMode& mode)
    : TargetPanelSB(std::move(root)),
      _left(makeSide("left", namesOf(mode.leftTargets()), mode.targetCount(), PROGRESS_SIZE)),
      _right(makeSide("right", namesOf(mode.rightTargets()), mode.targetCount(), -PROGRESS_SIZE)) {}

TargetPanelBattleSB::Side TargetPanelBattleSB::makeSide(std::string_view side,
                                                        const std::vector<std::string_view>& colors, int goal,
                                                        double way) const {
  const std::string name(side), target = "target_" + name;
  Side made{TargetIconSB(0, goal, part(target), target), colors,
            getDialogElement("progress_" + name + "|battle_line_" + name), 0, way};
  std::vector<std::string> icons;
  for (const std::string_view color : colors)
    icons.push_back(Assets::getItemIconByColor(color));
  made.counter.setIcons(icons);
  if (const auto bar = made.bar.lock()) made.startX = bar->x();
  return made;
}

void TargetPanelBattleSB::Side::update(int count) {
  counter.updateValue(count);
  if (const auto line = bar.lock()) line->setX(startX + way * counter.percent());
}

std::shared_ptr<Node> TargetPanelBattleSB::getTargetIcon(std::string_view name) const {
  for (const Side* side : {&_left, &_right})
    if (std::find(side->colors.begin(), side->colors.end(), name) != side->colors.end())
      return side->counter.icon();
  return nullptr;
}

std::vector<std::shared_ptr<Node>> TargetPanelBattleSB::getTargetForMask() const {
  return {getDialogElement("target_left"), getDialogElement("target_right")};
}

void TargetPanelBattleSB::update(const Match3Event&) {
  const auto* mode = dynamic_cast<const BattleGameMode*>(GameModelConfig::gameMode());
  if (!mode) return;
  _left.update(mode->leftCurrentCount());
  _right.update(mode->rightCurrentCount());
}

}  // namespace ravelo
