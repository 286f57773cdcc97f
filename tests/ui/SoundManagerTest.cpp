#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "UiTest.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

constexpr auto SOUNDS = SoundManager::COLLECTION_SOUNDS, MUSIC = SoundManager::COLLECTION_MUSIC;

class SoundManagerTest : public UiTest {
 protected:
  SoundManagerTest() {
    // A second of silence in a wav file; the ending does not matter.
    constexpr std::uint32_t RATE = 8000;
    std::string file = "RIFF....WAVEfmt ";
    const auto number = [&](std::uint32_t value) {
      for (int shift = 0; shift < 32; shift += 8)
        file += static_cast<char>(value >> shift);
    };
    number(16);
    number(1 | 1 << 16);
    number(RATE);
    number(RATE);
    number(1 | 8 << 16);
    file += "data";
    number(RATE);
    file.append(RATE, '\x80');
    const Folder sounds(device->files().installed.path() / "sounds");
    for (const auto name : {"sounds_sound/click", "sounds_sound/shuffle", "music_sound/lobby_music"})
      EXPECT_TRUE(sounds.write(std::string(name) + ".mp3", file));
  }

  // Channels are numbered as they come.
  int sounding() {
    const auto& player = device->sound();
    int count = 0;
    for (SoundPlayer::Channel channel = 1; channel < 100; ++channel)
      count += player.isPlaying(channel);
    return count;
  }
  // One frame to read them, one to decode them.
  void waitForFiles() { turns(2); }
  void load(std::string_view name) {
    SoundManager::play(SOUNDS, name);
    waitForFiles();
    SoundManager::stopAll();
  }
};

TEST_F(SoundManagerTest, ReadsAFileWhenItIsFirstPlayed) {
  SoundManager::play(SOUNDS, "silence");
  SoundManager::play(SOUNDS, "shuffle", {.instance = "parallel"});
  SoundManager::play(SOUNDS, "click");
  SoundManager::play(MUSIC, "lobby_music", {.loop = SoundManager::ENDLESS});
  EXPECT_EQ(sounding(), 0);
  waitForFiles();
  EXPECT_EQ(sounding(), 2);
  SoundManager::play(SOUNDS, "shuffle", {.instance = "parallel"});
  EXPECT_EQ(sounding(), 3);
  seconds(1.1);
  EXPECT_EQ(sounding(), 1);
  SoundManager::stop(MUSIC, "lobby_music");
  EXPECT_EQ(sounding(), 0);

  SoundManager::play(SOUNDS, "nothing", {.loop = SoundManager::ENDLESS});
  waitForFiles();
  EXPECT_EQ(sounding(), 0);
  EXPECT_EQ(Debug::getAllLog().find("nothing"), std::string::npos);
}

TEST_F(SoundManagerTest, AsksAgainForOneThatHasFailed) {
  SoundManager::play(SOUNDS, "window_open");
  waitForFiles();
  SoundManager::play(SOUNDS, "window_open");
  waitForFiles();
  EXPECT_EQ(sounding(), 0);
  const auto log = Debug::getAllLog();
  const auto warning = log.find("sounds_sound|window_open");
  EXPECT_NE(warning, log.npos);
  EXPECT_EQ(log.find("sounds_sound|window_open", warning + 1), log.npos);

  const Folder sounds(device->files().installed.path() / "sounds/sounds_sound");
  ASSERT_TRUE(sounds.write("window_open.mp3", sounds.read("click.mp3").value_or("")));
  SoundManager::play(SOUNDS, "window_open");
  waitForFiles();
  EXPECT_EQ(sounding(), 1);
}

TEST_F(SoundManagerTest, CopiesSoundSideBySideUpToALimit) {
  load("click");
  struct Case {
    SoundManager::Options options;
    int times, sounding;
  };
  const Case cases[] = {
      {{}, 3, 1},
      {{.restart = false}, 3, 1},
      {{.instance = "cat"}, 3, 1},
      {{.instance = "parallel", .restart = false}, 20, 14},
      {{.instance = "7_parallel", .restart = false, .maxParallelSounds = 5}, 20, 4},
      {{.instance = "parallel", .restart = false, .maxParallelSounds = 2}, 3, 1},
  };
  for (const Case& test : cases) {
    for (int time = 0; time < test.times; ++time)
      SoundManager::play(SOUNDS, "click", test.options);
    EXPECT_EQ(sounding(), test.sounding) << test.options.instance;
    SoundManager::stop(SOUNDS, "click", test.options.instance);
    EXPECT_EQ(sounding(), 0) << test.options.instance;
  }

  // What has ended makes room.
  SoundManager::play(SOUNDS, "click", {.restart = false});
  seconds(1.1);
  SoundManager::play(SOUNDS, "click", {.restart = false});
  EXPECT_EQ(sounding(), 1);
}

TEST_F(SoundManagerTest, ReadsAndForgetsWhatItIsTold) {
  struct : Lifetime {
  } ears;
  std::vector<std::string> told;
  for (const auto type : {FwEventType::SOUND_LOADING_COMPLETE, FwEventType::SOUND_LOADING_ERROR})
    SoundManager::getInstance().addEventListener(type, ears.listener([&told, type](const Event& event) {
      told.push_back(event.data["name"].toText() +
                     (type == FwEventType::SOUND_LOADING_ERROR ? " is missing" : " is there"));
    }));
  for (const auto* address : {"app:/sounds/sounds_sound/click.mp3?v=1", "app:/none.mp3", "app:/.mp3", "none"})
    SoundManager::loadSound(address, "extra");
  waitForFiles();
  EXPECT_THAT(told, testing::UnorderedElementsAre("click is there", "none is missing"));
  SoundManager::play("extra", "click");
  EXPECT_EQ(sounding(), 1);
  SoundManager::play(MUSIC, "lobby_music", {.loop = SoundManager::ENDLESS});  // is still read
  SoundManager::removeCollection("extra");
  EXPECT_EQ(sounding(), 0);
  SoundManager::play("extra", "click");
  waitForFiles();
  EXPECT_EQ(sounding(), 1);
}

TEST_F(SoundManagerTest, WaitsAndEndsInTime) {
  load("click");
  SoundManager::play(SOUNDS, "click", {.minDelay = 1000});
  seconds(0.9);
  EXPECT_EQ(sounding(), 0);
  seconds(0.2);
  EXPECT_EQ(sounding(), 1);
  SoundManager::stopAll(MUSIC);
  EXPECT_EQ(sounding(), 1);
  SoundManager::stopAll(SOUNDS);

  SoundManager::playLooped(SOUNDS, "click", 3);
  seconds(2.9);
  EXPECT_EQ(sounding(), 1);
  seconds(0.2);
  EXPECT_EQ(sounding(), 0);
}

}  // namespace
}  // namespace ravelo
