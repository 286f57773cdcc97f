/*
 * Tests the two players and the two filters that work on mixed samples. Small MP3 and WAV files
 * are built in memory and decoded; a player then needs update() and notices.deliver() before the
 * callbacks for ended sounds run. SilentPlayer follows a clock moved by hand, while MixerPlayer
 * runs in real time on SDL's dummy driver. The filters get waves made by formula, so the result
 * can be compared with what the formula allows.
 */
#include <SDL_mixer.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <span>
#include <thread>

#include "platform/sound/Declicker.h"
#include "platform/sound/Limiter.h"
#include "platform/sound/MixerPlayer.h"
#include "platform/sound/SilentPlayer.h"

namespace ravelo {
namespace {

using testing::ElementsAre;

// Silence: frames of 128 kbit/s at 44.1 kHz, each 417 bytes and 1152 samples long.
std::string mp3(int frames) {
  // A tag stands before the sound. Its size has 7 bits a byte, so the last two, 1 and 0, mean 128,
  // the bytes added next. The explicit length keeps the zeros in the string.
  std::string file("ID3\4\0\0\0\0\1\0", 10);
  file += std::string(128, 'x');
  for (int frame = 0; frame < frames; ++frame)
    file += "\xFF\xFB\x90\x04" + std::string(413, '\0');
  return file;
}

// One channel of 8 bits at 8000 Hz, so a second is 8000 bytes. Such samples are unsigned, and 0x80
// in the middle is silence.
std::string wav(double seconds) {
  const auto number = [](std::uint32_t value) {
    char bytes[4];
    std::memcpy(bytes, &value, 4);
    return std::string(bytes, 4);
  };
  const std::string samples(static_cast<std::size_t>(seconds * 8000), '\x80');
  return "RIFF" + number(36 + static_cast<std::uint32_t>(samples.size())) + "WAVEfmt " + number(16) +
         std::string("\1\0\1\0", 4) + number(8000) + number(8000) + std::string("\1\0\x08\0", 4) + "data" +
         number(static_cast<std::uint32_t>(samples.size())) + samples;
}

TEST(SoundTest, WithoutADeviceSoundsStillTakeTheirTime) {
  HandClock clock;
  Notices notices;
  SilentPlayer player(clock, notices);
  std::vector<std::string> ended;
  // Makes a callback that notes its name, so the list shows who ended and in which order.
  const auto end = [&](const char* name) { return [&ended, name] { ended.push_back(name); }; };

  // 383 frames of 1152 samples at 44100 Hz are 10.005 seconds.
  const auto sound = player.decode(mp3(383));  // ten seconds
  ASSERT_TRUE(sound);
  EXPECT_NEAR(sound->seconds(), 10, 0.02);
  EXPECT_FALSE(player.decode("no sound at all"));
  // 0 is the answer when nothing plays.
  EXPECT_EQ(player.play(nullptr), 0u);

  // The second argument counts repeats: 0 plays once, 1 twice. A volume of 0 below does not
  // shorten a sound.
  player.play(sound, 0, 1, end("once"));
  player.play(sound, 1, 0, end("twice"));
  player.play(player.decode(wav(1)), 0, 1, end("short"));
  const auto stopped = player.play(sound, 0, 1, end("stopped"));
  const auto music = player.play(sound, SoundPlayer::ENDLESS, 1, end("music"));
  // Its callback must not run either; the name "stopped" would turn up in one of the steps.
  player.stop(stopped);
  EXPECT_FALSE(player.isPlaying(stopped));

  // The steps add up to 0.9, 1.1, 11.1 and 21.1 seconds, just past the ends at 1, 10 and 20, and
  // then to an hour more, which the endless music outlasts.
  const std::pair<int, std::vector<std::string>> steps[] = {
      {900, {}}, {200, {"short"}}, {10'000, {"once"}}, {10'000, {"twice"}}, {3'600'000, {}}};
  for (const auto& [milliseconds, names] : steps) {
    clock.advance(milliseconds);
    player.update();
    notices.deliver();
    // exchange() empties the list for the next step.
    EXPECT_EQ(std::exchange(ended, {}), names) << milliseconds;
  }
  EXPECT_TRUE(player.isPlaying(music));
}

TEST(SoundTest, TheMixerPlaysManyAtOnceAndTellsTheirEnd) {
  // The dummy driver takes sound without any hardware, and has to be chosen before the mixer
  // opens.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Notices notices;
  const auto player = MixerPlayer::open(notices);
  ASSERT_TRUE(player);
  EXPECT_FALSE(player->decode("no sound at all"));
  const auto music = player->decode(mp3(383));
  ASSERT_TRUE(music);
  EXPECT_NEAR(music->seconds(), 10, 0.1);

  const auto sound = player->decode(wav(0.1));
  ASSERT_TRUE(sound);
  int ended = 0, stoppedEnds = 0;
  // Forty copies of one sound overlap, and each needs an id of its own call and its own callback.
  for (int copy = 0; copy < 40; ++copy)
    EXPECT_NE(player->play(sound, 0, 0.5, [&] { ++ended; }), 0u);
  const auto stopped = player->play(music, SoundPlayer::ENDLESS, 1, [&] { ++stoppedEnds; });
  player->setVolume(stopped, 0);

  const auto patience = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (ended < 40 && std::chrono::steady_clock::now() < patience) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    player->update();
    notices.deliver();
  }
  EXPECT_EQ(ended, 40);
  EXPECT_TRUE(player->isPlaying(stopped));
  // A stopped sound is not one that ended: its callback stays silent even after another update.
  player->stop(stopped);
  player->update();
  notices.deliver();
  EXPECT_EQ(stoppedEnds, 0);
}

TEST(SoundTest, TheMixerForgetsAPlayerThatHasGone) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Notices notices;
  // The player is a temporary and dies at the end of this statement.
  ASSERT_TRUE(MixerPlayer::open(notices));
  // Opened once more, it would mix with the freed player's limiter.
  ASSERT_EQ(Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024), 0);
  // A buffer of 1024 frames lasts 23 ms, so the mixer runs several times meanwhile.
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  Mix_CloseAudio();
}

