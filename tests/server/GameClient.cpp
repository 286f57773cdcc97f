#include "GameClient.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <stdexcept>
#include <utility>

#include "base/Amf3.h"
#include "base/Text.h"
#include "base/Zlib.h"
#include "server/Secrets.h"

namespace ravelo {

ServerProgram::ServerProgram(std::string content) : _content(std::move(content)) {
  std::string name = std::filesystem::temp_directory_path() / "ravelo-server-XXXXXX";
  if (!mkdtemp(name.data())) throw std::runtime_error("no folder for players");
  _folder = name;
  _latestContent = _content;
  start();
}

ServerProgram::~ServerProgram() {
  // A leak or a sanitizer's complaint shows in the exit code.
  if (_process && close() != 0) ADD_FAILURE() << "the server ended badly";
  std::filesystem::remove_all(_folder);
}

std::string ServerProgram::proofOf(const std::string& name, const std::string& key, int seconds) {
  const auto content = name + '.' + std::to_string(std::time(nullptr) + seconds);
  return content + '.' + Secrets::sign(key, content);
}

void ServerProgram::start() {
  int input[2];
  int output[2];
  if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
  _process = fork();
  if (_process == 0) {
    std::signal(SIGXFSZ, SIG_IGN);  // a full disk is an error like any other
    dup2(input[0], STDIN_FILENO);
    dup2(output[1], STDOUT_FILENO);
    setenv("RAVELO_SERVER_KEY", "test", 1);
    setenv("RAVELO_NETWORK_KEY", NETWORK_KEY, 1);
    execl(SERVER, SERVER, "--port", std::to_string(_port).c_str(), "--data", _folder.c_str(), "--content",
          _content.c_str(), "--clock-ahead", std::to_string(_clockAhead).c_str(), "--uptime-ahead",
          std::to_string(_uptimeAhead).c_str(), "--at-home", _isAtHome ? "yes" : "no", nullptr);
    _exit(127);
  }
  ::close(input[0]);
  ::close(output[1]);
  _input = input[1];
  FILE* lines = fdopen(output[0], "r");
  int port = 0;
  if (std::fscanf(lines, "http://127.0.0.1:%d/ravelo/test/", &port) != 1)
    throw std::runtime_error("the server did not start");
  if (_port != port) _port = port;  // clients on other threads may be reading it
  std::fclose(lines);
}

std::string ServerProgram::address() const {
  return "http://127.0.0.1:" + std::to_string(_port) + "/ravelo/test/";
}

void ServerProgram::kill() {
  ::kill(_process, SIGKILL);
  close();
}

void ServerProgram::move() {
  const std::filesystem::path file = playersFile(), old = _folder;
  _folder += "-moved";
  std::filesystem::create_directory(_folder);
  std::filesystem::rename(file, playersFile());
  std::filesystem::remove_all(old);
}

int ServerProgram::close() {
  ::close(_input);
  int status = 0;
  waitpid(_process, &status, 0);
  _process = 0;
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void ServerProgram::fillDisk(bool isFull) const {
  const rlimit room{isFull ? 0 : RLIM_INFINITY, RLIM_INFINITY};
  if (prlimit(_process, RLIMIT_FSIZE, &room, nullptr) != 0) throw std::runtime_error("no limit");
}

void ServerProgram::edit(const std::filesystem::path& playersFile, const std::string& sql) {
  sqlite3* file = nullptr;
  sqlite3_open(playersFile.c_str(), &file);
  sqlite3_busy_timeout(file, 10000);  // a server may be writing
  const int result = sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr);
  sqlite3_close(file);
  if (result != SQLITE_OK) throw std::runtime_error(sql);
}

Value GameClient::enter() {
  const std::string identity = _device + "|gst";
  const Value first = setup({{"act", "getGameData"}, {"eid", identity}, {"loadUserAuthData", "true"}});
  key = first["userAuthData"]["authKey"].toText();
  return setup({{"act", "getGameData"}, {"eid", identity}, {"ak", key}});
}

Value GameClient::setup(Fields fields) {
  return post("setup.php", "", "", fields);
}

Value GameClient::lobby(std::string_view action, Fields fields) {
  return post("lobby.php", "authKey", action, fields);
}

Value GameClient::post(std::string_view endpoint, std::string_view keyField, std::string_view action,
                       Fields fields) {
  _address = std::string(endpoint) + "?network=gst&lang=en";
  ++_mark;
  _body = "gid=" + _device;
  const auto add = [this](std::string_view name, std::string_view value) {
    _body += '&' + std::string(name) + '=' + Text::percentEncode(value);
  };
  for (const auto& [name, value] : fields)
    add(name, value);
  if (!keyField.empty()) add(keyField, key);
  if (!action.empty()) add("action", action);
  return repeat();
}

Value GameClient::repeat() {
  return decode(send(_address, _body, _device + std::to_string(_mark)));
}

httplib::Result GameClient::send(const std::string& address, const std::string& body,
                                 const std::string& mark) const {
  httplib::Client client("127.0.0.1", _server.port());
  client.set_read_timeout(30);
  return client.Post("/ravelo/test/" + address, {{"Idempotency-Key", mark}}, body,
                     "application/x-www-form-urlencoded");
}

Value GameClient::decode(const httplib::Result& result) {
  if (!result || result->status != 200) return {};
  const auto content = Zlib::uncompress(result->body);
  return content ? Amf3::read(*content).value : Value(result->body);
}

}  // namespace ravelo
