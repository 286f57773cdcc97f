#include <algorithm>
#include <string>

#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/view/ColorsView.h"
#include "board/view/DropsCellSelector.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/turn/Match3Logic.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

std::string_view soundOfNew(ObjectType special) {
  switch (special) {
    case ObjectType::VERTICAL:
    case ObjectType::HORIZONTAL:
      return SoundNames::COLLECT_STRIPED;
    case ObjectType::BOMB:
      return SoundNames::COLLECT_TL_BOMB;
    case ObjectType::FLY:
      return SoundNames::COLLECT_FIREFLY;
    case ObjectType::COLOR_BOMB:
      return SoundNames::COLLECT_COLOR_BOMB;
    case ObjectType::PAINT:
      return SoundNames::COLLECT_PAINT;
    default:
      return {};
  }
}

// In the middle of the match, in the colour of its first drop.
void showScore(const ActionBase& action) {
  const auto cells = action.record.ptTargets();
  if (cells.empty()) return;
  int x = 0, y = 0;
  ItemColor color = ItemColor::NONE;
  for (const FieldCoord cell : cells) {
    x += cell.x;
    y += cell.y;
    const auto view = action.dropAt(cell);
    if (view && color == ItemColor::NONE) color = view->color();
  }
  const int count = static_cast<int>(cells.size());
  action.showScore(FieldCoord{x / count, y / count}, color);
}

void complete(ActionBase& action) {
  action.views().floatingWords().setCascade(action.record.cascade);
  action.level().events().dispatchEventWith(Match3EventType::ON_CASCADE_COMBO, &action.record);
}

void playMatchSound(const ActionBase& action) {
  constexpr int LAST_SOUND = 12;
  action.playSound(std::string(SoundNames::COLLECT_CRYSTAL) +
                   std::to_string(std::min<int>(action.record.cascade, LAST_SOUND)));
}

}  // namespace

// The drops themselves go with their own records.
void Actions::simpleCombination(ActionBase& action) {
  playMatchSound(action);
  action.after(action.duration(), [&action] { complete(action); });
  showScore(action);
}

void Actions::transformCombination(ActionBase& action) {
  const ActionData& record = action.record;
  const double seconds = action.duration();
  FieldView& field = action.field();
  playMatchSound(action);
  for (const FieldCoord cell : record.ptTargets())
    action.views().selector().transformBackLight(cell, seconds);
  for (const FieldObjectData& target : record.targets())
    if (const auto drop = std::dynamic_pointer_cast<ItemView>(field.getByData(target)))
      drop->combine(seconds, record.toX, record.toY);
  action.effects().show(BoardEffect::GLOW, action.to(),
                        {.seconds = seconds, .color = ColorsView::breathOf(record.color, 0.6)});
  showScore(action);
  action.playSound(soundOfNew(record.type), 15);
  action.after(seconds, [&action, &field, &record] {
    // The record's colour is that of the match; a colour bomb has none.
    const ItemColor color = traits(record.type).colored ? record.color : ItemColor::NONE;
    const auto special = field.makeItem({record.toX, record.toY, record.type, color});
    field.setDropToField(special);
    special->pop();
    complete(action);
  });
}

}  // namespace ravelo
