#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "TestRun.h"
#include "base/Json.h"
#include "base/Text.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/storage/CacheColtroller.h"
#include "engine/storage/DeviceCacheManager.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/storage/RequestBackupService.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct StorageTest : TestRun, Lifetime {
  void restart() {
    turns(1);  // all is written
    run.reset();
    run = std::make_unique<Run>(*device);
    DeviceSettingsManager::init("Ravelo");
  }
  Folder files() const { return device->files().documents.folder("Ravelo/documents"); }
};

TEST_F(StorageTest, SettingsOutliveTheRun) {
  DeviceSettingsManager::init("Ravelo");
  EXPECT_EQ(DeviceSettingsManager::getSetting("ExternalID"), "");
  const std::string odd = "<\"a\"> & 'ж'\nb";
  DeviceSettingsManager::setSetting("ExternalID", odd);
  DeviceSettingsManager::setSetting("Empty", "");
  DeviceSettingsManager::setSetting("VERSION_SRC", "s006");
  DeviceSettingsManager::setSetting("Empty", "no more");
  DeviceSettingsManager::setSetting("VERSION_SRC", "s007");

  restart();
  EXPECT_EQ(DeviceSettingsManager::getAllSettings(),
            Value::map({{"Empty", "no more"}, {"VERSION_SRC", "s007"}, {"ExternalID", odd}}));
  const auto all = DeviceSettingsManager::getAllSettings();
  EXPECT_EQ(all.entries()[0].key, "Empty");

  DeviceSettingsManager::clearAllSettings();
  restart();
  EXPECT_EQ(DeviceSettingsManager::getAllSettings().size(), 0U);
  DeviceSettingsManager::setSetting("ExternalID", "x");
  DeviceSettingsManager::resetSettingsToDefault();
  EXPECT_EQ(DeviceSettingsManager::getSetting("ExternalID"), "");

  for (const auto* damaged : {"<settings><setting na", "<other/>", ""}) {
    files().write("settings.xml", damaged);
    restart();
    EXPECT_EQ(DeviceSettingsManager::getAllSettings().size(), 0U);
    turns(1);
    EXPECT_EQ(files().read("settings.xml"), "<settings />\n");
  }
}

TEST_F(StorageTest, NoFileHoldsTheKey) {
  DeviceSettingsManager::init("Ravelo");
  DeviceSettingsManager::setSetting("AuthKey", "secret1");
  EXPECT_EQ(DeviceSettingsManager::getSetting("AuthKey"), "secret1");
  DeviceSettingsManager::saveUserAuthData(Json::parse(R"({"authKey": "secret2", "network": "gst"})"));
  DeviceSettingsManager::saveUserAuthData(R"({"authKey": "secret3", "network": "gst"})");
  EXPECT_EQ(DeviceSettingsManager::getUserAuthData(),
            Json::parse(R"({"authKey": "secret3", "network": "gst"})"));
  DeviceSettingsManager::saveUserData(Json::parse(R"({"account": {"AuthKey": "secret4", "Money": 5}})"));
  EXPECT_EQ(DeviceSettingsManager::getUserData(), Json::parse(R"({"account": {"Money": 5}})"));
  turns(1);
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.is_regular_file()) {
      std::stringstream content;
      content << std::ifstream(file.path()).rdbuf();
      EXPECT_THAT(content.str(), Not(HasSubstr("secret"))) << file;
    }

  // What the first start writes is no key.
  DeviceSettingsManager::saveUserAuthData(Value::map({{"authKey", "initial"}}));
  turns(1);
  EXPECT_THAT(*files().read("user_auth_data.json"), HasSubstr("initial"));
}

