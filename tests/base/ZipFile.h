#pragma once

#include <zlib.h>

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "base/Zlib.h"

namespace ravelo {

// A zip archive as other programs make it: every second file is packed.
inline std::string zipFile(const std::vector<std::pair<std::string, std::string>>& files) {
  const auto number = [](std::uint32_t value, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, value >>= 8)
      text += static_cast<char>(value);
    return text;
  };
  std::string archive, list;
  bool isPacked = false;
  for (const auto& [name, content] : files) {
    const auto stream = Zlib::compress(content);
    const auto packed = isPacked ? stream.substr(2, stream.size() - 6) : content;
    const auto size = static_cast<std::uint32_t>(content.size());
    const auto sum =
        static_cast<std::uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(content.data()), size));
    const auto head = number(20, 2) + number(0, 2) + number(isPacked ? 8 : 0, 2) + number(0, 4) +
                      number(sum, 4) + number(static_cast<std::uint32_t>(packed.size()), 4) +
                      number(size, 4) + number(static_cast<std::uint32_t>(name.size()), 2) + number(0, 2);
    list += "PK\1\2" + number(20, 2) + head + number(0, 10) +
            number(static_cast<std::uint32_t>(archive.size()), 4) + name;
    archive += "PK\3\4" + head + name + packed;
    isPacked = !isPacked;
  }
  const auto count = number(static_cast<std::uint32_t>(files.size()), 2);
  return archive + list + "PK\5\6" + number(0, 4) + count + count +
         number(static_cast<std::uint32_t>(list.size()), 4) +
         number(static_cast<std::uint32_t>(archive.size()), 4) + number(0, 2);
}

}  // namespace ravelo
