#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <string>

namespace {

// The whole game, without a screen: it starts, loads its packs, and ends cleanly when the system asks.
TEST(Program, StartsLoadsAndEndsWhenAsked) {
  const std::filesystem::path program = BINARY_DIR "/ravelo";
  if (!exists(program)) GTEST_SKIP() << "build the target ravelo first";
  const auto home = testing::TempDir() + "ravelo_home";

  int lines[2];
  ASSERT_EQ(pipe(lines), 0);
  const pid_t game = fork();
  if (game == 0) {
    dup2(lines[1], STDERR_FILENO);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1);  // graphics drivers leave some memory behind
    for (const char* folder : {"HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME"})
      setenv(folder, home.c_str(), 1);
    alarm(120);
    execl(program.c_str(), program.c_str(), nullptr);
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
  std::filesystem::remove_all(home);

  EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << log;
  EXPECT_NE(log.find(" >> Ready\n"), log.npos) << log;
  EXPECT_EQ(log.find("[ERROR]"), log.npos) << log;
}

}  // namespace
