#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <future>
#include <random>

#include "platform/device/TestFolder.h"
#include "platform/files/Disk.h"
#include "platform/files/Files.h"
#include "platform/files/KeyValueStore.h"
#include "platform/files/RecordFile.h"
#include "platform/loop/Worker.h"
#include "platform/native/DeviceIdentity.h"
#include "platform/time/Clock.h"

namespace ravelo {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

TEST(FilesTest, NamesCannotLeaveTheirFolder) {
  TestFolder outside;
  const Folder folder(outside.path / "root");
  ASSERT_TRUE(folder.makeFolder("sub"));
  std::ofstream(outside.path / "secret") << "secret";

  const std::string nul("a\0b", 3);
  for (const std::string& name :
       {std::string("../secret"), std::string("sub/../../secret"), std::string("."), std::string(".."),
        std::string("sub/.."), (outside.path / "secret").string(), std::string("sub//x"), nul}) {
    EXPECT_FALSE(folder.resolve(name)) << name;
    EXPECT_FALSE(folder.exists(name)) << name;
    EXPECT_FALSE(folder.read(name)) << name;
    EXPECT_FALSE(folder.write(name, "x")) << name;
    EXPECT_FALSE(folder.removeTree(name)) << name;
    EXPECT_FALSE(folder.folder(name).exists("")) << name;
  }
  EXPECT_TRUE(fs::exists(outside.path / "secret"));
}

TEST(FilesTest, AFolderKeepsWhatIsWritten) {
  TestFolder place;
  const Folder folder(place.path);
  const std::string content("a\0\r\n\xFF", 5);
  EXPECT_TRUE(folder.write("новый/b.bin", content));
  EXPECT_TRUE(folder.write("новый/a", ""));
  EXPECT_EQ(folder.read("новый/b.bin"), content);
  EXPECT_EQ(folder.read("новый/a"), "");
  EXPECT_EQ(folder.size("новый/b.bin"), 5u);
  EXPECT_FALSE(folder.read("новый"));  // a folder is no file
  EXPECT_FALSE(folder.read("missing"));
  EXPECT_THAT(folder.list("новый"), ElementsAre("a", "b.bin"));
  const auto age = DeviceClock().unixMilliseconds() - folder.modified("новый/a").value_or(0);
  EXPECT_LT(std::abs(age), 60'000);
  EXPECT_GT(folder.folder("not/yet/there").freeSpace(), 0u);

  const Folder readOnly(place.path, Folder::Access::READ_ONLY);
  EXPECT_TRUE(readOnly.read("новый/a"));
  EXPECT_FALSE(readOnly.write("новый/a", "x"));
  EXPECT_FALSE(readOnly.remove("новый/a"));
  EXPECT_FALSE(readOnly.folder("новый").write("a", "x"));
}

TEST(FilesTest, DeletingATreeSparesWhatItsLinksLeadTo) {
  TestFolder place;
  const Folder folder(place.path);
  ASSERT_TRUE(folder.write("kept/file", "x"));
  ASSERT_TRUE(folder.write("tree/deep/file", "x"));
  fs::create_directory_symlink(place.path / "kept", place.path / "tree/deep/link");
  EXPECT_TRUE(folder.removeTree("tree"));
  EXPECT_THAT(folder.list(), ElementsAre("kept"));
  EXPECT_TRUE(folder.exists("kept/file"));
}

TEST(FilesTest, InstalledFilesHaveAddresses) {
  TestFolder place;
  const Files files = Files::below(place.path);
  ASSERT_TRUE(Folder(files.installed.path()).write("packs/a.pack", "x"));
  EXPECT_EQ(files.load("app:/packs/a.pack?_pv=p008"), "x");
  EXPECT_FALSE(files.load("packs/a.pack"));
  EXPECT_FALSE(files.load("app:/../documents/user.vo"));
}

// A writer that is killed at any moment leaves one whole file, the old or the new one.
TEST(FilesTest, AKilledWriterLeavesAWholeFile) {
  TestFolder place;
  const Folder folder(place.path);
  constexpr std::size_t SIZE = 200'000;
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < 5; ++i)
    ASSERT_TRUE(folder.write("file", std::string(SIZE, 'a')));
  const auto writing = (std::chrono::steady_clock::now() - start) / 5;

  std::mt19937 random(1);
  int leftovers = 0, versions = 0;  // writers cut off in the middle of it, and after it
  char last = 'a';
  for (int round = 0; round < 100 || leftovers < 10 || versions < 10; ++round) {
    ASSERT_LT(round, 5000);
    int isReady[2];
    ASSERT_EQ(pipe(isReady), 0);
    const pid_t writer = fork();
    ASSERT_GE(writer, 0);
    if (writer == 0) {
      if (write(isReady[1], "", 1) != 1) _exit(1);
      for (char letter = last;;) {
        letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1);
        if (!folder.write("file", std::string(SIZE, letter))) _exit(1);
      }
    }
    char byte;
    ASSERT_EQ(read(isReady[0], &byte, 1), 1);
    close(isReady[0]);
    close(isReady[1]);
    std::this_thread::sleep_for(writing * (random() % 256) / 64);  // of a disk that may be slow
    kill(writer, SIGKILL);
    int status = 0;
    waitpid(writer, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));

