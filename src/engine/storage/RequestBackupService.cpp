#include "engine/storage/RequestBackupService.h"

#include <algorithm>
#include <utility>

#include "base/Amf3.h"
#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// A record is one of these bytes and the packed request.
constexpr char LIVE = 0, REMOVED = 1;

std::string record(const Value& request) {
  return LIVE + Amf3::write(request).value_or("");
}

const Folder& folder() {
  return Run::device().files().cache;
}

}  // namespace

RequestBackupService::RequestBackupService(std::string name, bool rewrite)
    : _fileName(std::move(name) + ".bak"), _rewrite(rewrite) {}

bool RequestBackupService::run() {
  if (running() || _erased) return false;
  const auto problem = _rewrite ? std::string() : load();
  if (!rewriteFile()) return false;
  if (!problem.empty()) dispatchEventWith(FILE_CORRUPTED, problem);
  return running();
}

// Reads up to the first damaged record, and tells what is wrong with it.
std::string RequestBackupService::load() {
  const auto content = folder().read(_fileName).value_or("");
  for (std::string_view rest = content; !rest.empty();) {
    const bool isLive = rest.front() == LIVE;
    rest.remove_prefix(1);
    const auto request = Amf3::read(rest);
    if (!request) return request.error.empty() ? "No request" : request.error;
    rest.remove_prefix(request.consumed);
    if (isLive) _queue.push_back({request.value, 0});
  }
  return {};
}

bool RequestBackupService::rewriteFile() {
  _file.reset();
  std::string content;
  for (auto& entry : _queue) {
    entry.position = content.size();
    content += record(entry.request);
  }
  if (folder().write(_fileName, content)) _file.emplace(folder(), _fileName);
  if (running() && *_file) return true;
  fail();
  return false;
}

void RequestBackupService::close() {
  if (!running()) return;
  _file.reset();
  _queue.clear();
  dispatchEventWith(CLOSED);
}

void RequestBackupService::erase() {
  if (std::exchange(_erased, true)) return;
  close();
  dispatchEventWith(ERASED);
}

void RequestBackupService::fail() {
  _queue.clear();
  _file.reset();
  dispatchEventWith(CLOSED);
  dispatchEventWith(IO_ERROR, "The file " + _fileName + " can't be written");
}

// The queue.

int RequestBackupService::length() const {
  return running() ? static_cast<int>(_queue.size()) : -1;
}

Value RequestBackupService::getRequest(int index) const {
  return index >= 0 && index < length() ? _queue[static_cast<std::size_t>(index)].request : nullptr;
}

int RequestBackupService::indexOf(const Value& request, int from) const {
  for (int index = std::max(from, 0); index < length(); ++index)
    if (_queue[static_cast<std::size_t>(index)].request.isSame(request)) return index;
  return -1;
}

int RequestBackupService::appendLast(const Value& request) {
  if (!running()) return -1;
  _queue.push_back({request, _file->size()});
  if (!_file->append(record(request))) fail();
  return length();
}

void RequestBackupService::appendFirst(const Value& request) {
  if (!running()) return;
  _queue.push_front({request, 0});
  rewriteFile();
}

Value RequestBackupService::removeFirst() {
  return remove(0);
}
Value RequestBackupService::removeLast() {
  return remove(_queue.size() - 1);
}

Value RequestBackupService::remove(std::size_t index) {
  if (!running() || _queue.empty()) return nullptr;
  const auto entry = _queue[index];
  _queue.erase(_queue.begin() + static_cast<std::ptrdiff_t>(index));
  if (_file->write(entry.position, {&REMOVED, 1})) return entry.request;
  fail();
  return nullptr;  // it stands in the file, and comes again with the next run
}

}  // namespace ravelo
