#include "base/Zip.h"

#include <zlib.h>

#include <cstdint>

#include "base/Zlib.h"

namespace ravelo::Zip {

namespace {

// Reads little-endian numbers; beyond the end there are zeros.
struct Bytes {
  std::string_view all;

  std::uint32_t number(std::size_t place, int count) const {
    std::uint32_t value = 0;
    for (int i = 0; i < count; ++i)
      if (place + static_cast<std::size_t>(i) < all.size())
        value |=
            static_cast<std::uint32_t>(static_cast<unsigned char>(all[place + static_cast<std::size_t>(i)]))
            << (8 * i);
    return value;
  }
  std::optional<std::string_view> part(std::size_t place, std::size_t size) const {
    if (place > all.size() || size > all.size() - place) return std::nullopt;
    return all.substr(place, size);
  }
};

enum Method { STORED = 0, DEFLATED = 8 };
constexpr std::string_view END = "PK\5\6", ENTRY = "PK\1\2", CONTENT = "PK\3\4";
constexpr int IS_LOCKED = 1;

// One row of the archive's list of files.
struct Entry {
  std::uint32_t flags, method, checksum, packedSize, size, place;
  std::string_view name;
  std::size_t length;  // of the row
};

std::optional<Entry> readEntry(const Bytes& bytes, std::size_t row) {
  constexpr std::size_t FIXED = 46;
  if (bytes.part(row, ENTRY.size()) != ENTRY) return std::nullopt;
  const auto nameSize = bytes.number(row + 28, 2);
  const auto name = bytes.part(row + FIXED, nameSize);
  if (!name) return std::nullopt;
  return Entry{bytes.number(row + 8, 2),
               bytes.number(row + 10, 2),
               bytes.number(row + 16, 4),
               bytes.number(row + 20, 4),
               bytes.number(row + 24, 4),
               bytes.number(row + 42, 4),
               *name,
               FIXED + nameSize + bytes.number(row + 30, 2) + bytes.number(row + 32, 2)};
}

std::optional<std::string> unpack(const Bytes& bytes, const Entry& entry) {
  constexpr std::size_t FIXED = 30;
  if (bytes.part(entry.place, CONTENT.size()) != CONTENT) return std::nullopt;
  const auto start =
      entry.place + FIXED + bytes.number(entry.place + 26, 2) + bytes.number(entry.place + 28, 2);
  const auto packed = bytes.part(start, entry.packedSize);
  if (!packed) return std::nullopt;
  std::optional<std::string> content;
  if (entry.method == STORED) content = std::string(*packed);
  if (entry.method == DEFLATED) content = Zlib::inflateRaw(*packed, entry.size);
  if (!content || content->size() != entry.size) return std::nullopt;
  const auto sum =
      crc32(0, reinterpret_cast<const Bytef*>(content->data()), static_cast<uInt>(content->size()));
  return sum == entry.checksum ? content : std::nullopt;
}

}  // namespace

std::optional<std::vector<File>> read(std::string_view archive, std::string& problem) {
  const auto fail = [&problem](std::string why) {
    problem = std::move(why);
    return std::nullopt;
  };
  constexpr std::size_t END_SIZE = 22;
  const Bytes bytes{archive};
  const auto end = archive.rfind(END);
  if (end == archive.npos || !bytes.part(end, END_SIZE)) return fail("this is no zip archive");
  std::size_t row = bytes.number(end + 16, 4), left = UNPACKED_LIMIT;
  std::vector<File> files;
  for (auto count = bytes.number(end + 10, 2); count > 0; --count) {
    const auto entry = readEntry(bytes, row);
    if (!entry) return fail("the archive's list of files is damaged");
    const std::string name(entry->name);
    if (entry->flags & IS_LOCKED) return fail("\"" + name + "\" is locked by a password");
    if (entry->size > left) return fail("the archive is too large");
    auto content = unpack(bytes, *entry);
    if (!content) return fail("\"" + name + "\" is damaged");
    left -= entry->size;
    files.push_back({name, std::move(*content)});
    row += entry->length;
  }
  return files;
}

}  // namespace ravelo::Zip
