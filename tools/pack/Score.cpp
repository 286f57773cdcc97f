/*
 * Turns the text of a sound recipe into a Score, whose notes have their times in seconds. One
 * Reader takes first the shared instruments and then the recipe, so the second text builds on what
 * the first declared. Reading a line changes a setting, adds to an instrument or stores checked
 * notes in the current part. Only finish() performs the parts, so the tempo, swing and looseness
 * in force at the end of the text count for all notes, wherever they were written.
 */
#include "Score.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <optional>
#include <sstream>
#include <stdexcept>

#include "base/Text.h"

namespace ravelo {
namespace {

using Words = std::vector<std::string>;

constexpr double LONGEST = 600;  // seconds

[[noreturn]] void complain(const std::string& complaint) {
  throw std::runtime_error(complaint);
}

double numberOf(const std::string& word) {
  const double number = Text::toNumber(word);
  if (!std::isfinite(number)) complain("'" + word + "' is no number");
  return number;
}

double numberAt(const Words& words, std::size_t i) {
  if (i >= words.size()) complain("a number is missing");
  return numberOf(words[i]);
}

// C5, F#4, Bb3.
std::optional<double> frequencyOf(std::string_view note) {
  // Counted from the A of the same octave. An octave begins at C, so C to G lie below their A and
  // have negative values.
  constexpr int FROM_A[] = {0, 2, -9, -7, -5, -4, -2};  // A .. G in half tones
  if (note.size() < 2 || note.size() > 3 || note[0] < 'A' || note[0] > 'G') return {};
  const char octave = note.back(), sign = note.size() == 3 ? note[1] : ' ';
  if (octave < '0' || octave > '9' || (sign != ' ' && sign != '#' && sign != 'b')) return {};
  const int half = sign == '#' ? 1 : sign == 'b' ? -1 : 0;
  // A4 is 440 Hz and each octave doubles it. For C5 the exponent is -9 / 12 + 1 = 0.25, which
  // gives about 523 Hz.
  return 440 * std::exp2((FROM_A[note[0] - 'A'] + half) / 12.0 + octave - '4');
}

// A word and the fields that the numbers behind it set. Numbers that are left out keep what they are.
template <class Settings>
struct Option {
  std::string_view name;
  // Places that an option doesn't fill are null pointers; set() takes the first of them as the end
  // of what the option accepts.
  std::array<double Settings::*, 3> fields;
};

constexpr Option<Layer> LAYER_OPTIONS[] = {
    {"gain", {&Layer::gain}},
    {"pan", {&Layer::pan}},
    {"rise", {&Layer::rise}},
    {"fade", {&Layer::fade}},
    {"release", {&Layer::release}},
    {"cents", {&Layer::cents}},
    {"drop", {&Layer::dropFrom, &Layer::dropTime}},
    {"vibrato", {&Layer::vibrato, &Layer::vibratoRate}},
    {"flutter", {&Layer::flutter, &Layer::flutterDepth}},
    {"fm", {&Layer::fmRatio, &Layer::fmDepth, &Layer::fmFade}},
    {"low", {&Layer::low, &Layer::lowFrom, &Layer::lowTime}},
    {"high", {&Layer::high}},
    {"width", {&Layer::width}},
    {"mouth", {&Layer::mouth}},
};

// What stands before the notes of a line.
struct Manner {
  double at = 0, gain = 0, pan = 0, rise = 0, release = 0;
  // The step is in beats, and 0 means no echo. The gain is in decibels from one echo to the next;
  // "echo 0.5" alone keeps the -9.
  double echoStep = 0, echoGain = -9;
};
constexpr Option<Manner> MANNER_OPTIONS[] = {
    {"at", {&Manner::at}},           {"gain", {&Manner::gain}},
    {"pan", {&Manner::pan}},         {"rise", {&Manner::rise}},
    {"release", {&Manner::release}}, {"echo", {&Manner::echoStep, &Manner::echoGain}},
};

// Reads a name, then numbers until a word isn't one, which must be the next name. "fm 2 3 pan 0.5"
// sets fmRatio and fmDepth, leaves fmFade alone and goes on with pan.
template <class Settings, std::size_t COUNT>
void set(Settings& settings, const Option<Settings> (&options)[COUNT], const Words& words,
         std::size_t first) {
  for (std::size_t i = first; i < words.size();) {
    const auto option = std::ranges::find(options, words[i], &Option<Settings>::name);
    if (option == std::end(options)) complain("'" + words[i] + "' is no setting");
    std::size_t count = 0;
    for (++i; i < words.size() && !std::isnan(Text::toNumber(words[i])); ++i, ++count) {
      // The size is tested first, so that a fourth number doesn't read past the three fields.
      if (count == option->fields.size() || !option->fields[count])
        complain("'" + words[i] + "' is one number too many");
      settings.*option->fields[count] = numberOf(words[i]);
    }
    if (count == 0) complain("a number is missing after '" + std::string(option->name) + "'");
  }
}

// readLine() tries these words before the names of instruments, so an instrument called "saw"
// couldn't play notes.
constexpr std::pair<std::string_view, Layer::Source> SOURCES[] = {
    {"sine", Layer::Source::SINE},     {"triangle", Layer::Source::TRIANGLE}, {"saw", Layer::Source::SAW},
    {"square", Layer::Source::SQUARE}, {"string", Layer::Source::STRING},     {"noise", Layer::Source::NOISE},
};

// Some players are a little early or loud. Always the same ones, so that the same recipe makes the same
// sound.
class Looseness {
 public:
  double next() {  // -1 to 1
    // Relies on unsigned arithmetic wrapping at 2^32. The sequence depends on the number of calls,
    // so one more call anywhere changes the looseness of the notes after it.
    _state = _state * 1664525 + 1013904223;
    // The upper 24 bits give 0 to just below 2, less 1. The lower bits of such a generator repeat
    // soonest and are dropped.
    return (_state >> 8) / double(1 << 23) - 1;
  }

