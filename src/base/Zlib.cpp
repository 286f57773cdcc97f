#include "base/Zlib.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <new>

namespace ravelo::Zlib {

std::string compress(std::string_view content) {
  std::string packed(compressBound(content.size()), '\0');
  uLongf size = packed.size();
  const int result =
      compress2(reinterpret_cast<Bytef*>(packed.data()), &size,
                reinterpret_cast<const Bytef*>(content.data()), content.size(), Z_DEFAULT_COMPRESSION);
  if (result != Z_OK) throw std::bad_alloc();  // nothing else can go wrong in a buffer of this size
  packed.resize(size);
  return packed;
}

Reader::Reader(std::string_view packed, Frame frame) : _packed(packed), _stream(new z_stream{}) {
  if (inflateInit2(_stream.get(), frame == Frame::ZLIB ? MAX_WBITS : -MAX_WBITS) != Z_OK)
    throw std::bad_alloc();
}

void Reader::Close::operator()(z_stream_s* stream) const {
  inflateEnd(stream);
  delete stream;
}

std::size_t Reader::read(std::span<char> room) {
  constexpr std::size_t AT_ONCE = 1u << 30;
  std::size_t count = 0;
  while (_state == State::OPEN && count < room.size()) {
    if (_stream->avail_in == 0) {
      const auto next = _packed.substr(0, AT_ONCE);
      _packed.remove_prefix(next.size());
      _stream->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(next.data()));
      _stream->avail_in = static_cast<uInt>(next.size());
    }
    const auto asked = static_cast<uInt>(std::min(room.size() - count, AT_ONCE));
    _stream->next_out = reinterpret_cast<Bytef*>(room.data() + count);
    _stream->avail_out = asked;
    const int result = inflate(_stream.get(), Z_NO_FLUSH);
    count += asked - _stream->avail_out;
    if (result != Z_OK) _state = result == Z_STREAM_END ? State::WHOLE : State::DAMAGED;
  }
  return count;
}

bool isWhole(std::string_view packed) {
  std::array<char, 1 << 15> passing;
  Reader reader(packed);
  while (reader.read(passing) > 0) {
  }
  return reader.isOver();
}

namespace {

std::optional<std::string> unpack(std::string_view packed, std::size_t limit, Reader::Frame frame) {
  Reader reader(packed, frame);
  std::string content;
  std::size_t size = 0;
  do {
    // One byte beyond the limit shows that there is more.
    content.resize(std::min(limit + 1, std::max({size * 2, packed.size() * 4, std::size_t{256}})));
    size += reader.read(std::span(content).subspan(size));
  } while (size == content.size() && size <= limit);
  if (!reader.isOver() || size > limit) return std::nullopt;
  content.resize(size);
  return content;
}

}  // namespace

std::optional<std::string> uncompress(std::string_view packed, std::size_t limit) {
  return unpack(packed, limit, Reader::Frame::ZLIB);
}

std::optional<std::string> inflateRaw(std::string_view packed, std::size_t limit) {
  return unpack(packed, limit, Reader::Frame::NONE);
}

}  // namespace ravelo::Zlib
