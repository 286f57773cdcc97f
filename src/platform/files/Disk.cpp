#include "platform/files/Disk.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

#include "platform/loop/Worker.h"

namespace ravelo {

// Carried out once, by the worker or by whoever can't wait for it.
struct Disk::Change {
  Change(const Folder& place, std::string_view file, std::optional<std::string> bytes, Folder::Outlives end)
      : folder(place), name(file), content(std::move(bytes)), outlives(end) {}

  const Folder folder;
  const std::string name;
  const std::optional<std::string> content;  // none: the file is removed
  const Folder::Outlives outlives;

  std::atomic<bool> isOvertaken = false;
  std::once_flag once;
  bool isDone = false;

  bool isOf(const Folder& other, std::string_view file) const {
    return name == file && folder.path() == other.path();
  }
  bool carryOut() {
    std::call_once(once, [this] {
      isDone = isOvertaken || (content ? folder.write(name, *content, outlives) : folder.remove(name));
    });
    return isDone;
  }
};

void Disk::write(const Folder& folder, std::string_view name, std::string content, WhenWritten whenWritten,
                 Folder::Outlives outlives) {
  begin(std::make_shared<Change>(folder, name, std::move(content), outlives), std::move(whenWritten));
}

void Disk::remove(const Folder& folder, std::string_view name) {
  begin(std::make_shared<Change>(folder, name, std::nullopt, Folder::Outlives::GAME), {});
}

void Disk::begin(std::shared_ptr<Change> change, WhenWritten whenDone) {
  // Only where nothing stands between the two: what does may rely on the earlier one.
  if (!_underWay.empty() && _underWay.back()->isOf(change->folder, change->name))
    _underWay.back()->isOvertaken = true;
  _underWay.push_back(change);
  _worker.run([change] { return change->carryOut(); },
              alive([this, change, whenDone = std::move(whenDone)](bool isDone) {
                std::erase(_underWay, change);
                if (whenDone) whenDone(isDone);
              }));
}

void Disk::finish() {
  for (const auto& change : _underWay)
    change->carryOut();
}

std::optional<std::string> Disk::read(const Folder& folder, std::string_view name) const {
  for (auto change = _underWay.rbegin(); change != _underWay.rend(); ++change)
    if ((*change)->isOf(folder, name)) return (*change)->content;
  return folder.read(name);
}

std::vector<std::string> Disk::list(const Folder& folder) const {
  auto names = folder.list();
  for (const auto& change : _underWay) {
    if (change->folder.path() != folder.path()) continue;
    std::erase(names, change->name);
    if (change->content) names.push_back(change->name);
  }
  std::ranges::sort(names);
  return names;
}

}  // namespace ravelo
