#include <gmock/gmock.h>

#include <atomic>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/Base64.h"
#include "engine/ServerRun.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"

namespace ravelo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct HttpTest : ServerRun {
  HttpTest() {
    Settings::FLASHVARS() = Value::map({{"fv_gid", "device"}});
    Settings::setSetting("UDID", "a&b");
    Settings::MOBILE() = true;
  }

  // Notes what comes back: an answer as JSON, an error by its type.
  Http::Callback note() {
    return alive([this](const Value& answer) { heard.push_back(Json::write(answer)); });
  }
  Http::Callback noteError() {
    return alive([this](const Value& report) { heard.push_back(report["type"].toText()); });
  }
  void ask(const std::string& url, const Value& fields = {}, HttpOptions options = {}) {
    Http::SyncRequest(url, fields, note(), {}, noteError(), noteError(), std::move(options));
  }

  std::vector<std::string> heard;
};

TEST_F(HttpTest, AnswersAreUnpacked) {
  const std::string json = R"({"a":1})";
  const struct {
    std::string body, answer;
    bool tryRepack = true;
  } cases[] = {
      {pack(json.c_str()), json},
      {*Amf3::write("text"), R"("text")", false},
      {Zlib::compress(json), Json::write(json)},
      {json, Json::write(json)},
      {"", R"("")"},
      {" true\r\n", R"("true")"},
      {"e30=", R"("{}")"},
      {"e30=", R"("e30=")", false},
      {Base64::encode(Zlib::compress("zipped")), R"("zipped")"},
  };
  for (const auto& [body, answer, tryRepack] : cases) {
    answerWith(body);
    heard.clear();
    Http::Request(address, {}, note(), {}, noteError(), {}, {.tryRepack = tryRepack});
    ASSERT_TRUE(happens([&] { return !heard.empty(); }));
    EXPECT_THAT(heard, ElementsAre(answer));
  }
}

TEST_F(HttpTest, AddressesTellWhoAsks) {
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {"lobby.php", "?v=1.0.55&network=gst&lang=en&udid=a%26b&vendor=windows"},
      {"lobby.php?lang=ru&x=1", "&v=1.0.55&network=gst&udid=a%26b&vendor=windows"},
  };
  for (const auto& [url, suffix] : cases)
    EXPECT_EQ(Http::getSuffix(url), suffix) << url;

  Settings::setSetting("SUPPRESS_CACHE", true);
  EXPECT_THAT(Http::getSuffix("lobby.php?t=1"), HasSubstr("&t=1700000000"));
}

TEST_F(HttpTest, StrangersLearnNothingOfWhoAsks) {
  answerWith("");
  Http::Request(address + "level?id=5", {}, note(), {}, noteError(), {}, {.isStranger = true});
  ASSERT_TRUE(happens([&] { return !heard.empty(); }));
  EXPECT_EQ(allAsked(), (std::vector<Asked>{{"/level?id=5", "", ""}}));
}

TEST_F(HttpTest, FormsCarryFiles) {
  std::vector<std::string> parts;
  answerWith([&](const httplib::Request& request, httplib::Response& response) {
    for (const auto& [name, part] : request.files)
      parts.push_back(name + "|" + part.filename + "|" + part.content_type + "|" + part.content);
    response.set_content("e30=", "text/plain");
  });
  const std::string picture("\0\xff\r\n--7", 7);
  Http::RequestMultipart(address, Value::map({{"title", "a & b"}}), {{"file", "b.png", "image/png", picture}},
                         note(), {}, noteError());
  ASSERT_TRUE(happens([&] { return !heard.empty(); }));
  EXPECT_THAT(heard, ElementsAre(R"("e30=")"));
  EXPECT_THAT(parts, testing::UnorderedElementsAre("title|||a & b", "gid|||device",
                                                   "file|b.png|image/png|" + picture));
}

