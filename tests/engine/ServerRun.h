#pragma once

#include <httplib.h>
#undef REFUSED  // a macro of the system's resolver

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "base/Amf3.h"
#include "base/Json.h"
#include "base/Lifetime.h"
#include "base/Zlib.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "platform/display/Stage.h"

namespace ravelo {

// A run beside a server that answers as the test wants, and remembers what it was asked.
struct ServerRun : TestRun, Lifetime {
  struct Asked {
    std::string address, body, mark;
    bool operator==(const Asked&) const = default;
  };

  explicit ServerRun(std::unique_ptr<NetworkExtension> network = {}) : TestRun(std::move(network)) {
    const auto serve = [this](const httplib::Request& request, httplib::Response& response) {
      const std::lock_guard lock(mutex);
      asked.push_back({request.target, request.body, request.get_header_value("Idempotency-Key")});
      if (onAsked) onAsked(request, response);
    };
    server.Get(".*", serve);
    server.Post(".*", serve);
    server.set_keep_alive_max_count(1);  // or it would not stop at once
    address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/";
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running())
      std::this_thread::yield();
  }
  ~ServerRun() override {
    server.stop();
    thread.join();
  }

  static std::string pack(const Value& value) { return Zlib::compress(*Amf3::write(value)); }
  static std::string pack(const char* json) { return pack(Json::parse(json)); }

  void answerWith(std::function<void(const httplib::Request&, httplib::Response&)> function) {
    const std::lock_guard lock(mutex);
    onAsked = std::move(function);
  }
  void answerWith(std::string body) {
    answerWith([body = std::move(body)](const httplib::Request&, httplib::Response& response) {
      response.set_content(body, "application/octet-stream");
    });
  }
  std::vector<Asked> allAsked() {
    const std::lock_guard lock(mutex);
    return asked;
  }

  bool boxOpens() {
    return happens([&] { return Framework::stage().children().size() > withoutBox; });
  }

  const std::size_t withoutBox = Framework::stage().children().size();
  httplib::Server server;
  std::string address;
  std::thread thread;
  std::mutex mutex;  // guards what follows
  std::function<void(const httplib::Request&, httplib::Response&)> onAsked;
  std::vector<Asked> asked;
};

}  // namespace ravelo
