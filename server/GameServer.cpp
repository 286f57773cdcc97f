#include "server/GameServer.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <exception>
#include <fstream>
#include <iostream>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "base/Amf3.h"
#include "base/Date.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Clock.h"
#include "server/Database.h"
#include "server/Endpoints.h"
#include "server/Listener.h"
#include "server/PlayersFile.h"
#include "server/Repeats.h"
#include "server/Secrets.h"
#include "server/Tables.h"

namespace ravelo {
namespace {

constexpr const char* LOOPBACK = "127.0.0.1";
constexpr std::string_view OWN_NAMES[] = {LOOPBACK, "localhost", "[::1]"};
constexpr std::size_t LARGEST_REQUEST = 16u << 20;  // a letter to the support carries the whole log
constexpr int INTERNAL_ERROR = 500, INSUFFICIENT_STORAGE = 507;
constexpr const char* BINARY = "application/octet-stream";
constexpr const char* TEXT = "text/plain; charset=utf-8";

std::string pack(const Value& value, bool json) {
  if (json) return Json::write(value);
  const auto written = Amf3::write(value);
  if (!written) throw std::runtime_error("answer is too large");
  return Zlib::compress(*written);
}

// A web page names itself, or else the server that it believes to speak to; and it doesn't know the path.
bool comesFromTheGame(const httplib::Request& request, const std::string& port, const std::string& path) {
  const std::string host = request.get_header_value("Host");
  const auto isHost = [&](std::string_view name) { return host == std::string(name) + port; };
  return !request.has_header("Origin") && std::ranges::any_of(OWN_NAMES, isHost) &&
         Secrets::equal(std::string_view(request.path).substr(0, path.size()), path);
}

// Payments and letters to the support stand in the players' file: only its owner may look in.
std::filesystem::path prepared(const std::filesystem::path& folder) {
  std::error_code error;  // without the folder there is no file either, and that is dealt with
  std::filesystem::create_directories(folder, error);
  std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
  return folder / "players.db";
}

// The address is a new one each time, so the game knows the server by a name that stands in its players'
// file.
std::string nameOf(Database& database, const std::filesystem::path& folder) {
  auto known = database.select("SELECT name FROM server");
  if (known.next()) return known.text(0);
  const auto first = Secrets::digest(std::filesystem::weakly_canonical(folder).string());
  std::string name;
  std::ifstream(folder / "server_id") >> name;  // where older servers have kept it
  if (name.size() != first.size()) name = first;
  database.change("INSERT INTO server VALUES (?)", name);
  return name;
}

}  // namespace

// One request at a time: the players' file has one connection, and the tables belong to one thread at a time.
struct GameServer::State {
  State(int wantedPort, const std::string& key, const std::filesystem::path& dataFolder,
        const std::filesystem::path& contentFolder, const ClocksAhead& clocksAhead, std::string networkSecret,
        bool servesOnePlayer)
      : path("/ravelo/" + (key.empty() ? Secrets::randomHex(16) : key) + '/'),
        server(LARGEST_REQUEST,
               [this](const httplib::Request& request) { return comesFromTheGame(request, port, path); }),
        port(':' + std::to_string(server.open(LOOPBACK, wantedPort))),
        host(LOOPBACK + port),
        tables(Tables::read(contentFolder, host, path)),
        database(PlayersFile::open(prepared(dataFolder))),
        ahead(clocksAhead),
        networkKey(std::move(networkSecret)),
        isAtHome(servesOnePlayer) {
    tables.gameConfig.set("SERVER_ID", nameOf(database, dataFolder));
  }

  const std::string path;
  Listener server;
  const std::string port, host;  // ":40123", "127.0.0.1:40123"
  std::atomic<bool> ended = false;
  std::mutex mutex;
  Tables tables;
  Database database;
  const ClocksAhead ahead;
  const std::string networkKey;
  const bool isAtHome;
};

GameServer::GameServer(int port, const std::string& key, const std::filesystem::path& dataFolder,
                       const std::filesystem::path& contentFolder, const ClocksAhead& ahead,
                       const std::string& networkKey, bool isAtHome)
    : _state(std::make_unique<State>(port, key, dataFolder, contentFolder, ahead, networkKey, isAtHome)) {
  route();
}

GameServer::~GameServer() = default;

std::string GameServer::address() const {
  return "http://" + _state->host + _state->path;
}

void GameServer::run() {
  _state->server.listen_after_bind();
  _state->ended = true;
}

void GameServer::stop() {
  // The library forgets a stop that comes before it has begun: ask until it has heard.
  while (!_state->ended) {
    if (_state->server.is_running()) _state->server.stop();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

void GameServer::route() {
  // The probe by which the game learns whether it is connected.
  _state->server.Get(".*/mmr\\.php", [](const httplib::Request&, httplib::Response& response) {
    response.set_content("ok", TEXT);
  });

  _state->server.Post(R"(.*/(\w+\.php))", [this](const httplib::Request& request, httplib::Response& response,
                                                 const httplib::ContentReader& read) {
    std::string body;
    const bool whole = read([&body](const char* bytes, std::size_t count) {
      body.append(bytes, count);
      return body.size() <= LARGEST_REQUEST;
    });
    if (!whole) {
      if (response.status < 400) response.status = 413;
      return;
    }
    const Reply reply = answer(request.matches[1], request.get_header_value(Repeats::HEADER), body);
    response.status = reply.status;
    response.set_content(reply.content, reply.type);
  });
}

// A refusal is an answer like any other: the game would repeat a failed request. Only what may go better next
// time, a full disk for one, is a failure.
GameServer::Reply GameServer::answer(const std::string& endpointName, std::string_view mark,
                                     std::string_view body) {
  const Endpoint* endpoint = Endpoint::find(endpointName);
  if (!endpoint) return {404, "", TEXT};
  const char* type = endpoint->json ? TEXT : BINARY;
  try {
    const Form form(body);
    const auto refuse = [&](std::string_view reason) {
      return Reply{200, pack(refusal(reason), endpoint->json), type};
    };
    const Action* action = endpoint->findAction(form.text(endpoint->actionField));
    if (!action) return refuse("action");
    const Value content = action->read ? action->read(form) : Value();

    const std::lock_guard lock(_state->mutex);
    Database& database = _state->database;
    Database::Transaction transaction(database);
    const auto machineTime = static_cast<std::int64_t>(Date::now() / 1000) + _state->ahead.clock;
    const auto uptime = Clock::uptime() + _state->ahead.uptime;
    Call call{database,           _state->tables,  form, content, Clock::now(database, machineTime, uptime),
              _state->networkKey, _state->isAtHome};
    if (!endpoint->keyField.empty() && !Accounts::login(call, form.text(endpoint->keyField), action->canWait))
      return refuse("key");
    if (action->once)
      if (auto earlier = Repeats::find(call, mark)) return {200, std::move(*earlier), type};

    std::string reply = pack(action->handler(call), endpoint->json);
    if (call.player != Player::load(database, call.player.id)) call.player.save(database);
    if (action->once) Repeats::remember(call, mark, reply);
    transaction.commit();
    return {200, std::move(reply), type};
  } catch (const std::exception& problem) {
    std::cerr << endpointName << ": " << problem.what() << std::endl;
    const bool isFull = dynamic_cast<const Database::CannotWrite*>(&problem) != nullptr;
    return {isFull ? INSUFFICIENT_STORAGE : INTERNAL_ERROR, "", TEXT};
  }
}

}  // namespace ravelo
