#include "platform/files/LoadQueue.h"

#include <utility>

namespace ravelo {

LoadQueue::LoadQueue(Files& files, Worker& worker, HttpClient& http, int atOnce, OnLoaded onLoaded)
    : _files(files), _worker(worker), _http(http), _atOnce(atOnce), _onLoaded(std::move(onLoaded)) {}

void LoadQueue::start() {
  while (_running < _atOnce && !_waiting.empty()) {
    ++_running;
    const Item item = std::move(_waiting.front());
    _waiting.pop_front();
    fetch(item);
  }
}

void LoadQueue::fetch(const Item& item) {
  if (isWebAddress(item.address)) {
    _http.send(*this, {.method = HttpRequest::Method::GET, .url = item.address},
               [this, name = item.name](const HttpReply& reply) {
                 finish(name, reply.isComplete() ? reply.body : std::nullopt);
               });
    return;
  }
  _worker.run(
      [files = _files, address = item.address] { return files.load(address); },
      alive([this, name = item.name](const std::optional<std::string>& content) { finish(name, content); }));
}

void LoadQueue::finish(const std::string& name, const std::optional<std::string>& content) {
  --_running;
  start();
  _onLoaded(name, content);
}

}  // namespace ravelo
