/*
 * Checks the door through which other programs on a Linux machine hand a text to this one, over a
 * Unix socket. The fixture makes a private runtime folder, then a headless device; send() plays
 * the caller while turning the device, since door and caller share one thread.
 */
#include <gtest/gtest.h>

#ifdef __linux__

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdlib>
#include <string>
#include <vector>

#include "platform/device/TestFolder.h"
#include "platform/loop/Device.h"
#include "platform/native/LocalDoor.h"

namespace ravelo {
namespace {

class LocalDoorTest : public testing::Test {
 protected:
  LocalDoorTest() {
    std::filesystem::permissions(folder.path, std::filesystem::perms::owner_all);
    // Set before any door opens; the last test shows that without it none does.
    setenv("XDG_RUNTIME_DIR", folder.path.c_str(), 1);
    device = Device::headless(folder.path / "device");
  }
  ~LocalDoorTest() override { unsetenv("XDG_RUNTIME_DIR"); }

  std::unique_ptr<LocalDoor> open() {
    return std::make_unique<LocalDoor>(*device, "door", 1000,
                                       [this](const std::string& text) { heard.push_back(text); });
  }
  // How many bytes got through.
  std::size_t send(const std::string& text, std::size_t times = 1) {
    // Non-blocking, because a full buffer would otherwise stop the thread that has to empty it.
    const int caller = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0);
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // One byte less than the room, so the zeroed address keeps its final zero.
    LocalDoor::placeOf("door").string().copy(address.sun_path, sizeof address.sun_path - 1);
    EXPECT_EQ(connect(caller, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    std::size_t sent = 0;
    // Gives up after 20 full buffers, or at once when the door hangs up.
    for (int patience = 0; sent < text.size() * times && patience < 20;) {
      const ssize_t size = ::send(caller, text.data(), text.size(), MSG_NOSIGNAL);
      if (size > 0) sent += static_cast<std::size_t>(size);
      if (size < 0 && errno != EAGAIN) break;
      if (size < 0) ++patience;
      if (size < 0 || sent == text.size() * times) turns(5);
    }
    shutdown(caller, SHUT_WR);
    // The door must see the end of the text before it is heard.
    turns(10);
    close(caller);
    return sent;
  }
  void turns(int count) {
    while (count-- > 0)
      device->turn();
  }

  const TestFolder folder;
  std::unique_ptr<Device> device;
  std::vector<std::string> heard;
};

TEST_F(LocalDoorTest, LetsInOneTextAfterTheOtherButNoFlood) {
  auto door = open();
  ASSERT_TRUE(door->isOpen());
  send("{\"a\": 1}");
  // The flood is cut off early, and the next caller is still served.
  EXPECT_LT(send(std::string(1 << 20, 'x'), 1024), 16u << 20);  // of a gigabyte
  send("still there");
  EXPECT_EQ(heard, (std::vector<std::string>{"{\"a\": 1}", "still there"}));

  // The first door still stands here; after the reset the same name is free again.
  EXPECT_TRUE(open()->isTaken());
  door.reset();
  EXPECT_TRUE(open()->isOpen());
}

TEST_F(LocalDoorTest, StandsInPrivateFoldersAlone) {
  // One more right for strangers is enough to keep it shut.
  std::filesystem::permissions(folder.path, std::filesystem::perms::others_read,
                               std::filesystem::perm_options::add);
  EXPECT_FALSE(open()->isOpen());
  unsetenv("XDG_RUNTIME_DIR");
  EXPECT_FALSE(open()->isOpen());
}

}  // namespace
}  // namespace ravelo

#endif