 private:
  std::uint32_t _state = 1;
};

class Reader {
 public:
  // Can be called for several texts in turn. Each starts outside any instrument and in the unnamed
  // part, with lines counted from 1, while instruments, parts and settings stay.
  void read(std::string_view text) {
    _instrument = nullptr;
    _part = &_parts[""];
    int number = 0;
    for (const auto line : Text::split(text, "\n")) {
      ++number;
      std::istringstream stream{std::string(line)};
      Words words{std::istream_iterator<std::string>(stream), {}};
      // A comment begins at a word that starts with #, so the sharp in F#4 doesn't begin one.
      words.erase(std::ranges::find_if(words, [](const auto& word) { return word.starts_with('#'); }),
                  words.end());
      try {
        if (!words.empty()) readLine(words);
      } catch (const std::runtime_error& error) {
        complain("line " + std::to_string(number) + ": " + error.what());
      }
    }
  }

  Score finish() {
    double beats = 0;
    // The unnamed part sounds once from the beginning, underneath the parts in _order: its length
    // isn't added to beats.
    perform({_parts[""]}, 0);
    for (const auto& together : _order)
      beats += perform(together, beats);
    if (_score.notes.empty()) complain("it has no notes");
    // 16 ordered beats at tempo 120 loop after 8 seconds. If nothing was ordered, the unnamed part
    // gives the length.
    if (_loops) _score.length = timeOf(beats > 0 ? beats : _parts[""].beats);
    // Notes point to instruments inside the map. Moving a std::map keeps its elements where they
    // are, so the pointers stay valid; a copied Score would still point into the first one.
    return std::move(_score);
  }

 private:
  struct Line {
    const Instrument* instrument;
    double step;
    Manner manner;
    std::string vowels;
    Words notes;

    // Rests and "." take a step too, so they count.
    double beats() const { return step * static_cast<double>(notes.size()); }
  };
  struct Part {
    std::vector<Line> lines;
    double beats = 0;
    // False only for the unnamed part, whose lines sound once and needn't fit into each other.
    bool repeats = false;
  };