TEST_F(HttpTest, TheDeviceIsNamedInFormsAlone) {
  answerWith("");
  const auto fields = Value::map({{"ak", "a b"}, {"on", true}});
  const HttpOptions bare{.useSuffix = false};
  ask(address, fields, bare);
  ask(address, "as it is", bare);
  ask(address, "", bare);
  ask(address + "?x=1", Value::map({{"y", "&"}}), {.method = HttpRequest::Method::GET, .useSuffix = false});
  ASSERT_TRUE(happens([&] { return heard.size() == 4; }));
  std::vector<std::string> requests;
  for (const auto& request : allAsked())
    requests.push_back(request.address + " " + request.body);
  EXPECT_THAT(requests, ElementsAre("/ ak=a%20b&on=true&gid=device", "/ as it is", "/ gid=device",
                                    "/?x=1&y=%26&gid=device "));
  EXPECT_EQ(fields["gid"].text(), "device");
}

TEST_F(HttpTest, TheQueueAsksOneByOneAndNothingStopsIt) {
  answerWith([](const httplib::Request& request, httplib::Response& response) {
    if (request.path == "/empty") response.status = 204;
    response.body = request.path;
  });
  int errors = 0;
  device->setUncaughtHandler([&](const std::exception_ptr&) { ++errors; });
  Http::SyncRequest(address + "first", {}, alive([&](const Value&) {
                      EXPECT_EQ(allAsked().size(), 1U);
                      ask(address + "last");
                      throw std::runtime_error("a fault in a callback");
                    }));
  ask(address + "empty");
  ask("gopher://nowhere/");
  ask(address + "second");
  ASSERT_TRUE(happens([&] { return heard.size() == 4; }));
  turns(20);
  EXPECT_THAT(heard, ElementsAre("ioError", "securityError", R"("/second")", R"("/last")"));
  EXPECT_EQ(errors, 1);
  EXPECT_EQ(Http::waitingSyncRequests(), 0U);
}

TEST_F(HttpTest, TheSameRequestGoesOutUntilItsAnswerComes) {
  const auto isAnswer = [](const Value& answer) { return answer.isMap(); };
  answerWith([](const httplib::Request&, httplib::Response& response) { response.status = 500; });
  ask(address + "buy", Value::map({{"authKey", "secret"}}), {.isAnswer = isAnswer});
  ask(address + "next");
  ASSERT_TRUE(boxOpens());

  answerWith("<html>Which room are you in?</html>");
  press();
  ASSERT_TRUE(happens([&] { return allAsked().size() == 2; }));
  ASSERT_TRUE(boxOpens());
  turns(30);
  EXPECT_EQ(allAsked().size(), 2U);

  // Others don't wait for the player.
  Http::Request(address + "beside", {}, note(), {}, noteError());
  ASSERT_TRUE(happens([&] { return heard.size() == 1; }));

  answerWith(pack("{}"));
  press();
  ASSERT_TRUE(happens([&] { return heard.size() == 3; }));
  const auto all = allAsked();
  EXPECT_EQ(all[0], all[1]);
  EXPECT_EQ(all[0], all[3]);
  EXPECT_FALSE(all[0].mark.empty());
  EXPECT_NE(all[0].mark, all[4].mark) << "by its mark the server knows what comes again";
  EXPECT_THAT(all[4].address, HasSubstr("/next"));
  EXPECT_THAT(heard, ElementsAre(testing::_, "{}", "{}"));
}

TEST_F(HttpTest, OnlyAServerThatAnswersOthersCanRefuseForGood) {
  std::atomic<bool> isIll = true;
  answerWith([&](const httplib::Request& request, httplib::Response& response) {
    if (isIll || request.body.find("poison") != std::string::npos)
      response.status = 500;
    else
      response.body = pack("{}");
  });
  const HttpOptions options{.isAnswer = [](const Value& answer) { return answer.isMap(); },
                            .probe = Value::map({{"harmless", true}})};
  ask(address, Value::map({{"poison", true}}), options);
  ask(address + "next", {}, options);
  for (int attempt = 0; attempt < 5; ++attempt) {
    ASSERT_TRUE(boxOpens());
    EXPECT_TRUE(heard.empty());
    press();
  }
  ASSERT_TRUE(boxOpens());
  isIll = false;
  press();
  ASSERT_TRUE(happens([&] { return heard.size() == 2; }));
  EXPECT_THAT(heard, ElementsAre("ioError", "{}"));
}