TEST(SoundTest, OnePieceOfMusicPlaysAtATime) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Notices notices;
  const auto player = MixerPlayer::open(notices);
  ASSERT_TRUE(player);
  EXPECT_FALSE(player->openMusic("no sound at all"));
  const auto map = player->openMusic(wav(0.1)), level = player->openMusic(wav(0.1));
  ASSERT_TRUE(map && level);
  EXPECT_NEAR(map->seconds(), 0.1, 0.01);

  std::vector<std::string> ended;
  const auto end = [&](const char* name) { return [&ended, name] { ended.push_back(name); }; };
  // Waits until so many ends are noted in all, not so many more.
  const auto listen = [&](std::size_t sounds) {
    const auto patience = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (ended.size() < sounds && std::chrono::steady_clock::now() < patience) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      player->update();
      notices.deliver();
    }
  };
  const auto first = player->play(map, SoundPlayer::ENDLESS, 1, end("map"));
  const auto effect = player->play(player->decode(wav(120)));
  player->play(player->decode(wav(0.3)), 0, 1, end("effect"));
  // The short effect ends while the endless music goes on beside it.
  listen(1);
  EXPECT_TRUE(player->isPlaying(first));

  // New music takes the place of the old, whose end is told although it was endless. That comes
  // before the end of the new one, which plays twice 0.1 seconds. The long effect is not touched.
  player->play(level, 1, 0.5, end("level"));
  EXPECT_FALSE(player->isPlaying(first));
  listen(3);
  EXPECT_THAT(ended, ElementsAre("effect", "map", "level"));
  EXPECT_TRUE(player->isPlaying(effect));
}

