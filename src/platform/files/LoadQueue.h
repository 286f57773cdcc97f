#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>

#include "base/Lifetime.h"
#include "platform/files/Files.h"
#include "platform/http/HttpClient.h"
#include "platform/loop/Worker.h"

namespace ravelo {

// Fetches files, a few at a time, in the order in which they were asked for. Addresses are installed files
// ("app:/sounds/…") or pages of the web.
class LoadQueue : public Lifetime {
 public:
  // The name is the one given to `append`; no content if the file cannot be had.
  using OnLoaded = std::function<void(const std::string& name, const std::optional<std::string>& content)>;

  // All three outlive the queue.
  LoadQueue(Files& files, Worker& worker, HttpClient& http, int atOnce, OnLoaded onLoaded);

  void append(std::string name, std::string address) {
    _waiting.push_back({std::move(name), std::move(address)});
  }
  // Nothing is fetched before. Calling it again does no harm.
  void start();

 private:
  struct Item {
    std::string name, address;
  };

  void fetch(const Item& item);
  void finish(const std::string& name, const std::optional<std::string>& content);

  Files& _files;
  Worker& _worker;
  HttpClient& _http;
  const int _atOnce;
  const OnLoaded _onLoaded;
  std::deque<Item> _waiting;
  int _running = 0;
};

}  // namespace ravelo
