/*
 * Makes an MP3 of each sound in a folder, and a list of their names. makeSounds() first goes
 * through the files: recordings are copied, while recipesIn() expands recipes into one or more
 * texts. After the list is written, the recipes are made in parallel, each passing through
 * readScore(), perform() and mp3Of() unless the cache supplies the bytes.
 */
#include "Sounds.h"

#include <lame/lame.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "Files.h"
#include "Score.h"
#include "Synthesizer.h"
#include "base/Text.h"

namespace ravelo {
namespace {

namespace fs = std::filesystem;

// Raise it when the same recipe sounds different.
constexpr std::string_view CACHE_KIND = "sounds-5";
constexpr std::string_view INSTRUMENTS = "_instruments.sound";

// Both channels must have the same number of samples, as only that of the left one is passed to
// lame.
std::string mp3Of(const StereoSound& sound) {
  const std::unique_ptr<lame_global_flags, int (*)(lame_global_flags*)> encoder(lame_init(), lame_close);
  const auto flags = encoder.get();
  lame_set_in_samplerate(flags, StereoSound::RATE);
  lame_set_out_samplerate(flags, StereoSound::RATE);
  lame_set_VBR(flags, vbr_default);
  lame_set_VBR_quality(flags, 4);
  if (lame_init_params(flags) < 0) throw std::runtime_error("lame can't begin");

  constexpr std::size_t SPARE = 7200;  // what lame may still hold back
  const auto samples = sound.left.size();
  // Lame may need 5/4 bytes a sample plus 7200 for encoding, and up to 7200 more for the flush.
  std::vector<unsigned char> bytes(samples * 5 / 4 + 2 * SPARE);
  const int most = static_cast<int>(bytes.size());
  const int written = lame_encode_buffer_ieee_float(flags, sound.left.data(), sound.right.data(),
                                                    static_cast<int>(samples), bytes.data(), most);
  const int rest = written < 0 ? -1 : lame_encode_flush(flags, bytes.data() + written, most - written);
  if (rest < 0) throw std::runtime_error("lame can't go on");
  bytes.resize(static_cast<std::size_t>(written + rest));
  // The first frame tells players where the sound really begins and ends; loops need it.
  lame_get_lametag_frame(flags, bytes.data(), bytes.size());
  return {bytes.begin(), bytes.end()};
}

struct Recipe {
  fs::path file, sound;  // the sound's path has no ending yet
  std::string text;
};

// "each NOTE : C5 E5 G5" makes three numbered sounds, with another word for NOTE in each.
std::vector<Recipe> recipesIn(const fs::path& file, const fs::path& sound) {
  const auto source = readFile(file);
  std::string text;
  std::vector<std::vector<std::string>> rows;
  for (const auto line : Text::split(source, "\n")) {
    std::istringstream stream{std::string(line)};
    std::vector<std::string> words{std::istream_iterator<std::string>(stream), {}};
    if (!words.empty() && words[0] == "each")
      rows.push_back(std::move(words));
    else
      text.append(line);
    // Added for "each" lines too, which leaves them as empty lines, so that the line numbers in
    // complaints match the file.
    text += '\n';
  }
  if (rows.empty()) return {{file, sound, text}};

  constexpr std::size_t FIRST = 3;
  std::vector<Recipe> recipes;
  for (std::size_t i = FIRST; i < rows[0].size(); ++i) {
    auto& recipe = recipes.emplace_back(Recipe{file, sound, text});
    // Appends to the file name without a separator: pop becomes pop1, pop2 and so on.
    recipe.sound += std::to_string(i - FIRST + 1);
    for (const auto& row : rows) {
      // The sizes are compared first; as the first row has at least four words here, row[2] then
      // exists.
      if (row.size() != rows[0].size() || row[2] != ":")
        throw std::runtime_error("write 'each NAME : WORD...', with equally many words in each such line");
      // Rows are applied in turn, so a later name is also looked for in the words that earlier
      // rows put in.
      recipe.text = Text::replaceAll(recipe.text, row[1], row[i]);
    }
  }
  return recipes;
}

}  // namespace

void makeSounds(std::span<const std::string> arguments) {
  const fs::path out = arguments[0], folder = arguments[2];
  const Cache cache(arguments[1]);
  const auto instruments = fs::exists(folder / INSTRUMENTS) ? readFile(folder / INSTRUMENTS) : "";

  std::vector<Recipe> recipes;
  // Sorted and without duplicates, so the list doesn't depend on the order in which files are
  // found.
  std::set<std::string> names;
  for (const auto& file : filesBelow(folder))
    naming(file, [&] {
      const auto name = fs::relative(file, folder).replace_extension();
      const auto sound = out / name;
      if (file.extension() == ".mp3") {  // a recording
        // Both would write the same .mp3.
        if (fs::exists(fs::path(file).replace_extension(".sound")))
          throw std::runtime_error("there is a recipe of the same name");
        names.insert(name);
        return writeFile(sound.string() + ".mp3", readFile(file));
      }
      if (file.extension() != ".sound")
        throw std::runtime_error("is neither a .sound recipe nor an .mp3 recording");
      std::ranges::move(recipesIn(file, sound), std::back_inserter(recipes));
    });

  std::string list;
  for (const auto& recipe : recipes)
    names.insert(fs::relative(recipe.sound, out));
  for (const auto& name : names)
    list += (list.empty() ? "" : "\n") + name;
  writeFile(out.string() + ".list", list);

  // From here on recipes and instruments are only read, and each call writes the file of its own
  // recipe.
  inParallel(recipes.size(), [&](std::size_t i) {
    const auto& recipe = recipes[i];
    naming(recipe.file, [&] {
      const auto make = [&] { return mp3Of(perform(readScore(instruments, recipe.text))); };
      // The zero byte marks where the instruments end, so that text moved from one to the other
      // gives another key. A change to the shared instruments gives every recipe a new key.
      const auto bytes = cache.get(CACHE_KIND, instruments + '\0' + recipe.text, make);
      writeFile(recipe.sound.string() + ".mp3", bytes);
    });
  });
}

}  // namespace ravelo
