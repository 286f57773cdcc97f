#include "ui/dialogs/UIParameters.h"

#include <string_view>
#include <utility>

#include "engine/log/Debug.h"
#include "ui/dialogs/FwEffects.h"

namespace ravelo {

namespace {

template <class Kind, std::size_t Count>
Kind named(const Value& name, const std::pair<std::string_view, Kind> (&names)[Count]) {
  for (const auto& [known, kind] : names)
    if (name.toText() == known) return kind;
  if (!name.isMissing()) Debug::error("A dialog can't stand at \"" + name.toText() + "\"");
  return names[0].second;
}

constexpr std::pair<std::string_view, SceneLayer> LAYERS[] = {
    {"PRIMARY", SceneLayer::PRIMARY},       {"PRIMARY_OVER", SceneLayer::PRIMARY_OVER},
    {"POPUPS", SceneLayer::POPUPS},         {"POPUPS_OVER", SceneLayer::POPUPS_OVER},
    {"OVERALL", SceneLayer::OVERALL},       {"UNDERLAYING", SceneLayer::UNDERLAYING},
    {"BACKGROUND", SceneLayer::BACKGROUND}, {"BACKGROUND_OVER", SceneLayer::BACKGROUND_OVER},
};
constexpr std::pair<std::string_view, HorizontalAlign> COLUMNS[] = {
    {"left", HorizontalAlign::LEFT}, {"center", HorizontalAlign::CENTER}, {"right", HorizontalAlign::RIGHT}};
constexpr std::pair<std::string_view, VerticalAlign> ROWS[] = {
    {"top", VerticalAlign::TOP}, {"center", VerticalAlign::CENTER}, {"bottom", VerticalAlign::BOTTOM}};

std::string effectNamed(const Value& name, bool isOpening) {
  const auto* effect = FwEffect::find(name.text());
  if (effect && effect->isOpening == isOpening) return std::string(effect->name);
  if (!name.isMissing()) Debug::error("A dialog can't come or go by \"" + name.toText() + "\"");
  return "";
}

}  // namespace

UIParameters UIParameters::read(const Value& source) {
  const Value &size = source["size"], &align = source["align"], &offset = source["offset"],
              &scale = source["scale"];
  UIParameters made;
  made.scene = named(source["layer"], LAYERS);
  made.index = source["index"].toInt();
  made.width = size[0].isMissing() ? 0 : size[0].toNumber();
  made.height = size[1].isMissing() ? 0 : size[1].toNumber();
  made.horizontalAlign = named(align.isList() ? align[0] : align, COLUMNS);
  made.verticalAlign = named(align.isList() ? align[1] : align, ROWS);
  if (!scale.isMissing()) made.scale = scale.isText() ? FULL_HEIGHT : scale.toNumber();
  made.offsetX = offset[0].isMissing() ? 0 : offset[0].toNumber();
  made.offsetY = offset[1].isMissing() ? 0 : offset[1].toNumber();
  made.showEffect = effectNamed(source["show"], true);
  made.hideEffect = effectNamed(source["hide"], false);
  return made;
}

}  // namespace ravelo
