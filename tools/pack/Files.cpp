#include "Files.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <exception>
#include <fstream>
#include <iterator>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "base/Md5.h"

namespace ravelo {

namespace fs = std::filesystem;

std::string readFile(const fs::path& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream || fs::is_directory(path)) throw std::runtime_error(path.string() + ": there is no such file");
  return {std::istreambuf_iterator<char>(stream), {}};
}

void writeFile(const fs::path& path, std::string_view content) {
  if (fs::exists(path) && fs::file_size(path) == content.size() && readFile(path) == content) return;
  static std::atomic<int> number;
  if (path.has_parent_path()) fs::create_directories(path.parent_path());
  fs::path half = path;
  half += "." + std::to_string(getpid()) + "-" + std::to_string(++number);
  std::ofstream stream(half, std::ios::binary);
  stream.write(content.data(), static_cast<std::streamsize>(content.size()));
  stream.close();
  if (!stream) throw std::runtime_error(path.string() + ": can't be written");
  fs::rename(half, path);
}

std::vector<fs::path> filesBelow(const fs::path& folder) {
  if (!fs::is_directory(folder)) throw std::runtime_error(folder.string() + ": there is no such folder");
  std::vector<fs::path> files;
  for (auto next = fs::recursive_directory_iterator(folder); next != fs::recursive_directory_iterator();
       ++next) {
    const char first = next->path().filename().string().front();
    if (first == '.' || first == '_')
      next.disable_recursion_pending();
    else if (next->is_regular_file() && next->path().extension() != ".md")
      files.push_back(next->path());
  }
  std::ranges::sort(files);
  return files;
}

void naming(const fs::path& file, const std::function<void()>& work) {
  try {
    work();
  } catch (const std::runtime_error& error) {
    throw std::runtime_error(file.string() + ": " + error.what());
  }
}

void inParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
  std::atomic<std::size_t> next{0};
  std::mutex mutex;
  std::exception_ptr thrown;
  const auto run = [&] {
    for (std::size_t i = next++; i < count; i = next++)
      try {
        work(i);
      } catch (...) {
        const std::lock_guard lock(mutex);
        if (!thrown) thrown = std::current_exception();
      }
  };
  std::vector<std::thread> threads(std::min<std::size_t>(count, std::thread::hardware_concurrency()));
  for (auto& thread : threads)
    thread = std::thread(run);
  for (auto& thread : threads)
    thread.join();
  if (thrown) std::rethrow_exception(thrown);
}

std::string Cache::get(std::string_view kind, std::string_view source,
                       const std::function<std::string()>& make) const {
  const auto path = _folder / kind / md5(source);
  if (fs::exists(path)) return readFile(path);
  auto made = make();
  writeFile(path, made);
  return made;
}

}  // namespace ravelo
