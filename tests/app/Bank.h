#pragma once

#include <httplib.h>
#undef REFUSED  // a macro of the system's resolver

#include <atomic>
#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <thread>
#include <utility>

#include "base/Json.h"
#include "platform/files/Folder.h"

namespace ravelo {

// The billing server, which credits each order once. On a page the social network says who has paid, and a
// phone sends the player's key.
class Bank {
 public:
  explicit Bank(std::function<void(const std::string& key)> credit) {
    _server.Post(".*", [this, credit = std::move(credit)](const httplib::Request& request,
                                                          httplib::Response& response) {
      if (isDown) {
        response.status = 500;
        return;
      }
      const auto purchase = Value(Json::parse(request.get_param_value("purchases"))[0]);
      const bool isPhone = purchase.isMap();
      const auto order = isPhone ? purchase["orderId"].toText() : request.get_param_value("payment_id");
      const bool isNew = !order.empty() && _credited.insert(order).second;
      if (isNew) credit(request.get_param_value("ak"));
      if (isPhone)
        response.body = R"({"1": {"productId": ")" + purchase["itemId"].toText() +
                        (isNew ? R"(", "completed": 1}})" : R"(", "error": {"error": "0020"}}})");
      else
        response.body = isNew           ? R"({"status": "1"})"
                        : order.empty() ? R"({"error": 105})"
                                        : R"({"error": 106})";
    });
    _port = _server.bind_to_any_port("127.0.0.1");
    _thread = std::thread([this] { _server.listen_after_bind(); });
    while (!_server.is_running())
      std::this_thread::yield();
  }
  ~Bank() {
    _server.stop();
    _thread.join();
  }

  // A copy of the content, by which a game server sends its players here to pay.
  void copyContent(const std::string& original, const std::filesystem::path& copy) const {
    std::filesystem::create_directories(copy);
    std::filesystem::copy(original, copy, std::filesystem::copy_options::recursive);
    const Folder tables(copy / "data");
    Value config = Json::parse(tables.read("game_config.json").value());
    config.set("BILLING_SERVER", "127.0.0.1:" + std::to_string(_port));
    config.set("MODE", "DEVELOP");
    tables.write("game_config.json", Json::write(config));
  }

  std::atomic<bool> isDown = false;

 private:
  std::set<std::string> _credited;
  httplib::Server _server;
  int _port = 0;
  std::thread _thread;
};

}  // namespace ravelo
