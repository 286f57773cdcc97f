#include "Synthesizer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <map>
#include <numbers>
#include <numeric>
#include <stdexcept>
#include <tuple>
#include <utility>

namespace ravelo {
namespace {

constexpr double RATE = StereoSound::RATE;
constexpr double TURN = 2 * std::numbers::pi;
constexpr double SILENCE = 6.9;  // e^-6.9 is 60 dB down
constexpr int BLOCK = 16;        // samples for which pitch and filters stand still

double factorOf(double decibels) {
  return std::pow(10, decibels / 20);
}
std::size_t samplesIn(double seconds) {
  return static_cast<std::size_t>(std::max(0.0, std::round(seconds * RATE)));
}

class Noise {
 public:
  double next() {
    _state ^= _state << 13;
    _state ^= _state >> 17;
    _state ^= _state << 5;
    return _state / double(1u << 31) - 1;
  }

 private:
  std::uint32_t _state = 0x9E3779B9;
};

// A state variable filter, which stays calm while its frequency moves.
class Filter {
 public:
  void tune(double frequency, double q) {
    _g = std::tan(std::numbers::pi * std::clamp(frequency, 10.0, RATE * 0.45) / RATE);
    _k = 1 / q;
    _a = 1 / (1 + _g * (_g + _k));
  }
  double low(double in) {
    step(in);
    return _low;
  }
  double band(double in) {
    step(in);
    return _band * _k;  // as loud as it came, at its own frequency
  }
  double high(double in) {
    step(in);
    return in - _k * _band - _low;
  }

 private:
  void step(double in) {
    const double rest = in - _state2;
    _band = _a * (_state1 + _g * rest);
    _low = _state2 + _g * _band;
    _state1 = 2 * _band - _state1;
    _state2 = 2 * _low - _state2;
  }
  double _g = 0, _k = 1, _a = 1, _state1 = 0, _state2 = 0, _band = 0, _low = 0;
};

// Mouths: what a vowel lets through best.
struct Vowel {
  char letter;
  std::array<double, 3> frequencies;
  std::array<double, 3> gains;
};
constexpr Vowel VOWELS[] = {
    {'a', {850, 1300, 2800}, {1, 0.6, 0.2}},     {'e', {450, 2000, 2800}, {1, 0.5, 0.3}},
    {'i', {320, 2500, 3300}, {1, 0.45, 0.3}},    {'o', {480, 850, 2700}, {1, 0.6, 0.1}},
    {'u', {330, 750, 2500}, {1, 0.35, 0.05}},    {'m', {260, 1000, 2300}, {0.45, 0.04, 0.02}},
    {'r', {450, 1200, 1600}, {0.8, 0.35, 0.25}},
};

const Vowel& vowelOf(char letter) {
  const auto found = std::ranges::find(VOWELS, letter, &Vowel::letter);
  if (found == std::end(VOWELS)) throw std::runtime_error(std::string("nobody can say '") + letter + "'");
  return *found;
}

class Mouth {
 public:
  // `place` from 0 to 1 along the word.
  void shape(const std::string& word, double place, double size) {
    const double letter = std::clamp(place, 0.0, 1.0) * static_cast<double>(word.size() - 1);
    const auto index = std::min(static_cast<std::size_t>(letter), word.size() - 1);
    const Vowel &from = vowelOf(word[index]), &to = vowelOf(word[std::min(index + 1, word.size() - 1)]);
    const double part = letter - static_cast<double>(index);
    for (std::size_t i = 0; i < 3; ++i) {
      const double frequency = std::lerp(from.frequencies[i], to.frequencies[i], part) * size;
      _filters[i].tune(frequency, frequency / (110 + 0.06 * frequency));
      _gains[i] = std::lerp(from.gains[i], to.gains[i], part);
    }
  }
  double speak(double in) {
    double out = 0;
    for (std::size_t i = 0; i < 3; ++i)
      out += _gains[i] * _filters[i].band(in);
    return out;
  }

 private:
  std::array<Filter, 3> _filters;
  std::array<double, 3> _gains{};
};

// One layer of one note.
class Voice {
 public:
  Voice(const Layer& layer, const Note& note) : _layer(layer), _note(note) {
    if (note.rise > 0) _layer.rise = note.rise;
    if (note.release > 0) _layer.release = note.release;
  }

