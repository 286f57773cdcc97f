/*
 * Runs the real packer as a separate program on content written into a temporary folder, then
 * judges it by what it prints and by the files it leaves. The three commands used are pack for
 * pictures and documents, check for the game's own content, and sounds for recipes. Most tests
 * write files, call run() or pack(), and compare the text; those that expect success go on to read
 * the result. Faults must be named with their file and, in recipes, with their line.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "base/Text.h"
#include "platform/assets/Pack.h"
#include "platform/assets/PixelCodec.h"
#include "platform/device/TestFolder.h"
#include "platform/files/Folder.h"
#include "platform/sound/MixerPlayer.h"

namespace ravelo {
namespace {

using testing::HasSubstr;

// Runs the packer over a small folder of content.
class PackerTest : public testing::Test {
 protected:
  // Takes a name relative to content/ and replaces a file that is already there, which lets the
  // fault tests reuse one name. Binary mode keeps line ends and the bytes of the broken PNG as
  // they are.
  void write(const std::string& name, std::string_view content) {
    const auto path = folder.path / "content" / name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
  }

  static std::string svg(std::string_view inside, int width = 8, int height = 8) {
    return "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" + std::to_string(width) + "\" height=\"" +
           std::to_string(height) + "\">" + std::string(inside) + "</svg>";
  }

  // What the packer says; "" when all went well.
  std::string run(const std::string& arguments) {
    // The cd makes the relative paths in the arguments, and so those in the complaints, start at
    // the test folder. popen() reads standard output alone, hence 2>&1 to catch the errors too.
    // Leak detection is off because its report would count as something said.
    const std::string command = "cd " + folder.path.string() +
                                " && ASAN_OPTIONS=detect_leaks=0 " BINARY_DIR "/tools/pack " + arguments +
                                " 2>&1";
    std::string said;
    auto* output = popen(command.c_str(), "r");
    for (int c = fgetc(output); c != EOF; c = fgetc(output))
      said += static_cast<char>(c);
    // Holds for good and bad runs alike: the packer exits with 0 exactly when it says nothing. A
    // failure without a message breaks this, and so does a warning with exit code 0.
    EXPECT_EQ(pclose(output) == 0, said.empty()) << said;
    return said;
  }
  std::string pack() { return run("pack out.pack cache content content/board"); }

  // Reads the out.pack of the last pack() and keeps its bytes in the fixture. If reading fails,
  // the expectation reports it and the test goes on with an empty Pack instead of dereferencing
  // nothing.
  Pack result() {
    std::ifstream stream(folder.path / "out.pack", std::ios::binary);
    bytes.assign(std::istreambuf_iterator<char>(stream), {});
    std::string problem;
    auto read = Pack::read(bytes, problem);
    EXPECT_EQ(problem, "");
    return read.value_or(Pack());
  }

  // Returns a reference into the given pack, which must therefore outlive it; a temporary pack
  // won't do. For an unknown name the test fails, and the static NONE keeps the reference valid.
  static const Pack::Picture& find(const Pack& pack, std::string_view name) {
    static const Pack::Picture NONE;
    const auto found = std::ranges::find(pack.pictures, name, &Pack::Picture::name);
    EXPECT_NE(found, pack.pictures.end()) << name;
    return found == pack.pictures.end() ? NONE : *found;
  }

  // Counts x and y from the corner of the cut picture, not of its frame. They may go past its
  // width or height to look at what surrounds it in the atlas; at() throws only outside the
  // atlas's pixels. Each call unpacks the whole atlas.
  static std::uint32_t pixel(const Pack& pack, const Pack::Picture& picture, int x, int y) {
    const auto& atlas = pack.atlases.at(static_cast<std::size_t>(picture.atlas));
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(atlas.width * atlas.height));
    EXPECT_TRUE(PixelCodec::unpack(atlas.pixels, pixels));
    return pixels.at(static_cast<std::size_t>((picture.y + y) * atlas.width + picture.x + x));
  }

  TestFolder folder;
  std::string bytes;
};

constexpr std::uint32_t RED = 0xFF0000FF, GREEN = 0xFF00FF00;  // alpha, blue, green, red

// Six pictures come from three drawings: {c} gives one for each member of the family (r and g),
// pair gives one, and {08-10} gives three. The drawing in shared/ gives none of its own, and
// notes.md becomes no document.
TEST_F(PackerTest, OneDrawingMakesManyPictures) {
  write("_families.json", R"({"c": {"r": {"skin": "#f00"}, "g": {"skin": "#0f0"}}})");
  write("shared/dot.svg", svg(R"(<rect width="4" height="4" fill="${skin}"/>)"));
  write("board/drop_{c}_idle.svg", svg(R"(<include src="shared/dot.svg" transform='translate(2 3)'/>)"));
  write("board/pair.svg", svg(R"(<include src="shared/dot.svg" with-c="g"/>)"));
  // t runs from 0 to 1 over the three frames, so the bar stands at x = 0, 3 and 6. The last one
  // ends at 8, the edge of the frame.
  write("board/move_{08-10}@1x.svg", svg(R"(<rect x="${mix(0, 6, t)}" width="2" height="8" fill="red"/>)"));
  write("board/table.json", "{ \"lives\": 5 }");
  write("board/notes.md", "for people");
  ASSERT_EQ(pack(), "");

  const auto pack = result();
  EXPECT_EQ(pack.pictures.size(), 6u);
  ASSERT_EQ(pack.documents.size(), 1u);
  EXPECT_EQ(pack.documents[0].content, "{\"lives\":5}");

  // Cut to what shows, with a clear pixel round it.
  const auto& red = find(pack, "drop_r_idle");
  // The dot covers x 2 to 6 and y 3 to 7. One clear pixel on each side moves the corner to (1, 2)
  // and makes it 6 by 6. Without @1x in the name the scale is 2.
  EXPECT_EQ(std::tie(red.offsetX, red.offsetY, red.width, red.height), std::tuple(1, 2, 6, 6));
  EXPECT_EQ(std::tie(red.frameWidth, red.frameHeight, red.scale), std::tuple(8, 8, 2));
  EXPECT_EQ(pixel(pack, red, 1, 1), RED);
  EXPECT_EQ(pixel(pack, red, 0, 0), 0u);
  EXPECT_EQ(pixel(pack, find(pack, "drop_g_idle"), 4, 4), GREEN);
  // This dot lies in the corner of its frame, where no clear pixel is put before it, so (0, 0) is
  // already coloured.
  EXPECT_EQ(pixel(pack, find(pack, "pair"), 0, 0), GREEN);

  // The bar at x = 0 has no room for a clear pixel and keeps offset 0; the one at x = 3 starts a
  // pixel earlier, at 2.
  EXPECT_EQ(find(pack, "move_08").offsetX, 0);
  EXPECT_EQ(find(pack, "move_09").offsetX, 2);
  const auto& last = find(pack, "move_10");
  EXPECT_EQ(last.scale, 1);
  // It touches the edge of its frame: there it goes on, so that tiles join without a seam.
  EXPECT_EQ(pixel(pack, last, last.width, 4), RED);
}

// Tries one fault at a time beside a good drawing. The cache folder stays between the rounds, so
// a.svg also has to be noticed as changed each time. The file is removed after its round, or its
// complaint would spoil the next one and the clean run at the end.
TEST_F(PackerTest, NamesTheFileThatIsWrong) {
  const std::string dot = R"(<rect width="4" height="4"/>)";
  const struct {
    std::string file, content, complaint;
  } faults[] = {
      {"a.svg", svg("<filter id='f'><feDropShadow/></filter>" + dot),
       "the filter primitive 'feDropShadow' is not drawn"},
      {"a.svg", svg("<rect width='4' height='4' fill='url(#light)'/>"), "nothing has the id 'light'"},
      {"a.svg", svg("<image href='/etc/passwd' width='4' height='4'/>"),
       "'/etc/passwd' is another file: use <include>"},
      {"a.svg", svg("<include src='../../x.svg'/>"),
       "in ../../x.svg: only drawings in shared/ can be included"},
      {"a.svg", svg("<include src='shared/self.svg'/>"), "includes itself"},
      {"a.svg", svg("<rect width='4' height='4' fill='ffd796'/>"), "'ffd796' is no colour like #ffd796"},
      {"a.svg", svg("<rect width='${wide}'/>"), "'wide' is neither a field nor a formula"},
      {"a.svg", svg("<rect x='9' width='4' height='4'/>"), "nothing of it shows"},
      {"a.svg", svg("<rect width='3000' height='4'/>", 3000),
       "is larger than an atlas: draw it in parts, or with fewer pixels (name@1x)"},
      {"a.svg", "<svg>\n<rect\n</svg>", "line 3: Error parsing start element tag"},
      {"a_{z}.svg", svg(dot), "_families.json has no family 'z'"},
      {"a.png", "\x89PNG and nothing more", "the picture is damaged"},
      {"a.json", "{\n\"lives\": }", "line 2: "},
      {"sub/dot.svg", svg(dot), "has the same name"},
  };
  write("shared/self.svg", svg(R"(<include src="shared/self.svg"/>)"));
  write("board/dot.svg", svg(dot));
  for (const auto& fault : faults) {
    write("board/" + fault.file, fault.content);
    const auto said = pack();
    EXPECT_THAT(said, testing::StartsWith("error: ")) << fault.complaint;
    EXPECT_THAT(said, HasSubstr("content/board/" + fault.file)) << fault.complaint;
    EXPECT_THAT(said, HasSubstr(fault.complaint));
    // One fault makes one line, without further errors that merely follow from it.
    EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
    std::filesystem::remove(folder.path / "content/board" / fault.file);
  }
  EXPECT_EQ(pack(), "");
}

// The game's own content, with a part of something forgotten in each file.
TEST_F(PackerTest, NamesWhatWasForgotten) {
  const struct {
    std::string file, before, after, complaint;
  } oversights[] = {
      {"data/game_data.json", "\"super_deal\": {", "\"weekend_sale\": {",
       "content/data/game_data.json: the promotion weekend_sale: it has no window, so nobody ever sees it"},
      {"data/game_data.json", "\"sells\": \"super_deal\"\n", "\"sells\": \"super_deals\"\n",
       "the promotion super_deal2: \"sells\" names the \"group\" of its products"},
      {"data/game_data.json", "\"levels_interval\": \"[5,~)\"", "\"levels_interval\": \"5-30\"",
       "the promotion invite_2: \"levels_interval\" looks like [5,20) or [30,~)"},
      {"data/game_data.json", "\"weekdays\"", "\"weekday\"",
       "the promotion invite_2: nothing reads \"weekday\""},
      {"data/products.json", "\"price\": 4.99", "\"price\": 5.99",
       "content/data/products.json: coins_pack_2: \"price\" and its currency in \"tier\" differ"},
      {"layouts/map_panels_right_h.json", "\"dialog_pattern\"", "\"dialog_patern\"",
       "content/layouts/map_panels_right_h.json: no pack has the picture dialog_patern"},
      {"texts/en.json", "LEVEL_COMPLETE_BATTLE", "LEVEL_COMPLETE_FIGHT",
       "GoalDialogs.cpp: asks for the text \"LEVEL_COMPLETE_BATTLE\""},
      {"pictures/world_4/world_4.json", "stop_21", "stop_20",
       "world_4.json: behind level 80 the road needs its barrier, stop_21"},
  };
  std::filesystem::copy(SOURCE_DIR "/content", folder.path / "content",
                        std::filesystem::copy_options::recursive);
  for (const char* other : {"de", "es", "fr", "it", "pt", "ru"})
    std::filesystem::remove(folder.path / "content/texts" / (std::string(other) + ".json"));
  // The check also reads the sources for the texts they ask for, as the complaint about
  // GoalDialogs.cpp shows, and looks for them in src beside content.
  std::filesystem::create_directory_symlink(SOURCE_DIR "/src", folder.path / "src");
  const std::string check = "check checked content " BINARY_DIR "/packs/*.pack " BINARY_DIR "/content/*.pack";
  // The untouched content must pass first, so that the complaints below come from the changes.
  ASSERT_EQ(run(check), "");
  const Folder content(folder.path / "content");
  for (const auto& [file, before, after, complaint] : oversights) {
    const std::string text = content.read(file).value();
    // Stops here when the game's content no longer has the passage; otherwise nothing would be
    // replaced and the missing complaint would mislead. Changes to one file add up, as each round
    // reads what the last one wrote.
    ASSERT_THAT(text, HasSubstr(before));
    content.write(file, Text::replaceAll(text, before, after));
  }
  content.write("texts/pl.json",
                R"({"tokens": {"SO_CLOSE_DESCRIPTION_COLLECTOR": "Jeszcze {O} {1}!", "PLYA": "Graj"}})");
  // One run has to report all the oversights together, not stop at the first.
  const std::string said = run(check);
  EXPECT_THAT(said, HasSubstr("content/texts/pl.json: \"SO_CLOSE_DESCRIPTION_COLLECTOR\" has other {...}"));
  EXPECT_THAT(said, HasSubstr("content/texts/pl.json: en.json has no \"PLYA\""));
  for (const auto& oversight : oversights)
    EXPECT_THAT(said, HasSubstr(oversight.complaint));
}

TEST_F(PackerTest, RecipesBecomeSounds) {
  const auto read = [&](const std::string& name) {
    std::ifstream stream(folder.path / "sounds/party" / name, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(stream), {});
  };
  write("_instruments.sound", "instrument bell\nsine 1 fade 2\ninstrument horn\nsaw 1 low 4\n");
  write("party/ding.sound", "each NOTE : C5 E5\nbell 0.1 : NOTE  # and its echo\n");
  // At tempo 120 a beat takes 0.5 seconds. Part a has two steps of one beat, and b fits beside it,
  // so a+b followed by a makes 4 beats: the 2 seconds expected below.
  write("party/dance.sound",
        "tempo 120\nloop\npart a\nhorn 1 : C4>E4 .\npart b\nbell 0.5 at 0.5 : - C5+G5!\nplay a+b a\n");
  ASSERT_EQ(run("sounds sounds cache content"), "");
  EXPECT_GT(read("ding1.mp3").size(), 1000u);
  EXPECT_NE(read("ding1.mp3"), read("ding2.mp3"));

  // A loop has no seam: it lasts as long as its beats, to the sample.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Notices notices;
  const auto player = MixerPlayer::open(notices);
  ASSERT_TRUE(player);
  const auto dance = player->decode(read("dance.mp3"));
  ASSERT_TRUE(dance);
  EXPECT_EQ(dance->seconds(), 2);
}

TEST_F(PackerTest, NamesTheLineThatIsWrongInARecipe) {
  write("_instruments.sound", "instrument bell\nsine 1 fade 0.2\n");
  const std::pair<std::string, std::string> faults[] = {
      {"", "it has no notes"},
      {"bell 0.1 : H5", "line 1: 'H5' is no note"},
      {"\ngong 0.1 : C5", "line 2: 'gong' is no instrument"},
      {"bell 0.1 gain : C5", "line 1: a number is missing after 'gain'"},
      {"bell 0 : C5", "line 1: a step takes time"},
      {"bell 1e9 : C5", "line 1: it takes too long"},
      {"part a\nbell 1 : C5 - -\nbell 1 : C5 -", "line 3: 2 beats don't fit into 3"},
      {"play a", "line 1: there is no part 'a'"},
  };
  for (const auto& [recipe, complaint] : faults) {
    write("party/ding.sound", recipe);
    EXPECT_EQ(run("sounds sounds cache content"), "error: content/party/ding.sound: " + complaint + "\n");
  }
}

}  // namespace
}  // namespace ravelo
