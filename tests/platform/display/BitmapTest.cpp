/*
 * Sends bitmaps through PNG and JPEG and back, and checks that headers claiming too much are
 * refused. Files are made by the bitmap itself, by SDL_image or by hand, and all go through
 * Bitmap::decode(), whose result is empty when it fails.
 */
#include <SDL.h>
#include <SDL_image.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/graphics/Bitmap.h"

namespace ravelo {
namespace {

std::string readFile(const std::filesystem::path& path) {
  std::ostringstream content;
  content << std::ifstream(path, std::ios::binary).rdbuf();
  return content.str();
}

TEST(Bitmap, SurvivesAFile) {
  Bitmap bitmap(3, 2);
  bitmap.fill(0xFF8000, 0.5);
  // All four channels at once: one opaque white pixel.
  std::fill_n(bitmap.at(2, 1), 4, std::uint8_t(255));
  // The process id keeps test runs side by side from sharing a file.
  const auto path = std::filesystem::temp_directory_path() / ("bitmap" + std::to_string(getpid()) + ".png");
  ASSERT_TRUE(bitmap.savePng(path));
  const std::string file = readFile(path);
  std::filesystem::remove(path);

  const auto again = Bitmap::decode(file);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->width(), 3);
  EXPECT_EQ(again->height(), 2);
  EXPECT_EQ(again->at(0, 0)[3], 128);
  // Green is 0x80, but 64 at half opacity: the colours are stored multiplied by alpha.
  EXPECT_NEAR(again->at(0, 0)[1], 64, 1);
  EXPECT_EQ(again->colorAt(2, 1), WHITE);

  // Damaged anywhere it may fail or differ, but no more than that.
  for (const std::size_t part : {2, 3, 5, 8})
    Bitmap::decode(file.substr(0, file.size() / part));
}

TEST(Bitmap, ReadsPhotos) {
  Bitmap photo(64, 48);
  photo.fill(0x3366CC);
  // The surface borrows the photo's pixels and does not free them, so the photo has to outlive it.
  const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
      SDL_CreateRGBSurfaceWithFormatFrom(photo.pixels(), 64, 48, 32, 64 * 4, SDL_PIXELFORMAT_RGBA32),
      SDL_FreeSurface);
  std::string file(100'000, '\0');
  SDL_RWops* stream = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
  ASSERT_EQ(IMG_SaveJPG_RW(surface.get(), stream, 0, 95), 0);
  // The position after writing is the size of the file; the rest of the buffer goes.
  file.resize(static_cast<std::size_t>(SDL_RWtell(stream)));
  SDL_RWclose(stream);

  const auto again = Bitmap::decode(file);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->height(), 48);
  // JPEG loses a little, so the blue is only near.
  EXPECT_NEAR(again->at(30, 20)[2], 0xCC, 4);
}

TEST(Bitmap, BelievesNoHugeHeader) {
  // These strings contain zeros, so each needs its length.
  const std::string end("\0\0\0\0\0\0\0\0IEND\0\0\0\0", 16);
  // 65535 pixels each way.
  std::string png("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\xFF\xFF\0\0\xFF\xFF\x08\x06\0\0\0", 29);
  EXPECT_FALSE(Bitmap::decode(png + end));
  // 8192 each way would still be 268 MB at four bytes a pixel.
  std::string wide("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\x20\0\0\0\x20\0\x08\x06\0\0\0", 29);
  EXPECT_FALSE(Bitmap::decode(wide + end));
  std::string jpeg("\xFF\xD8\xFF\xC0\0\x11\x08\xFF\xFF\xFF\xFF\x03", 12);
  EXPECT_FALSE(Bitmap::decode(jpeg + std::string(100, '\0')));
  // A part that promises two gigabytes would keep the decoder busy for as long as these take.
  std::string promise(
      "\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\x08\x06\0\0\0\0\0\0\0\x7F\xFF\xFF\xFFtEXt", 41);
  EXPECT_FALSE(Bitmap::decode(promise + end));
  EXPECT_FALSE(Bitmap::decode("GIF89a"));
  EXPECT_FALSE(Bitmap::decode(""));
}

}  // namespace
}  // namespace ravelo
