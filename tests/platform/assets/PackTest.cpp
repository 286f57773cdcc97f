/*
 * Checks that PixelCodec and Pack give back what was put in and refuse what is damaged. Pixels go
 * through pack() and unpack(), whole packs through write() and read(). The damage tests take a
 * pack built into the program and cut it short or overwrite some bytes. The random generators have
 * fixed seeds, so a failure comes back on the next run.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>

#include "embedded/toplayer.h"
#include "platform/assets/Pack.h"
#include "platform/assets/PixelCodec.h"
#include "platform/graphics/Bitmap.h"

namespace ravelo {
namespace {

TEST(PixelCodecTest, ReturnsEveryPixel) {
  std::mt19937 random(7);
  std::vector<std::uint32_t> noise(50000), fade, runs;
  for (auto& pixel : noise)
    pixel = random();
  // Each grey holds for 200 pixels while the lowest four bits count up, so neighbours are close
  // but not equal.
  for (std::uint32_t i = 0; i < 60000; ++i)
    fade.push_back((i / 200 % 256) * 0x01010101u + (i & 15));
  for (const std::size_t length : {1, 31, 32, 33, 34, 65568, 65569, 200000}) {
    runs.push_back(random());
    runs.insert(runs.end(), length, runs.back());
    runs.insert(runs.end(), length, 0);
  }
  for (const auto& pixels : {noise, fade, runs, {}, std::vector<std::uint32_t>{0}}) {
    const auto packed = PixelCodec::pack(pixels);
    std::vector<std::uint32_t> unpacked(pixels.size(), 0xDEADBEEF);
    ASSERT_TRUE(PixelCodec::unpack(packed, unpacked));
    ASSERT_EQ(unpacked, pixels);
    EXPECT_FALSE(PixelCodec::unpack(packed.substr(0, packed.size() / 2), unpacked));

    // unpack() wants a target of exactly the packed length: one pixel more or one fewer is
    // refused. An empty picture can't have one fewer, as size() - 1 would wrap round.
    unpacked.push_back(0);
    EXPECT_FALSE(PixelCodec::unpack(packed, unpacked));
    if (pixels.empty()) continue;
    unpacked.resize(pixels.size() - 1);
    EXPECT_FALSE(PixelCodec::unpack(packed, unpacked));
  }
}

TEST(PackTest, ReadsWhatItWrote) {
  Pack written;
  written.atlases = {{2048, 1, "pixels"}, {1, 2048, ""}};
  written.pictures = {{"Boom_00", 0, 3, 0, 100, 1, 5, 9, 200, 300, 0.25}, {"", 1, 0, 0, 1, 1, 0, 0, 1, 1, 2}};
  written.documents = {{"world_1", Pack::DocumentKind::JSON, "{}"}, {"raw", Pack::DocumentKind::BYTES, ""}};
  const auto bytes = written.write();
  std::string problem;
  const auto read = Pack::read(bytes, problem);
  ASSERT_TRUE(read) << problem;
  EXPECT_EQ(read->write(), bytes);
  EXPECT_EQ(read->pictures[0].name, "Boom_00");
  EXPECT_EQ(read->pictures[0].frameHeight, 300);
  EXPECT_EQ(read->pictures[0].scale, 0.25);
  EXPECT_EQ(read->atlases[0].pixels, "pixels");
  EXPECT_EQ(read->documents[0].content, "{}");
}

TEST(PackTest, TellsWhatIsWrongWithADamagedPack) {
  const std::string whole(embedded::toplayer);
  std::string problem;
  ASSERT_TRUE(Pack::read(whole, problem)) << problem;
  // Goes byte by byte up to 50, then about 2% further each time, which tries short beginnings
  // closely and keeps the number of reads small.
  for (std::size_t length = 0; length < whole.size(); length += 1 + length / 50) {
    problem.clear();
    EXPECT_FALSE(Pack::read(whole.substr(0, length), problem));
    EXPECT_FALSE(problem.empty());
  }
  EXPECT_FALSE(Pack::read(whole + "x", problem));

  // Whatever a broken index says, nothing reads or writes outside the pack.
  std::mt19937 random(11);
  for (int i = 0; i < 400; ++i) {
    auto broken = whole;
    // The damage falls into the first 6000 bytes. The pack must be at least that long, as the
    // index isn't checked.
    for (int bytes = 0; bytes < 4; ++bytes)
      broken[random() % 6000] = static_cast<char>(random());
    const auto pack = Pack::read(broken, problem);
    if (!pack || pack->atlases.empty()) continue;
    if (i % 20 == 0) {
      const auto& atlas = pack->atlases[0];
      std::vector<std::uint32_t> pixels(static_cast<std::size_t>(atlas.width) *
                                        static_cast<std::size_t>(atlas.height));
      // The result doesn't matter, since damaged pixels may still unpack.
      PixelCodec::unpack(atlas.pixels, pixels);
    }
    for (const auto& picture : pack->pictures)
      ASSERT_LE(picture.x + picture.width, pack->atlases[static_cast<std::size_t>(picture.atlas)].width);
  }
}

}  // namespace
}  // namespace ravelo