  void readLine(const Words& words) {
    const auto& first = words[0];
    const auto source = std::ranges::find(SOURCES, first, &std::pair<std::string_view, Layer::Source>::first);
    if (source != std::end(SOURCES)) {
      if (!_instrument) complain("'" + first + "' belongs to an instrument");
      Layer layer;
      layer.source = source->second;
      layer.ratio = numberAt(words, 1);
      set(layer, LAYER_OPTIONS, words, 2);
      _instrument->layers.push_back(layer);
    } else if (first == "instrument") {
      startInstrument(words);
    } else if (first == "part") {
      if (words.size() != 2) complain("a part has a name");
      // A name used before continues that part. The pointer stays valid while the map grows.
      _part = &_parts[words[1]];
      _part->repeats = true;
    } else if (first == "play") {
      for (std::size_t i = 1; i < words.size(); ++i)
        addToOrder(words[i]);
    } else if (first == "loop") {
      _loops = true;
    } else if (first == "tempo") {
      _tempo = numberAt(words, 1);
      if (!(_tempo >= 1)) complain("too slow");
    } else if (first == "swing") {
      // The limits keep either half of a beat from shrinking to nothing.
      _swing = std::clamp(numberAt(words, 1), 0.1, 0.9);
    } else if (first == "loose") {
      _looseGain = numberAt(words, 1);
      if (words.size() > 2) _looseTime = numberAt(words, 2);
    } else if (first == "room") {
      _score.room = numberAt(words, 1);
      if (words.size() > 2) _score.roomTime = numberAt(words, 2);
    } else if (first == "loudness") {
      _score.loudness = numberAt(words, 1);
    } else {
      addNotes(words);
    }
  }

  void startInstrument(const Words& words) {
    if (words.size() < 2) complain("an instrument has a name");
    // Declaring a name again empties the same object in place, so a recipe can replace a shared
    // instrument, and lines already read play the new one.
    _instrument = &_score.instruments[words[1]];
    *_instrument = {};
    for (std::size_t i = 2; i < words.size(); ++i) {
      if (words[i] == "dry")
        _instrument->isDry = true;
      else
        _instrument->pitch = pitchOf(words[i], *_instrument);
    }
  }

  void addToOrder(const std::string& names) {
    auto& together = _order.emplace_back();
    for (const auto name : Text::split(names, "+")) {
      const auto part = _parts.find(name);
      if (part == _parts.end()) complain("there is no part '" + std::string(name) + "'");
      // A copy, so lines added to the part after this play line aren't heard in it.
      together.push_back(part->second);
    }
  }

  void addNotes(const Words& words) {
    const auto instrument = _score.instruments.find(words[0]);
    if (instrument == _score.instruments.end()) complain("'" + words[0] + "' is no instrument");
    const auto colon = std::ranges::find(words, ":");
    if (colon == words.end()) complain("notes stand behind a ':'");
    if (colon - words.begin() < 2) complain("the length of a step is missing");
    Line line{&instrument->second, numberOf(words[1]), {}, "a", {}};
    if (!(line.step > 0)) complain("a step takes time");

    Words manner(words.begin() + 2, colon);
    // Taken out before set(), because a word follows it and set() accepts only numbers.
    if (const auto say = std::ranges::find(manner, "say"); say != manner.end()) {
      if (say + 1 == manner.end()) complain("a word is missing after 'say'");
      line.vowels = say[1];
      manner.erase(say, say + 2);
    }
    set(line.manner, MANNER_OPTIONS, manner, 0);
    std::copy_if(colon + 1, words.end(), std::back_inserter(line.notes),
                 [](const std::string& word) { return word != "|"; });
    for (const auto& note : line.notes)
      notesOf(line, note);  // complains here, where the line is known
    // At least one note and a positive step make beats() greater than 0. The division below needs
    // that, and so does the repeating in perform(), which would otherwise never end.
    if (line.notes.empty()) complain("there are no notes");

    _part->beats = std::max(_part->beats, line.beats());
    if (timeOf(_part->beats) > LONGEST) complain("it takes too long");
    // In a part of 16 beats a further line of 4 fits four times, but one of 6 is refused. The
    // tolerance allows for steps such as 0.1, which binary numbers can't hold exactly.
    const auto times = _part->beats / line.beats();
    if (_part->repeats && std::abs(times - std::round(times)) > 1e-6)
      complain(Text::fromNumber(line.beats()) + " beats don't fit into " + Text::fromNumber(_part->beats));
    _part->lines.push_back(std::move(line));
  }

  static double pitchOf(std::string_view name, const Instrument& instrument) {
    if (name == "x") return instrument.pitch;
    const auto frequency = frequencyOf(name);
    if (!frequency) complain("'" + std::string(name) + "' is no note");
    return *frequency;
  }

