#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// The contents of a .pack file: pictures cut from atlases, and documents.
//
// Reading a pack looks at its index alone and copies no content: all views point into the bytes that were
// read, which must outlive them. Pixels are unpacked one atlas at a time, on any thread, by PixelCodec.
//
// The file: "RAVP", the version, the length of the index, the index, then the contents in the order of the
// index. Numbers are little-endian.
struct Pack {
  struct Atlas {
    int width = 0, height = 0;
    std::string_view pixels;
  };

  // Transparent borders are cut off: the stored rectangle shows at an offset within the frame, the size
  // that the picture was drawn in. All in pixels, of which "scale" make one layout unit.
  struct Picture {
    std::string name;
    int atlas = 0;
    int x = 0, y = 0, width = 0, height = 0;
    int offsetX = 0, offsetY = 0, frameWidth = 0, frameHeight = 0;
    double scale = 2;  // kept to 1/256
  };
  // Art with so few pixels a unit hardly ever shows smaller than it is. It has atlases of its own, which keep
  // no smaller copies in memory.
  static bool isSoft(double scale) { return scale <= 1.5; }

  enum class DocumentKind { JSON, XML, BYTES };
  struct Document {
    std::string name;
    DocumentKind kind = DocumentKind::BYTES;
    std::string_view content;
  };

  std::vector<Atlas> atlases;
  std::vector<Picture> pictures;
  std::vector<Document> documents;

  static constexpr int MAX_ATLAS_SIZE = 2048;
  static bool isPack(std::string_view bytes);
  // None for a pack that is damaged, cut short or of another version; the problem then says which.
  static std::optional<Pack> read(std::string_view bytes, std::string& problem);
  std::string write() const;
};

}  // namespace ravelo
