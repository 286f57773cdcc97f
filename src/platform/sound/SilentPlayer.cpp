#include "platform/sound/SilentPlayer.h"

#include <algorithm>
#include <cstddef>
#include <vector>

namespace ravelo {

namespace {

class UnheardSound : public Sound {
 public:
  explicit UnheardSound(double seconds) : _seconds(seconds) {}
  double seconds() const override { return _seconds; }

 private:
  double _seconds;
};

unsigned byteAt(std::string_view bytes, std::size_t place) {
  return place < bytes.size() ? static_cast<unsigned char>(bytes[place]) : 0;
}

std::uint32_t littleEndian(std::string_view bytes, std::size_t place) {
  return byteAt(bytes, place) | byteAt(bytes, place + 1) << 8 | byteAt(bytes, place + 2) << 16 |
         byteAt(bytes, place + 3) << 24;
}

double wavLength(std::string_view file) {
  const double bytesPerSecond = littleEndian(file, 28);
  const std::size_t data = file.find("data", 12);
  if (data == file.npos || bytesPerSecond == 0) return 0;
  return std::min<double>(littleEndian(file, data + 4), file.size() - std::min(file.size(), data + 8)) /
         bytesPerSecond;
}

// An mp3 file is a row of frames, each with a header of its own that tells its size and its time.
struct Mp3Frame {
  std::size_t size = 0;  // 0: no frame
  double seconds = 0;

  static Mp3Frame at(std::string_view file, std::size_t place);
};

Mp3Frame Mp3Frame::at(std::string_view file, std::size_t place) {
  // Layer III alone, in kilobits and hertz.
  constexpr int BITRATES[2][16] = {{0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 0},
                                   {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160, 0}};
  constexpr int RATES[4] = {44100, 48000, 32000, 0};

  const unsigned kind = byteAt(file, place + 1), numbers = byteAt(file, place + 2);
  if (byteAt(file, place) != 0xFF || (kind & 0xE6) != 0xE2) return {};
  const unsigned version = kind >> 3 & 3;  // 3: MPEG 1, 2: MPEG 2, 0: MPEG 2.5
  const bool isFirst = version == 3;
  const int bitrate = BITRATES[isFirst ? 0 : 1][numbers >> 4] * 1000;
  const int rate = RATES[numbers >> 2 & 3] >> (isFirst ? 0 : version == 2 ? 1 : 2);
  if (version == 1 || bitrate == 0 || rate == 0) return {};

  const int samples = isFirst ? 1152 : 576;
  const int padding = numbers >> 1 & 1;
  return {static_cast<std::size_t>(samples / 8 * bitrate / rate + padding),
          static_cast<double>(samples) / rate};
}

double mp3Length(std::string_view file) {
  std::size_t place = 0;
  if (file.starts_with("ID3"))  // titles and pictures come first, their size in groups of seven bits
    place = 10 + (byteAt(file, 6) << 21 | byteAt(file, 7) << 14 | byteAt(file, 8) << 7 | byteAt(file, 9));
  double seconds = 0;
  while (place + 4 <= file.size()) {
    const Mp3Frame frame = Mp3Frame::at(file, place);
    seconds += frame.seconds;
    place += std::max<std::size_t>(frame.size, 1);
  }
  return seconds;
}

}  // namespace

double soundLength(std::string_view file) {
  return file.starts_with("RIFF") && file.substr(0, 12).ends_with("WAVE") ? wavLength(file) : mp3Length(file);
}

std::shared_ptr<Sound> SilentPlayer::decode(std::string_view bytes) {
  const double seconds = soundLength(bytes);
  return seconds > 0 ? std::make_shared<UnheardSound>(seconds) : nullptr;
}

SoundPlayer::Channel SilentPlayer::play(const std::shared_ptr<Sound>& sound, int repeats, double,
                                        Callback onEnd) {
  if (!sound) return 0;
  const double length = sound->seconds() * (1.0 + std::max(repeats, 0));
  const auto end = _clock.microseconds() + static_cast<std::int64_t>(length * 1e6);
  _playing.emplace(++_last, Playing{end, repeats == ENDLESS, std::move(onEnd)});
  return _last;
}

void SilentPlayer::stop(Channel channel) {
  _playing.erase(channel);
}

void SilentPlayer::update() {
  const std::int64_t now = _clock.microseconds();
  for (auto next = _playing.begin(); next != _playing.end();) {
    const auto playing = next++;
    if (playing->second.isEndless || playing->second.end > now) continue;
    if (playing->second.onEnd) _notices.post(std::move(playing->second.onEnd));
    _playing.erase(playing);
  }
}

}  // namespace ravelo