  // "C4+E4>F4!" is two notes, one of them sliding, both played harder.
  static std::vector<Note> notesOf(const Line& line, std::string_view word) {
    std::vector<Note> notes;
    // A rest makes no note, nor does ".", which perform() counts towards the length of the note
    // before.
    if (word == "-" || word == ".") return notes;
    double gain = line.manner.gain;
    // The signs may be repeated and hold for the whole chord: "C4+E4!!" adds 8 decibels to both
    // notes.
    for (; word.ends_with('!') || word.ends_with(','); word.remove_suffix(1))
      gain += word.back() == '!' ? 4 : -6;
    for (const auto one : Text::split(word, "+")) {
      auto& note = notes.emplace_back();
      note.instrument = line.instrument;
      note.gain = gain;
      note.pan = line.manner.pan;
      note.rise = line.manner.rise;
      note.release = line.manner.release;
      note.vowels = line.vowels;
      for (const auto pitch : Text::split(one, ">"))
        note.pitches.push_back(pitchOf(pitch, *line.instrument));
    }
    return notes;
  }

  // Parts that sound together: the shorter ones are repeated until the longest is over.
  double perform(const std::vector<Part>& together, double start) {
    double beats = 0;
    for (const auto& part : together)
      beats = std::max(beats, part.beats);
    if (timeOf(start + beats) > LONGEST) complain("it takes too long");
    for (const auto& part : together)
      for (const auto& line : part.lines) {
        double from = 0;
        // A line sounds at least once. The small margin keeps a rounding error from starting one
        // more round at the very end.
        do {
          perform(line, start + from);
          from += line.beats();
        } while (part.repeats && from < beats - 1e-6);
      }
    return beats;
  }

  void perform(const Line& line, double start) {
    for (std::size_t i = 0; i < line.notes.size(); ++i) {
      std::size_t steps = 1;
      // With steps of half a beat, "C4 . . E4" holds C4 for 1.5 beats and starts E4 there.
      while (i + steps < line.notes.size() && line.notes[i + steps] == ".")
        ++steps;
      const double beat = start + line.manner.at + line.step * static_cast<double>(i);
      for (auto& note : notesOf(line, line.notes[i])) {
        note.gain += _looseGain * _looseness.next();
        // The looseness adds between 0 and twice _looseTime, so a positive one only makes notes
        // late, not early.
        note.start = timeOf(beat) + _looseTime * (1 + _looseness.next());
        // Taken as a difference of two times, so swing changes lengths as well as starts.
        note.length = timeOf(beat + line.step * static_cast<double>(steps)) - timeOf(beat);
        _score.notes.push_back(note);
        if (line.manner.echoStep > 0) addEchoes(note, beat, line.manner);
      }
    }
  }

  // The note is a copy that changes from echo to echo, so the gains add up: -9 makes the four
  // echoes 9, 18, 27 and 36 decibels quieter. The least step is 1 decibel.
  void addEchoes(Note note, double beat, const Manner& manner) {
    constexpr int ECHOES = 4;
    constexpr double SIDE = 0.5;
    // Keeps the looseness of the note, so its echoes lag behind their beats as much as it does.
    const double late = note.start - timeOf(beat);
    for (int i = 1; i <= ECHOES; ++i) {
      note.start = timeOf(beat + i * manner.echoStep) + late;
      note.gain += std::min(manner.echoGain, -1.0);
      note.pan = i % 2 == 1 ? SIDE : -SIDE;
      _score.notes.push_back(note);
    }
  }

  // Swing moves the middle of each beat.
  double timeOf(double beat) const {
    const double whole = std::floor(beat), rest = beat - whole;
    // With swing 0.6 at tempo 120, beat 2.5 becomes 2.6 and falls at 1.3 seconds instead of 1.25.
    // Whole beats stay where they are.
    const double swung = rest < 0.5 ? rest * 2 * _swing : _swing + (rest - 0.5) * 2 * (1 - _swing);
    return (whole + swung) * 60 / _tempo;
  }

  Score _score;
  std::map<std::string, Part, std::less<>> _parts;
  std::vector<std::vector<Part>> _order;
  Instrument* _instrument = nullptr;
  Part* _part = nullptr;
  bool _loops = false;
  double _tempo = 60, _swing = 0.5;
  double _looseGain = 0, _looseTime = 0;
  Looseness _looseness;
};

}  // namespace

// Both texts count their lines from 1, so the added words tell an error in the shared instruments
// from one in the recipe.
Score readScore(std::string_view instruments, std::string_view recipe) {
  Reader reader;
  try {
    reader.read(instruments);
  } catch (const std::runtime_error& error) {
    complain(std::string("in the instruments, ") + error.what());
  }
  reader.read(recipe);
  return reader.finish();
}

}  // namespace ravelo
