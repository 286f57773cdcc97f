#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// One of the tones or noises that an instrument is made of. content/sounds/README.md tells what each number
// does; seconds, hertz and decibels.
struct Layer {
  enum class Source { SINE, TRIANGLE, SAW, SQUARE, STRING, NOISE };
  Source source = Source::SINE;
  double ratio = 1;  // to the pitch of the note
  double gain = 0, pan = 0;
  double rise = 0.002, fade = 0, release = 0.06;
  double cents = 0;
  double dropFrom = 0, dropTime = 0.05;
  double vibrato = 0, vibratoRate = 5;
  double flutter = 0, flutterDepth = 1;
  double fmRatio = 0, fmDepth = 1, fmFade = 0;
  double low = 0, lowFrom = 0, lowTime = 0.1;
  double high = 0;
  double width = 0.5;
  double mouth = 0;
};

struct Instrument {
  std::vector<Layer> layers;
  double pitch = 440;  // for "x"
  bool isDry = false;  // stays out of the room's echo
};

struct Note {
  const Instrument* instrument = nullptr;
  std::vector<double> pitches;  // it slides from one to the next
  double start = 0, length = 0;
  double gain = 0, pan = 0;
  double rise = 0, release = 0;  // 0: as the instrument wants
  std::string vowels;
};

// A recipe of content/sounds, read into notes.
struct Score {
  std::map<std::string, Instrument, std::less<>> instruments;
  std::vector<Note> notes;
  double length = 0;  // of a loop; 0: until the last note has faded
  double room = -15, roomTime = 0.8;
  double loudness = 0;
};

// The instruments that all share are read first. Complains with the number of the line.
Score readScore(std::string_view instruments, std::string_view recipe);

}  // namespace ravelo