TEST_F(StorageTest, DocumentsThatCantBeReadAreMissing) {
  DeviceSettingsManager::init("Ravelo");
  EXPECT_TRUE(DeviceSettingsManager::getGameConfig().isNull());
  DeviceSettingsManager::saveGameConfig("{}");
  EXPECT_EQ(DeviceSettingsManager::getGameConfig(), Value::map());
  turns(1);
  files().write("game_config.json", "{\"a\":");
  EXPECT_TRUE(DeviceSettingsManager::getGameConfig().isNull());

  DeviceSettingsManager::saveUserVO(Value::map({{"Money", 5}}));
  turns(1);
  for (const auto* file : {"user.vo", "user_copy.vo"}) {
    EXPECT_EQ(DeviceSettingsManager::getUserVO(), Value::map({{"Money", 5}})) << "there is a copy";
    files().write(file, "\x0a\x0b\x01\x0bMon");
  }
  EXPECT_TRUE(DeviceSettingsManager::getUserVO().isNull());
}

TEST_F(StorageTest, CountersWaitUntilTheirStoreIsOpen) {
  SharedObjectManager::setData("feedsCounter", 1);
  SharedObjectManager::init("");
  EXPECT_FALSE(SharedObjectManager::enabled());
  EXPECT_TRUE(SharedObjectManager::getData("feedsCounter").isNull());
  SharedObjectManager::init("org.ravelo.game");
  EXPECT_FALSE(SharedObjectManager::hasData("feedsCounter"));
  SharedObjectManager::setData("feedsCounter", 2);
  restart();
  SharedObjectManager::init("org.ravelo.game");
  EXPECT_EQ(SharedObjectManager::getData("feedsCounter"), Value(2));
}

TEST_F(StorageTest, ANewVersionEmptiesItsPartOfTheCache) {
  DeviceSettingsManager::init("Ravelo");
  const auto startWith = [&](const char* src, const char* etc) {
    restart();
    Settings::setSetting("VERSION_SRC", src);
    Settings::setSetting("VERSION_ETC", etc);
    DeviceCacheManager::init();
  };
  const auto save = [&](const char* name, const char* content, bool force) {
    std::string result;
    DeviceCacheManager::saveFileSRC(name, content, force, [&](std::string_view told) { result = told; });
    turns(1);
    return result;
  };
  startWith("s1", "e1");
  device->files().cache.write("precious", "x");
  EXPECT_EQ(save("song", "la", false), DeviceCacheManager::FILE_SAVED);
  EXPECT_EQ(save("song", "di", false), DeviceCacheManager::FILE_NOT_SAVED_ALREADY_EXISTS);
  EXPECT_EQ(save("song", "da", true), DeviceCacheManager::FILE_SAVED);
  EXPECT_EQ(save("../../song", "da", true), DeviceCacheManager::FILE_NOT_SAVED_IO_ERROR);
  DeviceCacheManager::saveFileETC("picture", "p");

  startWith("s1", "e2");
  EXPECT_EQ(DeviceCacheManager::readFileSRC("song"), "da");
  EXPECT_FALSE(DeviceCacheManager::readFileFromCache("picture"));
  DeviceCacheManager::saveFilePACKS("song", "packed");
  turns(1);
  EXPECT_EQ(DeviceCacheManager::readFileFromCache("song"), "packed");
  DeviceCacheManager::saveFileDEPOSITS("song", "bought");
  turns(1);
  DeviceCacheManager::removeFiles("PACKS", {"song", "no such file", "../precious", ""});
  EXPECT_EQ(DeviceCacheManager::readFileFromCache("song"), "bought");

  // What names no folder changes nothing.
  for (const auto* version : {"", "..", "../..", "/", "a/b"}) {
    startWith(version, "e2");
    EXPECT_EQ(DeviceCacheManager::readFileSRC("song"), "da") << version;
  }
  EXPECT_TRUE(device->files().cache.exists("precious"));

  device->handClock()->setUnixMilliseconds(*device->files().cache.modified("SRC/s1/song") + 2000);
  EXPECT_FALSE(DeviceCacheManager::readFileSRC("song", 5000));
  device->handClock()->advance(4000);
  EXPECT_TRUE(DeviceCacheManager::readFileSRC("song", 5000));
}