  std::vector<float> sing() {
    _end = _layer.fade > 0 ? _layer.fade : _note.length + _layer.release;
    std::vector<float> out(samplesIn(_end));
    if (_layer.source == Layer::Source::STRING) pluck(out.size());
    double loudness = 0;
    for (std::size_t i = 0; i < out.size(); i += BLOCK) {
      const auto end = std::min(i + BLOCK, out.size());
      const double time = static_cast<double>(end) / RATE;
      tune(time);
      const double next = loudnessAt(time), slope = (next - loudness) / static_cast<double>(end - i);
      for (auto sample = i; sample < end; ++sample) {
        loudness += slope;
        out[sample] = _isHeard ? static_cast<float>(loudness * filtered(tone())) : 0;
      }
      loudness = next;
    }
    return out;
  }

 private:
  double pitchAt(double time) const {
    const auto& path = _note.pitches;
    const double place = _note.length > 0 ? std::min(time / _note.length, 1.0) : 1;
    const double step = place * static_cast<double>(path.size() - 1);
    const auto index = static_cast<std::size_t>(step);
    const double from = path[index], to = path[std::min(index + 1, path.size() - 1)];
    return from * std::pow(to / from, step - static_cast<double>(index));
  }

  double loudnessAt(double time) const {
    double loudness = 1;
    if (time < _layer.rise) loudness = 0.5 - 0.5 * std::cos(std::numbers::pi * time / _layer.rise);
    if (_layer.source == Layer::Source::STRING) {
      loudness *= 1 - std::pow(std::min(1.0, time / _end), 8);  // it fades by itself
    } else if (_layer.fade > 0) {
      const double end = std::exp(-SILENCE);
      loudness *= std::max(0.0, std::exp(-SILENCE * time / _layer.fade) - end) / (1 - end);
    } else if (time > _note.length) {
      const double rest = std::max(0.0, 1 - (time - _note.length) / _layer.release);
      loudness *= rest * rest;
    }
    if (_layer.flutter > 0)
      loudness *= 1 - _layer.flutterDepth * (0.5 - 0.5 * std::cos(TURN * _layer.flutter * time));
    return loudness;
  }

  void tune(double time) {
    constexpr double VIBRATO_BEGINS = 0.25;
    double cents = _layer.cents;
    if (_layer.dropFrom != 0) cents += 100 * _layer.dropFrom * std::exp(-3 * time / _layer.dropTime);
    if (_layer.vibrato > 0)
      cents +=
          _layer.vibrato * std::min(1.0, time / VIBRATO_BEGINS) * std::sin(TURN * _layer.vibratoRate * time);
    const double pitch = pitchAt(time);
    const double frequency = pitch * _layer.ratio * std::exp2(cents / 1200);
    _step = std::clamp(frequency / RATE, 10 / RATE, 0.45);
    _isHeard = frequency < 0.4 * RATE || _layer.source == Layer::Source::NOISE;
    _fmDepth =
        _layer.fmFade > 0 ? _layer.fmDepth * std::exp(-SILENCE * time / _layer.fmFade) : _layer.fmDepth;

    if (_layer.source == Layer::Source::NOISE) {
      const double width = std::max(_layer.width, 0.01);
      _colour.tune(frequency, 1 / width);
      // Narrow noise is as loud as wide noise.
      _noiseGain = std::sqrt(RATE / (std::numbers::pi * std::clamp(frequency, 10.0, RATE / 3) * width));
    }
    if (_layer.low > 0) {
      const double from = std::max(_layer.lowFrom, _layer.low);
      _low.tune(pitch * std::lerp(_layer.low, from, std::exp(-3 * time / _layer.lowTime)), 0.7);
    }
    if (_layer.high > 0) _high.tune(pitch * _layer.high, 0.7);
    if (_layer.mouth > 0)
      _mouth.shape(_note.vowels, _note.length > 0 ? time / _note.length : 1, _layer.mouth);
  }

