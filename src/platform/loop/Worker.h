#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "base/Lifetime.h"
#include "platform/loop/Notices.h"

namespace ravelo {

// Does work that takes longer than a frame (decoding, packing) on a thread of its own, one job after the
// other. A job touches nothing that the game also touches: it gets its data by value and hands back a
// result.
//
//   worker.run([bytes] { return Bitmap::decode(bytes); },
//              alive([this](Bitmap picture) { show(std::move(picture)); }));
class Worker : public Lifetime {
 public:
  explicit Worker(Notices& notices) : _notices(notices) {}
  // Waits for the running job and forgets the others.
  ~Worker();

  // `whenDone` gets the job's result, between two frames and on the game's thread. An exception of the job
  // is thrown there again, so that it is reported like any other; `whenDone` is then not called.
  template <class Job, class WhenDone>
  void run(Job job, WhenDone whenDone);

 private:
  using Task = std::function<void()>;

  void push(Task task);
  void work();

  Notices& _notices;
  std::mutex _mutex;
  std::condition_variable _wake;
  std::deque<Task> _tasks;
  bool _stop = false;
  std::thread _thread;  // started with the first job
};

template <class Job, class WhenDone>
void Worker::run(Job job, WhenDone whenDone) {
  // Callbacks hold objects of the game: they are made and destroyed on the game's thread alone.
  struct Ticket {
    Job job;
    WhenDone whenDone;
    Notices::Errand errand;
  };
  constexpr std::chrono::hours UNTIL_IT_ENDS(1);
  auto ticket = std::make_shared<Ticket>(
      Ticket{std::move(job), std::move(whenDone), _notices.begin(life(), UNTIL_IT_ENDS)});
  push([ticket = std::move(ticket)]() mutable {
    std::function<void()> notice;
    try {
      if constexpr (std::is_void_v<std::invoke_result_t<Job&>>) {
        ticket->job();
        notice = [ticket] { ticket->whenDone(); };
      } else {
        auto result = std::make_shared<std::invoke_result_t<Job&>>(ticket->job());
        notice = [ticket, result] { ticket->whenDone(std::move(*result)); };
      }
    } catch (...) {
      notice = [ticket, error = std::current_exception()] { std::rethrow_exception(error); };
    }
    Notices::Errand errand = std::move(ticket->errand);
    ticket.reset();
    errand.end(std::move(notice));
  });
}

}  // namespace ravelo