TEST_F(StorageTest, MemoryIsGivenBackNotTooOften) {
  const auto& clock = *device->handClock();
  const auto start = clock.unixMilliseconds();
  Http::notCompleatedRequestsLog()[1] = {start - 31'000, "old", {}, ""};
  Http::notCompleatedRequestsLog()[2] = {start - 1'000, "new", {}, ""};
  auto& watch = CacheColtroller::getInstance();
  watch.start({.forcedCleanInterval = 5'000});
  const auto cleaningsUntil = [&](int moment) {
    for (; clock.unixMilliseconds() < start + moment; turns(1))
      watch.doForcedClean();
    return Text::split(Debug::getAllLog(), "ForcedClean done. ").size() - 1;
  };
  EXPECT_EQ(cleaningsUntil(4'000), 1U);
  EXPECT_EQ(Http::notCompleatedRequestsLog().size(), 1U);
  EXPECT_EQ(cleaningsUntil(8'000), 2U);
}

struct RequestBackupTest : StorageTest {
  // The numbers of the waiting requests.
  static std::vector<int> waiting(const RequestBackupService& queue) {
    std::vector<int> numbers;
    for (int index = 0; index < queue.length(); ++index)
      numbers.push_back(queue.getRequest(index)["n"].toInt());
    return numbers;
  }
  static Value request(int number) { return Value::map({{"n", number}}); }

  const Folder& cache = device->files().cache;
};

TEST_F(RequestBackupTest, RequestsWaitInOrderUntilTheNextRun) {
  RequestBackupService queue("waiting");
  EXPECT_EQ(queue.length(), -1);
  EXPECT_EQ(queue.appendLast(request(1)), -1);
  ASSERT_TRUE(queue.run());
  EXPECT_FALSE(queue.run());
  EXPECT_TRUE(queue.removeFirst().isNull());

  const auto third = request(3);
  for (const auto& next : {request(1), request(2), third, request(4)})
    queue.appendLast(next);
  EXPECT_EQ(queue.indexOf(third), 2);
  EXPECT_EQ(queue.indexOf(request(3)), -1);
  EXPECT_EQ(queue.removeFirst(), request(1));
  EXPECT_EQ(queue.removeLast(), request(4));
  queue.appendFirst(request(0));

  RequestBackupService next("waiting");
  ASSERT_TRUE(next.run());
  EXPECT_THAT(waiting(next), ElementsAre(0, 2, 3));
  next.removeFirst();
  next.close();
  ASSERT_TRUE(next.run());
  EXPECT_THAT(waiting(next), ElementsAre(2, 3));
  next.erase();
  EXPECT_FALSE(next.run());

  RequestBackupService forgetful("waiting", true);
  ASSERT_TRUE(forgetful.run());
  EXPECT_EQ(forgetful.length(), 0);
}

TEST_F(RequestBackupTest, ADamagedFileKeepsWhatCanBeRead) {
  RequestBackupService queue("waiting");
  queue.run();
  queue.appendLast(request(1));
  queue.appendLast(request(2));
  queue.close();
  const auto content = *cache.read("waiting.bak");
  cache.write("waiting.bak", content.substr(0, content.size() - 1));

  int reports = 0;
  queue.addEventListener(RequestBackupService::FILE_CORRUPTED, listener([&](const Event&) { ++reports; }));
  ASSERT_TRUE(queue.run());
  EXPECT_EQ(reports, 1);
  EXPECT_THAT(waiting(queue), ElementsAre(1));
  queue.appendLast(request(3));
  queue.close();
  ASSERT_TRUE(queue.run());
  EXPECT_EQ(reports, 1);
  EXPECT_THAT(waiting(queue), ElementsAre(1, 3));
}

}  // namespace

}  // namespace ravelo