  double tone() {
    _phase += _step;
    if (_phase >= 1) _phase -= 1;
    switch (_layer.source) {
      case Layer::Source::SINE: {
        if (_layer.fmRatio <= 0) return std::sin(TURN * _phase);
        _fmPhase += _step * _layer.fmRatio;
        _fmPhase -= std::floor(_fmPhase);
        return std::sin(TURN * _phase + _fmDepth * std::sin(TURN * _fmPhase));
      }
      case Layer::Source::TRIANGLE: {
        const double place = _phase + 0.25 - std::floor(_phase + 0.25);
        return 1 - 4 * std::abs(place - 0.5);
      }
      case Layer::Source::SAW:
        return 1 - 2 * _phase + edge(_phase);
      case Layer::Source::SQUARE: {
        const double half = _phase < 0.5 ? _phase + 0.5 : _phase - 0.5;
        return (_phase < 0.5 ? 1 : -1) + edge(_phase) - edge(half);
      }
      case Layer::Source::STRING:
        return swing();
      case Layer::Source::NOISE:
        return _noiseGain * _colour.band(_noise.next());
    }
    return 0;
  }

  // Rounds the jump of a wave, which would ring at frequencies of its own.
  double edge(double phase) const {
    if (phase < _step) {
      const double place = phase / _step;
      return place + place - place * place - 1;
    }
    if (phase > 1 - _step) {
      const double place = (phase - 1) / _step;
      return place * place + place + place + 1;
    }
    return 0;
  }

  // A pluck bends the string near one end. The bend runs round and loses its edges.
  void pluck(std::size_t samples) {
    constexpr double PLACE = 0.22, LOUDNESS = 0.7;
    tune(1 / RATE);
    const double period = 1 / _step - 0.5, whole = std::floor(period - 0.1);
    _string.resize(std::max<std::size_t>(2, static_cast<std::size_t>(whole)));
    _allPass = (1 - (period - whole)) / (1 + (period - whole));
    const double seconds = static_cast<double>(samples) / RATE;
    _hold = std::pow(10, -3 / (_step * RATE * std::max(seconds, 0.01)));

    Filter soft;
    soft.tune(_step * RATE * 5, 0.6);
    const auto length = static_cast<double>(_string.size());
    for (int round = 0; round < 2; ++round)  // the filter needs a run-up
      for (std::size_t i = 0; i < _string.size(); ++i)
        _string[i] = soft.low(static_cast<double>(i) < PLACE * length ? 1 : 0);
    const double middle = std::accumulate(_string.begin(), _string.end(), 0.0) / length;
    double power = 0;
    for (auto& place : _string) {
      place -= middle;
      power += place * place;
    }
    for (auto& place : _string)
      place *= LOUDNESS / std::sqrt(power / length);
  }
  double swing() {
    const double out = _string[_place];
    const double soft = 0.5 * (out + _before) * _hold;
    _before = out;
    const double shifted = _allPass * (soft - _shifted) + _softBefore;
    _softBefore = soft;
    _shifted = shifted;
    _string[_place] = shifted;
    _place = _place + 1 == _string.size() ? 0 : _place + 1;
    return out;
  }

  double filtered(double in) {
    if (_layer.mouth > 0) in = _mouth.speak(in);
    if (_layer.low > 0) in = _low.low(in);
    if (_layer.high > 0) in = _high.high(in);
    return in;
  }

