#include "Sounds.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "Files.h"
#include "base/Text.h"

extern char** environ;

namespace ravelo {
namespace {

namespace fs = std::filesystem;
using Words = std::vector<std::string>;

constexpr std::string_view CACHE_KIND = "sounds-1";

// Never by way of a shell.
void run(const Words& command) {
  std::vector<char*> arguments;
  for (const auto& word : command)
    arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0)
    throw std::runtime_error(command[0] + " can't be started");
  waitpid(process, &status, 0);
  if (status != 0) throw std::runtime_error(command[0] + " refused the recipe");
}

Words wordsOf(const std::string& text) {
  std::istringstream stream(text);
  return {std::istream_iterator<std::string>(stream), {}};
}

// C5, F#4, Bb3; 0 for anything else.
double frequencyOf(std::string_view note) {
  constexpr int FROM_A[] = {0, 2, -9, -7, -5, -4, -2};  // A .. G in half tones
  if (note.size() < 2 || note.size() > 3 || note[0] < 'A' || note[0] > 'G') return 0;
  const char octave = note.back(), sign = note.size() == 3 ? note[1] : ' ';
  if (octave < '0' || octave > '9' || (sign != ' ' && sign != '#' && sign != 'b')) return 0;
  const int half = sign == '#' ? 1 : sign == 'b' ? -1 : 0;
  return 440 * std::exp2((FROM_A[note[0] - 'A'] + half) / 12.0 + octave - '4');
}

// "C5:G5", a slide, becomes "523.25:783.99".
std::string withFrequencies(std::string_view word) {
  std::vector<std::string> parts;
  for (const auto part : Text::split(word, ":")) {
    const double frequency = frequencyOf(part);
    parts.push_back(frequency > 0 ? Text::fixed(frequency, 2) : std::string(part));
  }
  return Text::join(parts, ":");
}

class Recipe {
 public:
  explicit Recipe(const std::string& text) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
      const auto words = wordsOf(line);
      if (!words.empty() && !words[0].starts_with('#')) add(words);
    }
    if (_voices.empty()) throw std::runtime_error("the recipe has no voice");
  }

  std::string play(const fs::path& folder) const {
    const auto mix = (folder / "mix.wav").string(), sound = (folder / "sound.mp3").string();
    Words mixing{"sox", "-V1"};
    if (_voices.size() > 1) mixing.push_back("-m");
    for (std::size_t i = 0; i < _voices.size(); ++i) {
      const auto file = (folder / (std::to_string(i) + ".wav")).string();
      Words voice{"sox", "-V1", "-n", "-r", "44100", "-c", "2", "-e", "floating-point", "-b", "32", file};
      voice.insert(voice.end(), _voices[i].begin(), _voices[i].end());
      run(voice);
      mixing.insert(mixing.end(), {"-v", "1", file});
    }
    mixing.insert(mixing.end(), {"-e", "signed-integer", "-b", "16", mix, "gain", "-n", "-3"});
    mixing.insert(mixing.end(), _all.begin(), _all.end());
    run(mixing);
    run({"lame", "--silent", "-V", "4", mix, sound});
    return readFile(sound);
  }

 private:
  void add(Words words) {
    const auto kind = words[0];
    words.erase(words.begin());
    double step = 0, start = 0;
    if (kind == "notes") step = takeNumber(words);
    if (!words.empty() && words[0] == "at") {
      words.erase(words.begin());
      start = takeNumber(words);
    }
    if (kind == "voice")
      addVoice(words, start);
    else if (kind == "notes")
      addNotes(words, start, step);
    else if (kind == "all")
      for (const auto& word : words)
        _all.push_back(word);
    else
      throw std::runtime_error("'" + kind + "' is neither voice, notes nor all");
  }

  static double takeNumber(Words& words) {
    const double number = words.empty() ? NAN : Text::toNumber(words[0]);
    if (!(number >= 0)) throw std::runtime_error("a number of seconds is missing");
    words.erase(words.begin());
    return number;
  }

  void addNotes(const Words& words, double start, double step) {
    const auto colon = std::ranges::find(words, ":");
    if (colon == words.end()) throw std::runtime_error("notes stand behind a ':'");
    for (auto note = colon + 1; note != words.end(); ++note, start += step) {
      if (*note == "-") continue;
      Words voice(words.begin(), colon);
      for (auto& word : voice)
        word = Text::replaceAll(word, "NOTE", *note);
      addVoice(voice, start);
    }
  }

  void addVoice(Words words, double start) {
    for (auto& word : words)
      word = withFrequencies(word);
    if (start > 0) words.insert(words.end(), {"pad", Text::fixed(start, 4)});
    _voices.push_back(std::move(words));
  }

  std::vector<Words> _voices;
  Words _all;
};

std::string make(const std::string& recipe) {
  auto folder = (fs::temp_directory_path() / "ravelo-sound-XXXXXX").string();
  if (!mkdtemp(folder.data())) throw std::runtime_error("no folder for temporary files");
  struct Cleaner {
    fs::path folder;
    ~Cleaner() {
      std::error_code ignored;
      fs::remove_all(folder, ignored);
    }
  } const cleaner{folder};
  return Recipe(recipe).play(folder);
}

}  // namespace

void makeSounds(std::span<const std::string> arguments) {
  const fs::path out = arguments[0], folder = arguments[2];
  const Cache cache(arguments[1]);
  const auto files = filesBelow(folder);
  inParallel(files.size(), [&](std::size_t i) {
    const auto& file = files[i];
    naming(file, [&] {
      if (file.extension() != ".sound") throw std::runtime_error("is no .sound recipe");
      const auto recipe = readFile(file);
      const auto sound = cache.get(CACHE_KIND, recipe, [&] { return make(recipe); });
      writeFile((out / fs::relative(file, folder)).replace_extension(".mp3"), sound);
    });
  });
}

}  // namespace ravelo
