#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <string>

#include "server/GameClient.h"

namespace ravelo {

namespace {

// Starts the program without a screen, and ends it as the system does once it is ready. Its log.
std::string play(const ServerProgram& server, const std::string& home) {
  int lines[2];
  EXPECT_EQ(pipe(lines), 0);
  const pid_t game = fork();
  if (game == 0) {
    dup2(lines[1], STDERR_FILENO);
    setenv("RAVELO_SERVER", ("http://127.0.0.1:" + std::to_string(server.port()) + "/ravelo/").c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1);  // graphics drivers leave some memory behind
    for (const char* folder : {"HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME"})
      setenv(folder, home.c_str(), 1);
    alarm(120);
    execl(BINARY_DIR "/ravelo", "ravelo", nullptr);
    _exit(127);
  }
  close(lines[1]);

  std::string log;
  std::FILE* output = fdopen(lines[0], "r");
  for (char line[1024]; !log.ends_with(" >> Ready\n") && std::fgets(line, sizeof line, output);)
    log += line;
  kill(game, SIGTERM);
  for (char line[1024]; std::fgets(line, sizeof line, output);)
    log += line;
  std::fclose(output);
  int status = 0;
  waitpid(game, &status, 0);
  EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << log;
  EXPECT_NE(log.find(" >> Ready\n"), log.npos) << log;
  EXPECT_EQ(log.find("[ERROR]"), log.npos) << log;
  return log;
}

TEST(Program, FindsThePlayerAgainAtTheNextStart) {
  const auto home = testing::TempDir() + "ravelo_home";
  ServerProgram server;
  EXPECT_NE(play(server, home).find("Level 1 waits"), std::string::npos);
  server.edit("UPDATE players SET level = 7");
  EXPECT_NE(play(server, home).find("Level 7 waits"), std::string::npos);
  std::filesystem::remove_all(home);
}

}  // namespace

}  // namespace ravelo
