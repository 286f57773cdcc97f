#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

struct z_stream_s;

// zlib streams (RFC 1950): server answers, built-in tables, packed request fields.
namespace ravelo::Zlib {

inline constexpr std::size_t UNPACKED_LIMIT = 64u << 20;

std::string compress(std::string_view content);
// None if the bytes are no whole zlib stream or unpack to more than the limit. Bytes after it are ignored.
std::optional<std::string> uncompress(std::string_view packed, std::size_t limit = UNPACKED_LIMIT);

// The same for a stream without its frame (RFC 1951), as zip archives hold it.
std::optional<std::string> inflateRaw(std::string_view packed, std::size_t limit = UNPACKED_LIMIT);

// Whether the bytes hold a sound zlib stream, whatever its size.
bool isWhole(std::string_view packed);

// Unpacks piece by piece what nobody needs as a whole. The packed bytes must outlive it.
class Reader {
 public:
  enum class Frame : std::uint8_t { ZLIB, NONE };

  explicit Reader(std::string_view packed, Frame frame = Frame::ZLIB);

  // Fills the room. Less than that means that the stream is over, or damaged.
  std::size_t read(std::span<char> room);
  // The stream was sound to its end.
  bool isOver() const { return _state == State::WHOLE; }

 private:
  enum class State : std::uint8_t { OPEN, WHOLE, DAMAGED };
  struct Close {
    void operator()(z_stream_s* stream) const;
  };

  std::string_view _packed;
  std::unique_ptr<z_stream_s, Close> _stream;
  State _state = State::OPEN;
};

}  // namespace ravelo::Zlib
