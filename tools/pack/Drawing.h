#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "Files.h"
#include "Template.h"

namespace ravelo {

// Pixels in memory: 0xAABBGGRR, colours multiplied by their alpha.
struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> data;

  std::uint32_t at(int x, int y) const { return data[static_cast<std::size_t>(y) * width + x]; }
  std::uint32_t& at(int x, int y) { return data[static_cast<std::size_t>(y) * width + x]; }
};

// A picture as the packer handles it: without its empty margins.
struct Drawing {
  // Pixels round each picture in an atlas, so that none sees its neighbour when it is drawn small.
  static constexpr int BORDER = 2;

  std::string name;
  std::filesystem::path file;
  double scale = 2;  // pixels for a layout unit
  Pixels pixels;
  int offsetX = 0, offsetY = 0, frameWidth = 0,
      frameHeight = 0;  // the whole picture's size, and where this lies
};

// Draws the pictures of a folder: SVG, PNG and JPEG files. "name@1x.svg" holds one pixel for a layout unit,
// where 2 are usual.
class Artist {
 public:
  // The root holds _families.json, and shared drawings that others include:
  // <include src="shared/pig.svg" with-c="r" transform="scale(.5)"/>
  Artist(std::filesystem::path root, const Cache& cache);

  static bool canDraw(const std::filesystem::path& file);
  // In parallel, in the order of the files.
  std::vector<Drawing> draw(const std::vector<std::filesystem::path>& files) const;

 private:
  Drawing drawOne(const std::filesystem::path& file, const Variant& variant, double scale) const;

  std::filesystem::path _root;
  const Cache& _cache;
  Value _families;
};

}  // namespace ravelo