  Layer _layer;
  const Note& _note;
  double _end = 0;
  double _phase = 0, _step = 0, _fmPhase = 0, _fmDepth = 0;
  double _noiseGain = 1;
  bool _isHeard = true;
  Noise _noise;
  Filter _colour, _low, _high;
  Mouth _mouth;
  std::vector<double> _string;
  std::size_t _place = 0;
  double _allPass = 0, _hold = 1, _before = 0, _softBefore = 0, _shifted = 0;
};

void add(StereoSound& to, const std::vector<float>& sound, std::size_t start, double gain, double pan) {
  if (to.left.size() < start + sound.size()) {
    to.left.resize(start + sound.size());
    to.right.resize(start + sound.size());
  }
  const double angle = (std::clamp(pan, -1.0, 1.0) + 1) * std::numbers::pi / 4;
  const auto left = static_cast<float>(gain * std::numbers::sqrt2 * std::cos(angle));
  const auto right = static_cast<float>(gain * std::numbers::sqrt2 * std::sin(angle));
  for (std::size_t i = 0; i < sound.size(); ++i) {
    to.left[start + i] += left * sound[i];
    to.right[start + i] += right * sound[i];
  }
}

// Two of them hear as an ear does, which misses much of the bass (ITU-R BS.1770).
struct Biquad {
  double b0, b1, b2, a1, a2;
  double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
  double operator()(double x) {
    const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = std::exchange(x1, x);
    y2 = std::exchange(y1, y);
    return y;
  }
};

std::vector<double> powerOf(const std::vector<float>& samples, std::size_t moment) {
  // For 44100 samples a second.
  Biquad head{1.53084123, -2.65098000, 1.16907908, -1.66365511, 0.71259543};
  Biquad bass{1, -2, 1, -1.98916967, 0.98919904};
  std::vector<double> power(samples.size() / moment + 1);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const double heard = bass(head(samples[i]));
    power[i / moment] += heard * heard / static_cast<double>(moment);
  }
  return power;
}

double loudestMoment(const StereoSound& sound) {
  constexpr std::size_t MOMENT = 2205, MOMENTS = 4;  // the ear takes a fifth of a second together
  auto power = powerOf(sound.left, MOMENT);
  const auto right = powerOf(sound.right, MOMENT);
  for (std::size_t i = 0; i < power.size(); ++i)
    power[i] += right[i];
  power.resize(power.size() + MOMENTS - 1);
  double loudest = 0;
  for (std::size_t i = 0; i + MOMENTS <= power.size(); ++i)
    loudest = std::max(loudest, (power[i] + power[i + 1] + power[i + 2] + power[i + 3]) / MOMENTS);
  return -0.691 + 10 * std::log10(std::max(loudest, 1e-12));
}

// Notes of one pitch and length sound alike, and music has many of them: each is sung once.
class Players {
 public:
  void play(const Note& note, StereoSound& to) {
    const auto [tuned, isNew] = _gains.try_emplace(note.instrument, 0);
    if (isNew) tuned->second = gainOf(*note.instrument);
    play(note, to, tuned->second);
  }

 private:
  // All instruments are equally loud at their own pitch.
  double gainOf(const Instrument& instrument) {
    constexpr double LOUDNESS = -20;
    Note note;
    note.instrument = &instrument;
    note.pitches = {instrument.pitch};
    note.length = 0.5;
    note.vowels = "a";
    StereoSound sound;
    play(note, sound, 0);
    return LOUDNESS - loudestMoment(sound);
  }

  void play(const Note& note, StereoSound& to, double gain) {
    for (const auto& layer : note.instrument->layers) {
      const double length = layer.fade > 0 && note.pitches.size() == 1 && layer.mouth == 0 ? 0 : note.length;
      auto& sound = _sung[{&layer, note.pitches, length, note.rise, note.release, note.vowels}];
      if (sound.empty()) sound = Voice(layer, note).sing();
      add(to, sound, samplesIn(note.start), factorOf(layer.gain + note.gain + gain), layer.pan + note.pan);
    }
  }

  using Kind = std::tuple<const Layer*, std::vector<double>, double, double, double, std::string>;
  std::map<Kind, std::vector<float>> _sung;
  std::map<const Instrument*, double> _gains;
};

// Eight echoes that feed each other.
class Room {
 public:
  explicit Room(double seconds) {
    for (std::size_t i = 0; i < COUNT; ++i) {
      _lines[i].resize(LENGTHS[i]);
      _gains[i] = std::pow(10, -3 * LENGTHS[i] / RATE / std::max(seconds, 0.05));
    }
  }

  void echo(const StereoSound& dry, StereoSound& to, double gain) {
    for (std::size_t i = 0; i < to.left.size(); ++i) {
      const double left = i < dry.left.size() ? dry.left[i] : 0,
                   right = i < dry.right.size() ? dry.right[i] : 0;
      const auto [wetLeft, wetRight] = step(_thin[0].high(left), _thin[1].high(right));
      to.left[i] += static_cast<float>(gain * wetLeft);
      to.right[i] += static_cast<float>(gain * wetRight);
    }
  }

 private:
  static constexpr std::size_t COUNT = 8;
  static constexpr std::array<int, COUNT> LENGTHS{1117, 1301, 1499, 1733, 1997, 2273, 2557, 2903};
  static constexpr double BASS = 180, BRIGHTNESS = 0.45;

