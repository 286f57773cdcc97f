#include "platform/files/RecordFile.h"

#include <algorithm>
#include <fstream>

namespace ravelo {

namespace fs = std::filesystem;

RecordFile::RecordFile(const Folder& folder, std::string_view name) {
  const auto path = folder.writable(name);
  if (!path) return;
  if (!folder.exists(name) && !folder.write(name, "")) return;
  _path = *path;
  _stream.open(_path, std::ios::in | std::ios::out | std::ios::binary);
}

std::uint64_t RecordFile::size() const {
  std::error_code error;
  const auto size = fs::file_size(_path, error);
  return error ? 0 : size;
}

std::string RecordFile::read(std::uint64_t position, std::size_t length) {
  const std::uint64_t end = size();
  if (!_stream.is_open() || position >= end) return {};
  std::string content(std::min<std::uint64_t>(length, end - position), '\0');
  _stream.clear();
  _stream.seekg(static_cast<std::streamoff>(position));
  _stream.read(content.data(), static_cast<std::streamsize>(content.size()));
  content.resize(static_cast<std::size_t>(std::max<std::streamsize>(_stream.gcount(), 0)));
  return content;
}

bool RecordFile::write(std::uint64_t position, std::string_view content) {
  if (!_stream.is_open()) return false;
  _stream.clear();
  _stream.seekp(static_cast<std::streamoff>(position));
  _stream.write(content.data(), static_cast<std::streamsize>(content.size()));
  _stream.flush();
  return _stream.good();
}

}  // namespace ravelo