    const auto content = folder.read("file");
    ASSERT_TRUE(content);
    ASSERT_EQ(content->size(), SIZE);
    ASSERT_EQ(*content, std::string(SIZE, content->front()));
    versions += content->front() != last;
    last = content->front();
    for (const auto& entry : fs::directory_iterator(place.path))
      if (entry.path() != place.path / "file") {
        ++leftovers;
        fs::last_write_time(entry, fs::file_time_type::clock::now() - std::chrono::hours(2));
      }
    EXPECT_THAT(folder.list(), ElementsAre("file"));
    folder.removePartials();
    ASSERT_EQ(std::distance(fs::directory_iterator(place.path), {}), 1);
  }
}

TEST(FilesTest, WindowsThatWriteOneFileDontDisturbEachOther) {
  TestFolder place;
  const Folder folder(place.path);
  std::vector<std::future<bool>> windows;
  for (const char letter : {'a', 'b', 'c', 'd'})
    windows.push_back(std::async(std::launch::async, [&folder, letter] {
      bool isSound = true;
      for (int i = 0; i < 50 && isSound; ++i) {
        isSound = folder.write("file", std::string(5000, letter));
        const auto content = folder.read("file").value_or("");
        isSound &= content.size() == 5000 && content == std::string(5000, content[0]);
      }
      return isSound;
    }));
  for (auto& window : windows)
    EXPECT_TRUE(window.get());
}

// The disk is slow, and the game ends.
TEST(FilesTest, WhatIsOnItsWayToTheDiskIsThereForTheGame) {
  TestFolder place;
  const Folder folder(place.path);
  ASSERT_TRUE(folder.write("old", "1"));
  Notices notices;
  Worker worker(notices);
  std::promise<void> isAwake;
  worker.run([awake = isAwake.get_future().share()] { awake.wait(); }, [] {});
  {
    Disk disk(worker);
    disk.write(folder, "record", "level 1");
    disk.write(folder, "call", "a win");
    disk.write(folder, "record", "level 2");
    disk.remove(folder, "old");
    EXPECT_EQ(disk.read(folder, "record"), "level 2");
    EXPECT_FALSE(disk.read(folder, "old"));
    EXPECT_THAT(disk.list(folder), ElementsAre("call", "record"));
    EXPECT_THAT(folder.list(), ElementsAre("old")) << "nobody has waited";
  }
  EXPECT_EQ(folder.read("record"), "level 2");
  EXPECT_THAT(folder.list(), ElementsAre("call", "record"));
  isAwake.set_value();
}

// A call is forgotten once the record knows its answer, and the next record is already on its way.
TEST(FilesTest, AGameThatIsKilledLeavesNoLaterChangeWithoutTheEarlierOnes) {
  TestFolder place;
  const Folder folder(place.path);
  ASSERT_TRUE(folder.write("call", "a win"));
  std::promise<std::optional<std::string>> left;
  Notices notices;
  Worker worker(notices);
  std::promise<void> isAwake;
  worker.run([awake = isAwake.get_future().share()] { awake.wait(); }, [] {});
  Disk disk(worker);
  disk.write(folder, "record", "level 2");
  disk.remove(folder, "call");
  worker.run([&] { left.set_value(folder.read("record")); }, [] {});
  disk.write(folder, "record", "level 2, less a booster");
  isAwake.set_value();
  EXPECT_EQ(left.get_future().get(), "level 2");
}

TEST(FilesTest, ARecordFileChangesInPlace) {
  TestFolder place;
  const Folder folder(place.path);
  {
    RecordFile file(folder, "queue/records");
    ASSERT_TRUE(file);
    EXPECT_TRUE(file.append("first."));
    EXPECT_TRUE(file.append("second."));
    EXPECT_EQ(file.read(0, 5), "first");
    EXPECT_TRUE(file.write(0, "F"));
    EXPECT_EQ(file.read(6, 100), "second.");
    EXPECT_EQ(file.read(100, 1), "");
  }
  RecordFile file(folder, "queue/records");
  EXPECT_EQ(file.read(0, 100), "First.second.");
  EXPECT_FALSE(RecordFile(folder, "../records"));
}

