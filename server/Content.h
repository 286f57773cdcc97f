#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// What people wrote in content/, put together as the game reads it. The packer builds it into the game and
// the server sends it.
struct Content {
  Value gameConfig;   // setting -> value
  Value gameData;     // section -> table; "levels" comes from the files of content/levels
  Value tokens;       // TOKEN -> language -> text
  Value viralTokens;  // post -> field -> language -> text
  Value products;     // product id -> product

  // Texts that some language lacks: "de: PLAY". The English ones stand there meanwhile.
  std::vector<std::string> untranslated;

  // Throws std::runtime_error naming the file that is missing or no JSON. No levels at all are fine.
  static Content read(const std::filesystem::path& folder);
  // A level as the game data holds it, {"version", "settings"}, whether it was written out or drawn.
  static Value readLevel(const std::filesystem::path& file);
  // One JSON file, for tables that stand alone.
  static Value readJson(const std::filesystem::path& file);
};

}  // namespace ravelo
