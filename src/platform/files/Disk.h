#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "platform/files/Folder.h"

namespace ravelo {

class Worker;

// Files that the game changes while it is played. No frame waits for them: the worker writes and removes them
// in the order in which it was told to, so a game that is killed leaves no later change without the earlier
// ones. Whoever reads here sees at once what is still on its way, and when the game ends, it is written
// first.
class Disk : public Lifetime {
 public:
  using WhenWritten = std::function<void(bool isWritten)>;

  explicit Disk(Worker& worker) : _worker(worker) {}
  ~Disk() { finish(); }

  // As Folder does it. What the next change replaces at once counts as written.
  void write(const Folder& folder, std::string_view name, std::string content, WhenWritten whenWritten = {},
             Folder::Outlives outlives = Folder::Outlives::POWER_CUT);
  void remove(const Folder& folder, std::string_view name);

  std::optional<std::string> read(const Folder& folder, std::string_view name) const;
  std::vector<std::string> list(const Folder& folder) const;

  // Waits until everything is done, for whoever moves files.
  void finish();

 private:
  struct Change;

  void begin(std::shared_ptr<Change> change, WhenWritten whenDone);

  Worker& _worker;
  std::deque<std::shared_ptr<Change>> _underWay;  // the oldest first
};

}  // namespace ravelo
