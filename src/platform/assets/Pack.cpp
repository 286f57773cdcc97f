#include "platform/assets/Pack.h"

#include <cmath>
#include <cstdint>

namespace ravelo {
namespace {

constexpr std::string_view MAGIC = "RAVP";
constexpr std::uint32_t VERSION = 1;
constexpr std::size_t HEADER_SIZE = 12;
constexpr int MAX_FRAME_SIZE = 1 << 14;
constexpr double SCALE_STEPS = 256;

void put16(std::string& out, int number) {
  out += static_cast<char>(number);
  out += static_cast<char>(number >> 8);
}

void put32(std::string& out, std::size_t number) {
  put16(out, static_cast<int>(number & 0xFFFF));
  put16(out, static_cast<int>(number >> 16 & 0xFFFF));
}

void putText(std::string& out, std::string_view text) {
  put16(out, static_cast<int>(text.size()));
  out += text;
}

// Reads the index. Past its end everything is 0, and isGood() tells.
class Reader {
 public:
  Reader(std::string_view index, std::string_view contents) : _index(index), _contents(contents) {}

  bool isGood() const { return _good; }
  bool isAtEnd() const { return _index.empty() && _contents.empty(); }

  int number16() {
    const auto bytes = take(_index, 2);
    return bytes.empty() ? 0 : byte(bytes, 0) | byte(bytes, 1) << 8;
  }
  std::uint32_t number32() {
    const auto low = static_cast<std::uint32_t>(number16());
    return low | static_cast<std::uint32_t>(number16()) << 16;
  }
  std::string_view text() { return take(_index, static_cast<std::size_t>(number16())); }
  // The next of the contents behind the index.
  std::string_view content() { return take(_contents, number32()); }

 private:
  static int byte(std::string_view bytes, std::size_t place) {
    return static_cast<unsigned char>(bytes[place]);
  }

  std::string_view take(std::string_view& from, std::size_t length) {
    if (!_good || length > from.size()) {
      _good = false;
      return {};
    }
    const auto taken = from.substr(0, length);
    from.remove_prefix(length);
    return taken;
  }

  std::string_view _index, _contents;
  bool _good = true;
};

bool isInside(int start, int length, int limit) {
  return length > 0 && start + length <= limit;
}

bool isSound(const Pack::Picture& picture, const std::vector<Pack::Atlas>& atlases) {
  if (picture.atlas >= static_cast<int>(atlases.size())) return false;
  const auto& atlas = atlases[static_cast<std::size_t>(picture.atlas)];
  return isInside(picture.x, picture.width, atlas.width) &&
         isInside(picture.y, picture.height, atlas.height) && picture.frameWidth <= MAX_FRAME_SIZE &&
         picture.frameHeight <= MAX_FRAME_SIZE &&
         isInside(picture.offsetX, picture.width, picture.frameWidth) &&
         isInside(picture.offsetY, picture.height, picture.frameHeight) && picture.scale > 0;
}

}  // namespace

bool Pack::isPack(std::string_view bytes) {
  return bytes.starts_with(MAGIC);
}

std::optional<Pack> Pack::read(std::string_view bytes, std::string& problem) {
  const auto fail = [&problem](std::string_view what) {
    problem = what;
    return std::nullopt;
  };
  if (!isPack(bytes)) return fail("this is no pack");
  if (bytes.size() < HEADER_SIZE) return fail("the pack is cut short");
  Reader header(bytes.substr(MAGIC.size(), HEADER_SIZE - MAGIC.size()), {});
  const auto version = header.number32();
  if (version != VERSION)
    return fail("the pack has version " + std::to_string(version) + " and not " + std::to_string(VERSION));
  const auto indexSize = header.number32();
  if (indexSize > bytes.size() - HEADER_SIZE) return fail("the pack is cut short");

  Pack pack;
  Reader in(bytes.substr(HEADER_SIZE, indexSize), bytes.substr(HEADER_SIZE + indexSize));
  for (auto count = in.number32(); count > 0 && in.isGood(); --count) {
    Atlas atlas;
    atlas.width = in.number16();
    atlas.height = in.number16();
    atlas.pixels = in.content();
    if (in.isGood() &&
        (!isInside(0, atlas.width, MAX_ATLAS_SIZE) || !isInside(0, atlas.height, MAX_ATLAS_SIZE)))
      return fail("an atlas of the pack has an impossible size");
    pack.atlases.push_back(atlas);
  }
  for (auto count = in.number32(); count > 0 && in.isGood(); --count) {
    Picture picture;
    picture.name = in.text();
    for (int* number : {&picture.atlas, &picture.x, &picture.y, &picture.width, &picture.height,
                        &picture.offsetX, &picture.offsetY, &picture.frameWidth, &picture.frameHeight})
      *number = in.number16();
    picture.scale = in.number16() / SCALE_STEPS;
    if (in.isGood() && !isSound(picture, pack.atlases))
      return fail("the pack's picture '" + picture.name + "' lies outside its atlas");
    pack.pictures.push_back(std::move(picture));
  }
  for (auto count = in.number32(); count > 0 && in.isGood(); --count) {
    Document document;
    document.name = in.text();
    const int kind = in.number16();
    if (kind > static_cast<int>(DocumentKind::BYTES))
      return fail("the pack's document '" + document.name + "' is of an unknown kind");
    document.kind = static_cast<DocumentKind>(kind);
    document.content = in.content();
    pack.documents.push_back(std::move(document));
  }
  if (!in.isGood()) return fail("the pack is cut short");
  if (!in.isAtEnd()) return fail("the pack holds more than its index tells");
  return pack;
}

std::string Pack::write() const {
  std::string index, contents;
  put32(index, atlases.size());
  for (const auto& atlas : atlases) {
    put16(index, atlas.width);
    put16(index, atlas.height);
    put32(index, atlas.pixels.size());
    contents += atlas.pixels;
  }
  put32(index, pictures.size());
  for (const auto& picture : pictures) {
    putText(index, picture.name);
    for (const int number : {picture.atlas, picture.x, picture.y, picture.width, picture.height,
                             picture.offsetX, picture.offsetY, picture.frameWidth, picture.frameHeight})
      put16(index, number);
    put16(index, static_cast<int>(std::lround(picture.scale * SCALE_STEPS)));
  }
  put32(index, documents.size());
  for (const auto& document : documents) {
    putText(index, document.name);
    put16(index, static_cast<int>(document.kind));
    put32(index, document.content.size());
    contents += document.content;
  }

  std::string out(MAGIC);
  put32(out, VERSION);
  put32(out, index.size());
  return out + index + contents;
}

}  // namespace ravelo