// Whoever makes room after the tenth try has lost nothing.
TEST_F(HttpTest, AFullDiskIsNoFaultOfTheRequest) {
  std::atomic<bool> isFull = true;
  answerWith([&](const httplib::Request& request, httplib::Response& response) {
    if (isFull && request.body.find("win") != std::string::npos)
      response.status = 507;
    else
      response.body = pack("{}");
  });
  ask(address, Value::map({{"win", true}}),
      {.isAnswer = [](const Value& answer) { return answer.isMap(); },
       .probe = Value::map({{"harmless", true}})});
  for (int attempt = 0; attempt < 10; ++attempt) {
    ASSERT_TRUE(boxOpens());
    isFull = attempt < 9;
    press();
  }
  ASSERT_TRUE(happens([&] { return !heard.empty(); }));
  EXPECT_THAT(heard, ElementsAre("{}"));
}

TEST_F(HttpTest, AfterASafeSetupServerNothingGoesOutUnprotected) {
  answerWith("");
  const std::string answer = R"("")";
  const struct {
    std::string setupServer, url, heardThen;
  } cases[] = {
      {"https://play.example/", "http://play.invalid/", "securityError"},
      {" HTTPS://play.example", "http://127.0.0.1@play.invalid/", "securityError"},
      {"https://play.example/", "localhost.play.invalid/", "securityError"},
      {"https://play.example/", address, answer},  // nobody hears what stays on this machine
      {"http://mine/", address, answer},
  };
  Settings::setSetting("MODE", "LOCAL");  // any configuration can say so
  for (const auto& [setupServer, url, heardThen] : cases) {
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", setupServer);
    heard.clear();
    ask(url);
    Http::Request(url, {}, note(), {}, noteError(), noteError());
    EXPECT_TRUE(heard.empty());
    ASSERT_TRUE(happens([&] { return heard.size() == 2; }));
    EXPECT_THAT(heard, ElementsAre(heardThen, heardThen));
  }
  EXPECT_EQ(allAsked().size(), 4U);
}

TEST_F(HttpTest, TheLogKeepsNoKey) {
  answerWith([](const httplib::Request&, httplib::Response& response) { response.status = 404; });
  Http::Request(address, Value::map({{"ak", "secret"}}), {}, {}, noteError(), {}, {.writeSuccessLog = true});
  ASSERT_TRUE(happens([&] { return !heard.empty(); }));
  EXPECT_THAT(heard, ElementsAre("ioError"));
  EXPECT_THAT(Debug::getAllLog(), HasSubstr("IO_ERROR"));
  EXPECT_THAT(Debug::getAllLog(), Not(HasSubstr("secret")));
}

TEST_F(HttpTest, BuildsThatCanPlayWithoutAServerKnowWhetherItIsThere) {
  EXPECT_TRUE(HttpChecker::connectionAvailable());
  Settings::OFFLINE_BEHAVIOUR() = true;
  EXPECT_FALSE(HttpChecker::connectionAvailable());
  for (const auto event : {FwEventType::HTTP_AVAILABLE, FwEventType::HTTP_NOT_AVAILABLE})
    Framework::addEventListener(event,
                                listener([this](const Event& told) { heard.emplace_back(told.type); }));
  HttpChecker::start(address + "mmr.php");
  ASSERT_TRUE(happens([] { return HttpChecker::connectionAvailable(); }));

  answerWith([](const httplib::Request&, httplib::Response& response) { response.status = 500; });
  ASSERT_TRUE(happens([] { return !HttpChecker::connectionAvailable(); }));
  EXPECT_EQ(heard.front(), FwEventType::HTTP_AVAILABLE);
  EXPECT_EQ(heard.back(), FwEventType::HTTP_NOT_AVAILABLE);
}

}  // namespace

}  // namespace ravelo
