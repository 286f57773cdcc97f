#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <string>
#include <thread>

#include "server/GameClient.h"

namespace ravelo {

namespace {

namespace fs = std::filesystem;

// A player's copy of the project, in a folder with a space in its name. Its build only fetches the programs
// that are already there.
class RunScript : public testing::Test {
 protected:
  RunScript() {
    prctl(PR_SET_CHILD_SUBREAPER, 1);  // the server becomes ours when the game has ended
    fs::create_directories(home);
    for (const char* name : {"run", "CMakePresets.json"})
      fs::copy(fs::path(SOURCE_DIR) / name, folder / name);
    fs::create_symlink(folder / "run", link);
    for (const char* name : {"tools", "content"})
      fs::create_directory_symlink(fs::path(SOURCE_DIR) / name, folder / name);
    std::ofstream(folder / "CMakeLists.txt") << R"(
      cmake_minimum_required(VERSION 3.25)
      project(ravelo NONE)
      file(MAKE_DIRECTORY "${CMAKE_BINARY_DIR}/server")
      set(link COMMAND ${CMAKE_COMMAND} -E create_symlink)
      add_custom_target(ravelo ${link} ")" BINARY_DIR R"(/ravelo" ravelo)
      add_custom_target(ravelo_server ${link} ")" SERVER R"(" server/ravelo_server))";
  }
  ~RunScript() override { fs::remove_all(folder); }

  struct Play {
    std::string log;
    int status = 0, serverStatus = 0;
  };
  // Runs the script as poorly as launchers do: through a link, from anywhere, without a home, input or
  // output. Sends the game a signal once it is ready, and waits until nothing runs any more.
  Play play(int signal, const char* display = "offscreen",
            const std::function<void()>& whenReady = {}) const {
    int lines[2];
    EXPECT_EQ(pipe2(lines, O_CLOEXEC), 0);
    const pid_t game = fork();
    if (game == 0) {
      setpgid(0, 0);
      dup2(lines[1], STDERR_FILENO);
      unsetenv("RAVELO_SERVER");
      unsetenv("HOME");
      for (const char* variable : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME"})
        setenv(variable, home.c_str(), 1);
      setenv("SDL_VIDEODRIVER", display, 1);
      setenv("SDL_AUDIODRIVER", "dummy", 1);
      setenv("ASAN_OPTIONS", "detect_leaks=0", 1);  // graphics drivers leave some memory behind
      alarm(600);
      close(STDIN_FILENO);
      close(STDOUT_FILENO);
      if (chdir("/") == 0) execl(link.c_str(), "play", nullptr);
      _exit(127);
    }
    close(lines[1]);
    std::FILE* output = fdopen(lines[0], "r");
    Play play;
    const auto isUp = [&] {
      return play.log.ends_with(" >> Ready\n") || play.log.find(" >> The game can't start") != play.log.npos;
    };
    for (char line[1024]; !isUp() && std::fgets(line, sizeof line, output);)
      play.log += line;
    std::fclose(output);  // the game goes on when nobody reads its log
    if (whenReady) whenReady();
    if (signal) kill(game, signal);
    waitForAll(game, play);
    return play;
  }

  // The process that serves these players, and how it was called. 0: none.
  pid_t findServer(std::string& call) const {
    for (const auto& entry : fs::directory_iterator("/proc")) {
      std::ifstream file(entry.path() / "cmdline");
      std::string line;
      std::getline(file, line);  // it may have ended meanwhile
      if (line.find("ravelo_server") == line.npos || line.find(home.string()) == line.npos) continue;
      call = line;
      return std::atoi(entry.path().filename().c_str());
    }
    return 0;
  }

  static constexpr std::chrono::minutes PATIENCE{2};  // with a machine that is busy

  const fs::path folder = testing::TempDir() + "ravelo games " + std::to_string(getpid()),
                 home = folder / "home", link = folder / "a link";

 private:
  static void waitForAll(pid_t game, Play& play) {
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    while (std::chrono::steady_clock::now() < end) {
      int status = 0;
      const pid_t ended = waitpid(-1, &status, WNOHANG);
      if (ended < 0) return;
      if (ended == 0) std::this_thread::sleep_for(std::chrono::milliseconds(5));
      if (ended > 0) (ended == game ? play.status : play.serverStatus) = status;
    }
    ADD_FAILURE() << "Something goes on without the game";
    kill(-game, SIGKILL);
  }
};

TEST_F(RunScript, FindsThePlayerAgain) {
  const auto first = play(SIGTERM);
  EXPECT_EQ(first.status, 0);
  EXPECT_NE(first.log.find("LastLevel = 1"), std::string::npos) << first.log;

  ServerProgram::edit(home / "ravelo_server/players.db", "UPDATE players SET level = 7");
  const auto second = play(SIGKILL);
  EXPECT_NE(second.log.find("LastLevel = 7"), std::string::npos) << second.log;
  EXPECT_EQ(first.serverStatus, 0);
  EXPECT_EQ(second.serverStatus, 0);
  // Here nobody logs in to a social network.
  const auto log = first.log + second.log;
  for (auto error = log.find("[ERROR]"); error != log.npos; error = log.find("[ERROR]", error + 1)) {
    const auto line = log.substr(error, log.find('\n', error) - error);
    EXPECT_NE(line.find("FB native extension must be initialized"), line.npos) << line;
  }
}

// At the same address, or the game would never find it.
TEST_F(RunScript, ReplacesAServerThatHasDied) {
  std::string first, second, variables;
  const auto play = this->play(SIGTERM, "offscreen", [&] {
    const pid_t server = findServer(first);
    ASSERT_GT(server, 0);
    kill(server, SIGKILL);
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    for (pid_t next = 0; next <= 0 || next == server; next = findServer(second)) {
      ASSERT_LT(std::chrono::steady_clock::now(), end);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    std::ifstream environment("/proc/" + std::to_string(findServer(second)) + "/environ");
    while (std::getline(environment, variables, '\0') && !variables.starts_with("RAVELO_SERVER_KEY=")) {
    }
  });
  EXPECT_EQ(play.status, 0);
  EXPECT_EQ(play.serverStatus, 0);
  EXPECT_NE(second.find("--port"), second.npos) << second;
  const auto key = variables.substr(variables.find('=') + 1);
  EXPECT_EQ(key.size(), 32U);
  EXPECT_EQ(second.find(key), second.npos) << "everybody can read how it was called";
}

TEST_F(RunScript, TellsWhatIsWrong) {
  const auto blind = play(0, "none");
  EXPECT_NE(blind.status, 0);
  EXPECT_NE(blind.log.find("Ravelo can't start: No display"), std::string::npos) << blind.log;

  fs::create_directories(home / "ravelo_server");
  ServerProgram::edit(home / "ravelo_server/players.db",
                      "CREATE TABLE songs (title TEXT); PRAGMA user_version = 1000");
  const auto alone = play(SIGTERM);  // a window says it until it is closed
  EXPECT_NE(alone.status, 0);
  EXPECT_NE(alone.log.find("The game can't start: game_is_older"), std::string::npos) << alone.log;
}

}  // namespace

}  // namespace ravelo