  std::pair<double, double> step(double left, double right) {
    std::array<double, COUNT> heard;
    double sum = 0;
    for (std::size_t i = 0; i < COUNT; ++i) {
      _soft[i] += BRIGHTNESS * (_lines[i][_places[i]] - _soft[i]);
      heard[i] = _soft[i] * _gains[i];
      sum += heard[i];
    }
    for (std::size_t i = 0; i < COUNT; ++i) {
      _lines[i][_places[i]] = (i % 2 == 0 ? left : right) + heard[i] - sum * 2 / COUNT;
      _places[i] = _places[i] + 1 == _lines[i].size() ? 0 : _places[i] + 1;
    }
    return {heard[0] - heard[2] + heard[4] - heard[6], heard[1] - heard[3] + heard[5] - heard[7]};
  }

  std::array<std::vector<double>, COUNT> _lines;
  std::array<std::size_t, COUNT> _places{};
  std::array<double, COUNT> _gains{}, _soft{};
  std::array<Filter, 2> _thin = [] {
    std::array<Filter, 2> filters;
    for (auto& filter : filters)
      filter.tune(BASS, 0.7);
    return filters;
  }();
};

void foldInto(std::vector<float>& samples, std::size_t length) {
  for (std::size_t i = length; i < samples.size(); ++i)
    samples[i % length] += samples[i];
  samples.resize(length);
}

void level(StereoSound& sound, double loudness) {
  constexpr double FULL = -13, PEAK = 0.8;
  float peak = 0;
  for (const auto* side : {&sound.left, &sound.right})
    for (const float sample : *side)
      peak = std::max(peak, std::abs(sample));
  if (peak <= 0) throw std::runtime_error("nothing can be heard");
  const double gain = std::min(factorOf(FULL + loudness - loudestMoment(sound)), PEAK / peak);
  for (auto* side : {&sound.left, &sound.right})
    for (float& sample : *side)
      sample *= static_cast<float>(gain);
}

// A loop sounds already when it begins; the first time it comes out of silence. A moment close to zero makes
// that without a click.
void beginSoftly(StereoSound& loop) {
  const std::size_t nearby = std::min<std::size_t>(2205, loop.left.size());
  std::size_t best = 0;
  for (std::size_t i = loop.left.size() - nearby; i < loop.left.size(); ++i)
    if (std::abs(loop.left[i]) + std::abs(loop.right[i]) <
        std::abs(loop.left[best]) + std::abs(loop.right[best]))
      best = i;
  for (auto* side : {&loop.left, &loop.right})
    std::rotate(side->begin(), side->begin() + static_cast<std::ptrdiff_t>(best), side->end());
}

// Leaves out what nobody hears at the end.
void trim(StereoSound& sound) {
  constexpr float HEARD = 0.001F;
  constexpr std::size_t FADING = 1323;
  std::size_t end = sound.left.size();
  while (end > 0 && std::max(std::abs(sound.left[end - 1]), std::abs(sound.right[end - 1])) < HEARD)
    --end;
  end = std::min(end + FADING, sound.left.size());
  for (auto* side : {&sound.left, &sound.right}) {
    side->resize(end);
    for (std::size_t i = 0; i < std::min(FADING, end); ++i)
      (*side)[end - 1 - i] *= static_cast<float>(i) / FADING;
  }
}

}  // namespace

StereoSound perform(const Score& score) {
  StereoSound sound, inRoom;
  Players players;
  for (const auto& note : score.notes)
    players.play(note, note.instrument->isDry ? sound : inRoom);

  const auto length = std::max(sound.left.size(), inRoom.left.size()) + samplesIn(score.roomTime);
  for (auto* side : {&sound.left, &sound.right, &inRoom.left, &inRoom.right})
    side->resize(length);
  for (std::size_t i = 0; i < length; ++i) {
    sound.left[i] += inRoom.left[i];
    sound.right[i] += inRoom.right[i];
  }
  Room(score.roomTime).echo(inRoom, sound, factorOf(score.room));

  if (score.length > 0)
    for (auto* side : {&sound.left, &sound.right})
      foldInto(*side, samplesIn(score.length));
  level(sound, score.loudness);
  if (score.length > 0)
    beginSoftly(sound);
  else
    trim(sound);
  return sound;
}

}  // namespace ravelo