// In the middle of a tone, at its highest. Another one goes on.
TEST(SoundTest, ASoundThatIsStoppedDoesNotClick) {
  // STOP is six whole periods, where the cosine is at its top, and also the border of a buffer.
  // Unsmoothed, the wave would drop by 12000 there.
  constexpr int BUFFER = 1024, PERIOD = 512, STOP = 3 * BUFFER;
  constexpr double LOUD = 12000, SOFT = 1000;
  const auto wave = [](double volume, int i) { return volume * std::cos(2 * std::numbers::pi * i / PERIOD); };
  Declicker declicker;
  std::vector<std::int16_t> samples;
  double steepest = 0;
  for (int i = 0; i < 12 * BUFFER; ++i) {
    samples.insert(samples.end(), 2,
                   static_cast<std::int16_t>(wave(SOFT, i) + (i < STOP ? wave(LOUD, i) : 0)));
    // Goes on to the filter only with a full buffer.
    if (i % BUFFER < BUFFER - 1) continue;
    if (i + 1 == STOP) declicker.expectJump();  // the mixer has heard of it, or not yet
    // The last 2 * BUFFER values are one buffer of both channels, changed in place.
    declicker.process(std::span(samples).last(2 * BUFFER));
  }
  // Left and right alternate, so the previous sample of the same channel is two back.
  for (std::size_t i = 2; i < samples.size(); ++i)
    steepest = std::max(steepest, std::abs(static_cast<double>(samples[i]) - samples[i - 2]));
  // The steepest slope of both tones together is 13000 * 2 pi / 512, about 160 a sample; a tenth
  // more is allowed.
  EXPECT_LT(steepest, 1.1 * (LOUD + SOFT) * 2 * std::numbers::pi / PERIOD);
  // Long after the jump the filter must leave the samples exactly as they are.
  EXPECT_EQ(samples.back(), static_cast<std::int16_t>(wave(SOFT, 12 * BUFFER - 1)));
}

// Three seconds of a soft tone, and in the second one a loud one over it.
TEST(SoundTest, LoudMomentsAreTurnedDownAsAWhole) {
  constexpr int RATE = 44100;
  constexpr double SOFT = 3000, LOUD = 25000;
  std::vector<std::int16_t> samples;
  for (int i = 0; i < 3 * RATE; ++i) {
    // The division is one of integers, so it gives 1 during the second second alone.
    const double volume = i / RATE == 1 ? LOUD : SOFT;
    samples.insert(samples.end(), 2, static_cast<std::int16_t>(volume * std::sin(i * 0.1)));
  }
  // Three times as loud: the soft tone becomes 9000 and fits, the loud one would be 75000, far
  // over 32767.
  Limiter limiter(3);
  for (std::size_t begin = 0; begin < samples.size(); begin += 2048)
    limiter.process(std::span(samples).subspan(begin, std::min<std::size_t>(2048, samples.size() - begin)));

  // Takes seconds; the factor 2 is for the two channels, which are both looked at.
  const auto peak = [&samples](double from, double to) {
    int most = 0;
    for (auto i = static_cast<std::size_t>(from * RATE) * 2; i < static_cast<std::size_t>(to * RATE) * 2; ++i)
      most = std::max(most, std::abs(samples[i]));
    return most;
  };
  EXPECT_NEAR(peak(0.1, 0.99), 3 * SOFT, 20);  // as loud as it should be
  EXPECT_LT(peak(0, 3), 0.91 * 32767);         // never cut off
  EXPECT_GT(peak(1.1, 1.9), 0.88 * 32767);
  // A second after the loud part the volume has nearly come back, hence the wider margin.
  EXPECT_NEAR(peak(2.9, 3), 3 * SOFT, 300);
  // The wave keeps its form: what stands a quarter of it later is as high as it should be.
  const auto at = [&samples](int i) { return static_cast<double>(samples[static_cast<std::size_t>(i) * 2]); };
  // For a sine with steps of 0.1, the two neighbours add up to 2 cos(0.1) times the sample between
  // them, at any volume. A wave with its top cut off would break that.
  double error = 0;
  for (int i = RATE * 3 / 2; i < RATE * 3 / 2 + 1000; ++i)
    error = std::max(error, std::abs(at(i + 1) + at(i - 1) - 2 * std::cos(0.1) * at(i)));
  EXPECT_LT(error, 10);
}

}  // namespace
}  // namespace ravelo
