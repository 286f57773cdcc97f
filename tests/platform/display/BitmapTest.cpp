#include <gtest/gtest.h>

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
  std::fill_n(bitmap.at(2, 1), 4, std::uint8_t(255));
  const auto path = std::filesystem::temp_directory_path() / ("bitmap" + std::to_string(getpid()) + ".png");
  ASSERT_TRUE(bitmap.savePng(path));
  const std::string file = readFile(path);
  std::filesystem::remove(path);

  const auto again = Bitmap::decode(file);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->width(), 3);
  EXPECT_EQ(again->height(), 2);
  EXPECT_EQ(again->at(0, 0)[3], 128);
  EXPECT_NEAR(again->at(0, 0)[1], 64, 1);
  EXPECT_EQ(again->colorAt(2, 1), WHITE);

  // Damaged anywhere it may fail or differ, but no more than that.
  for (std::size_t length = 0; length < file.size(); length += 3)
    Bitmap::decode(file.substr(0, length));
}

TEST(Bitmap, BelievesNoHugeHeader) {
  std::string png("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\xFF\xFF\0\0\xFF\xFF\x08\x06\0\0\0", 29);
  EXPECT_FALSE(Bitmap::decode(png + std::string(100, 'x')));
  std::string jpeg("\xFF\xD8\xFF\xC0\0\x11\x08\xFF\xFF\xFF\xFF\x03", 12);
  EXPECT_FALSE(Bitmap::decode(jpeg + std::string(100, '\0')));
  EXPECT_FALSE(Bitmap::decode("GIF89a"));
  EXPECT_FALSE(Bitmap::decode(""));
}

}  // namespace
}  // namespace ravelo
