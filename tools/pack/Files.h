#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// What all steps of the packer share. They throw std::runtime_error with a line for the person who builds:
// "content/pictures/ingame/boom.svg: nothing has the id 'glow'".

std::string readFile(const std::filesystem::path& path);
// Replaces the file as a whole: several builds may write into one cache. Leaves an equal file untouched.
void writeFile(const std::filesystem::path& path, std::string_view content);

// All files below a folder, by name. What begins with "." or "_" is left out, and so are notes (*.md).
std::vector<std::filesystem::path> filesBelow(const std::filesystem::path& folder);

// Puts the file's name before whatever goes wrong in the work.
void naming(const std::filesystem::path& file, const std::function<void()>& work);

// Runs work(0) .. work(count - 1) on all cores. The first exception comes out again when all are done.
void inParallel(std::size_t count, const std::function<void(std::size_t)>& work);

// Remembers results by what they were made of, for all presets together. Deleting its folder is safe.
class Cache {
 public:
  explicit Cache(std::filesystem::path folder) : _folder(std::move(folder)) {}
  // The kind names the step and its version: a new version of a step makes everything anew.
  std::string get(std::string_view kind, std::string_view source,
                  const std::function<std::string()>& make) const;

 private:
  std::filesystem::path _folder;
};

}  // namespace ravelo