TEST(FilesTest, AKeyValueStoreOutlivesTheRun) {
  TestFolder place;
  const Folder folder(place.path);
  Notices notices;
  Worker worker(notices);
  Disk disk(worker);
  KeyValueStore store(disk, folder, "com.ravelo/../x");
  EXPECT_FALSE(store.has("feedsCounter"));
  EXPECT_TRUE(store.get("feedsCounter").isMissing());
  store.set("feedsCounter", Value::map({{"date", 1.5e9}, {"counter", 2}}));
  store.set("nothing", nullptr);

  const KeyValueStore again(disk, folder, "com.ravelo/../x");
  EXPECT_EQ(again.get("feedsCounter")["counter"].toInt(), 2);
  EXPECT_TRUE(again.has("nothing"));
  notices.waitForErrands();
  notices.deliver();
  ASSERT_EQ(folder.list().size(), 1u);
  ASSERT_TRUE(folder.write(folder.list()[0], "damaged"));
  EXPECT_FALSE(KeyValueStore(disk, folder, "com.ravelo/../x").has("nothing"));
}

TEST(FilesTest, ADeviceKeepsTheNameItDrew) {
  TestFolder place, other;
  const Folder folder(place.path);
  const std::string id = DrawnIdentity(folder.folder("new")).id();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), id.npos);
  EXPECT_EQ(DrawnIdentity(folder.folder("new")).id(), id);
  EXPECT_NE(DrawnIdentity(Folder(other.path)).id(), id);
  EXPECT_EQ(fs::status(place.path / "new/device_id").permissions(),
            fs::perms::owner_read | fs::perms::owner_write)
      << "it is a guest's login";
}

// A guest's game hangs on it.
TEST(FilesTest, ADeviceFindsItsNameWhateverHappensToOneFile) {
  const std::string id(32, 'a'), other(32, 'b');
  const auto setting = [](const std::string& name, const std::string& value) {
    return "<settings><setting name=\"" + name + "\" value=\"" + value + "\" /></settings>";
  };
  struct {
    std::string file, copy, settings;
  } cases[] = {
      {id, "", ""},
      {id + "\r\n", "", ""},
      {"", id, ""},
      {id.substr(1), id, ""},
      {"../damaged", id + "\n", ""},
      {id, other, ""},
      {"", "", setting("ExternalID", id + "|gst")},
      {other, "", setting("ExternalID_own", id + "|gst")},
      {id, "", setting("ExternalID_own", "8|fb")},
      {id, id, setting("ExternalID_own", other + "|gst")},
  };
  for (const auto& [file, copy, settings] : cases) {
    TestFolder place;
    const Folder folder(place.path / "documents"), second(place.path / "storage");
    if (!file.empty()) folder.write("device_id", file);
    if (!copy.empty()) second.write("device_id", copy);
    if (!settings.empty()) folder.write("settings.xml", settings);
    const std::string about = file + " / " + copy + " / " + settings;
    EXPECT_EQ(DrawnIdentity(folder, {second}).id(), id) << about;
    folder.remove("settings.xml");
    EXPECT_EQ(DrawnIdentity(folder, {second}).id(), id) << about;
    if (copy == other) continue;
    folder.remove("device_id");
    EXPECT_EQ(DrawnIdentity(folder, {second}).id(), id) << about;
  }
}

TEST(FilesTest, WindowsThatStartTogetherDrawOneName) {
  TestFolder place;
  for (int start = 0; start < 30; ++start) {
    const Folder folder(place.path / std::to_string(start));
    std::vector<std::future<std::string>> windows;
    for (int i = 0; i < 4; ++i)
      windows.push_back(std::async(std::launch::async, [&] { return DrawnIdentity(folder).id(); }));
    for (auto& window : windows) {
      const auto id = window.get();
      ASSERT_EQ(id, folder.read("device_id"));
    }
    EXPECT_THAT(folder.list(), ElementsAre("device_id"));
  }
}

TEST(FilesTest, APhoneIsKnownByADigestOfWhatItsSystemSaidFirst) {
  TestFolder place;
  const auto phone = [&](const char* folder, const char* says) {
    return PhoneIdentity([says] { return says; }, Folder(place.path / folder)).id();
  };
  EXPECT_EQ(phone("phone", "abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(phone("phone", ""), "900150983cd24fb0d6963f7d28e17f72") << "it says nothing at one start";
  const auto drawn = phone("silent", "");
  EXPECT_EQ(drawn.size(), 32u);
  EXPECT_EQ(phone("silent", "abc"), drawn);
}

}  // namespace
}  // namespace ravelo
