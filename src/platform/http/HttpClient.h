#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// One that goes out with a form.
struct HttpFile {
  std::string name;  // of the form's field
  std::string fileName, mimeType, byteArray;
};

// What goes out. The same request can be sent again, unchanged, as often as one likes.
struct HttpRequest {
  enum class Method { GET, POST };

  Method method = Method::POST;
  std::string url;
  std::vector<std::pair<std::string, std::string>> headers = {};
  std::string body = {};                                          // POST only
  std::string contentType = "application/x-www-form-urlencoded";  // unless the headers name another

  // A map as the body of a form: names and values percent-encoded, flags as "true" and "false".
  static std::string form(const Value& fields);
  // The same with files. The boundary parts them and stands in the content type; nothing may contain it.
  static std::string multipart(const Value& fields, const std::vector<HttpFile>& files,
                               std::string_view boundary);
  static std::string percentEncode(std::string_view text);
};

// What came back.
struct HttpReply {
  enum class Outcome {
    COMPLETE,
    IO_ERROR,  // no connection, silence for too long, a reply too large or too slow, an error status
    // The server could not prove who it is, the address is neither http nor https, or an https server has
    // sent the request on to one that anybody can overhear.
    SECURITY_ERROR,
  };

  Outcome outcome = Outcome::IO_ERROR;
  int status = 0;                   // 0: no server has answered
  std::optional<std::string> body;  // none differs from an empty one; kept for error statuses too
  std::string error;                // in words, for the log

  bool isComplete() const { return outcome == Outcome::COMPLETE; }
};

struct HttpLimits {
  // Silence for so long, from the name look-up to the last byte, ends a request.
  std::chrono::milliseconds idle{30'000};
  // Whatever takes longer than this must move so many bytes a second on average.
  std::chrono::milliseconds patience{30'000};
  int slowest = 1024;
  std::size_t replyBytes = 64u << 20;  // unpacked
};

// Talks to web servers. Any number of requests run side by side, the frame never waits for one, and all
// callbacks come between two frames, never inside `send`.
class HttpClient {
 public:
  using Id = std::uint64_t;
  using OnReply = std::function<void(const HttpReply&)>;
  // Bytes received so far and in all, 0 while that is unknown.
  using OnProgress = std::function<void(std::size_t received, std::size_t total)>;

  virtual ~HttpClient() = default;

  // Calls `onReply` exactly once, unless the request is cancelled or its owner is gone first.
  virtual Id send(const Lifetime& owner, HttpRequest request, OnReply onReply,
                  OnProgress onProgress = {}) = 0;
  // No callback comes after this.
  virtual void cancel(Id id) = 0;
};

// Opens a page in the system's browser. False for anything but an http or https address.
bool openInBrowser(const std::string& url);
bool isWebAddress(std::string_view url);
// Whether it leads to this very machine: nobody else hears what is said.
bool isOwnMachine(const std::string& url);

}  // namespace ravelo
