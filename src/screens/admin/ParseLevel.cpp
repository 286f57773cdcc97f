/*
 * Merges the ice entries of each cell in a level's "tileMap" into one entry with their summed
 * thickness. open() converts a file as soon as it is read and keeps the result with its name, and
 * save() writes that out.
 */
#include "screens/admin/ParseLevel.h"

#include <string_view>

#include "base/Json.h"
#include "base/Text.h"
#include "engine/core/Run.h"
#include "screens/admin/LevelFiles.h"

namespace ravelo {

namespace {

constexpr std::string_view ICE = "ice_block";

bool isIce(const Value& entry) {
  return entry.text().find(ICE) != std::string_view::npos;
}

// "ice_block_3" is as thick as one; the thicker ones lie on two others.
int thicknessOf(const Value& entry) {
  const auto parts = Text::split(entry.text(), "_");
  const int number = parts.size() > 2 ? Text::leadingInt(parts[2]) : 0;
  // By this rule 1 and 2 stay, 3 gives 1 and 5 gives 3. A name without a number counts as 0.
  return number > 2 ? number - 2 : number;
}

// The cell is a copy of the handle, and the change reaches the level because both share one list.
// "ice_block_4" and "ice_block_1" give 2 + 1, so "ice_block_3" is put at the end.
void convertCell(Value cell) {
  int thickness = 0;
  // Going backwards keeps the places of the entries still to be visited when one is removed.
  for (std::size_t i = cell.size(); i-- > 0;)
    if (isIce(cell[i])) thickness += thicknessOf(cell.removeAt(i));
  if (thickness > 0) cell.push(std::string(ICE) + "_" + std::to_string(thickness));
}

}  // namespace

ParseLevel::ParseLevel() : AdminSprite(2 * CheatActionButton::WIDTH + 5, CheatActionButton::HEIGHT) {
  addButton({0, 0}, "Open", [this] { open(); });
  addButton({CheatActionButton::WIDTH + 5, 0}, "Save", [this] { save(); });
}

// Meant to run once on a level: a merged "ice_block_3" would be read as 1 the second time.
void ParseLevel::convert(const Value& level) {
  for (const Value& row : level["tileMap"].items())
    for (const Value& cell : row.items())
      convertCell(cell);
}

void ParseLevel::open() {
  LevelFiles::open(alive([this](const std::string& name, const std::string& text) {
    const Value level = LevelFiles::parse(text);
    // Other JSON than a map is passed over, and the level opened before stays together with its
    // name.
    if (!level.isMap()) return;
    convert(level);
    _level = level;
    _name = name;
  }));
}

void ParseLevel::save() {
  if (_level.isMap()) LevelFiles::save(_name, Json::writePretty(_level));
}

}  // namespace ravelo
