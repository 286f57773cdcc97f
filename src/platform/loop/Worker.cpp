/*
 * Runs queued jobs one after another on a single thread, which the first push starts and the
 * destructor stops and joins.
 */
#include "platform/loop/Worker.h"

#include <SDL.h>

namespace ravelo {

Worker::~Worker() {
  {
    const std::lock_guard lock(_mutex);
    _stop = true;
  }
  _wake.notify_one();
  if (_thread.joinable()) _thread.join();
}

void Worker::push(Task task) {
  {
    const std::lock_guard lock(_mutex);
    _tasks.push_back(std::move(task));
  }
  if (!_thread.joinable())
    _thread = std::thread([this] {
      work();
      SDL_TLSCleanup();  // decoders leave their last error behind
    });
  _wake.notify_one();
}

void Worker::work() {
  std::unique_lock lock(_mutex);
  for (;;) {
    _wake.wait(lock, [this] { return _stop || !_tasks.empty(); });
    if (_stop) return;
    Task task = std::move(_tasks.front());
    _tasks.pop_front();
    lock.unlock();
    task();
    // Emptied while the mutex is free, so that destroying what the task holds does not block push.
    task = nullptr;
    lock.lock();
  }
}

}  // namespace ravelo
