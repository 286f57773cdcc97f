#pragma once

#include <exception>
#include <functional>
#include <utility>

namespace ravelo {

// Stands between the loop and the game's callbacks: what one of them throws is reported once and keeps
// nobody else from running.
class Guard {
 public:
  using Report = std::function<void(std::exception_ptr)>;

  // Without a report the exception goes on to whoever runs the loop; a test wants to see it.
  Guard() = default;
  explicit Guard(Report report) : _report(std::move(report)) {}

  template <class Function>
  void run(Function&& function) const {
    if (!_report) return function();
    try {
      function();
    } catch (...) {
      _report(std::current_exception());
    }
  }

 private:
  Report _report;
};

}  // namespace ravelo
