#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>

#include "../platform/device/TestFolder.h"
#include "ui/resources/ResourcesConfig.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {
namespace {

TEST(SoundFilesTest, EverySoundThatTheGameNamesIsMade) {
  const TestFolder folder;
  const auto out = folder.path / "sounds";
  const std::string command = "ASAN_OPTIONS=detect_leaks=0 " BINARY_DIR "/tools/pack sounds " + out.string() +
                              " " SOURCE_DIR "/build/content-cache " SOURCE_DIR "/content/sounds";
  ASSERT_EQ(std::system(command.c_str()), 0);
  std::set<std::string> sounds;
  for (const auto& file : std::filesystem::recursive_directory_iterator(out)) {
    if (!file.is_regular_file()) continue;
    sounds.insert(file.path().stem());
    EXPECT_TRUE(ResourcesConfig::sounds().contains(
        std::filesystem::relative(file.path(), out).replace_extension().string()));
  }
  EXPECT_EQ(ResourcesConfig::sounds().size(), sounds.size());

  std::ifstream header(SOURCE_DIR "/src/ui/sound/SoundNames.h");
  int names = 0;
  for (std::string line; std::getline(header, line);) {
    const auto begin = line.find("= \""), end = line.find("\";");
    if (begin == line.npos || end == line.npos) continue;
    const auto name = line.substr(begin + 3, end - begin - 3);
    if (name == SoundNames::SILENCE) continue;
    ++names;
    // Some are only the beginning of a row: "cat" of "cat1".
    const auto sound = sounds.lower_bound(name);
    EXPECT_TRUE(sound != sounds.end() && sound->starts_with(name)) << name;
  }
  EXPECT_GT(names, 70);

  std::set<std::string> tunes;
  for (int world = 1; world <= 5; ++world)
    tunes.insert(SoundNames::musicOfLevels(world));
  EXPECT_EQ(tunes.size(), 4);
  EXPECT_TRUE(std::ranges::includes(sounds, tunes));
}

}  // namespace
}  // namespace ravelo
