#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "platform/files/LoadQueue.h"

namespace ravelo {

class Bitmap;
class Container;
class Texture;

// Fills places on the screen with single pictures that no pack brings: a friend's photo, a picture that is
// published after the game.
//
//   SourcesManager::addSource(holder, "events", "summer.png");                 // of the game's static server
//   SourcesManager::loadSource(holder, user->Photo(), {.fit = Fit::COVER});
//
// The place is a container: the picture takes the place of its children and the size of its child
// "stretcher", or of the picture that it held before, or its own. It shows what it held until the new one has
// come, which may be never.
//
// A picture is loaded once, whoever asks for it. Those that nobody shows any more stay ready for reuse.
class SourcesManager : public Lifetime {
 public:
  // The last two keep its proportions and put it in the middle: inside the place, or over all of it.
  enum class Fit : std::uint8_t { STRETCH, INSIDE, COVER };
  struct Options {
    Fit fit = Fit::STRETCH;
    bool cache = true;  // stays in memory
  };

  // A file of the folder "sources/" of the static server, or of the game's own on a phone. What has come from
  // the server is kept on the device until the game's content has another version.
  static void addSource(const std::shared_ptr<Container>& place, std::string_view folder,
                        std::string_view fileName, const Options& options);
  static void addSource(const std::shared_ptr<Container>& place, std::string_view folder,
                        std::string_view fileName) {
    addSource(place, folder, fileName, {});
  }
  // A picture of the web, or "app:/…" beside the program. It is not kept on the device.
  static void loadSource(const std::shared_ptr<Container>& place, std::string_view uri,
                         const Options& options);
  // Shows nothing: FwEventType::SOURCE_LOADED tells {code, content}, the latter a native Texture.
  static void announceSource(std::string_view code, std::string_view folder, std::string_view fileName);

  static constexpr std::size_t MOST_UNUSED = 50;

  SourcesManager();

 private:
  using Picture = std::shared_ptr<Texture>;
  struct Request {
    std::string key = {};  // of the picture
    std::weak_ptr<Container> place = {};
    std::string code = {};  // instead of a place
    Options options = {};
  };
  struct Loaded {
    Picture picture;
    std::uint64_t lastUse;
  };
  struct File {
    std::string uri, folder, name;  // without a name it is not kept on the device
  };

  void add(const File& file, Request request);
  static std::optional<std::string> readFromDevice(const File& file);
  void fetch(const std::string& key);
  void onLoaded(const std::string& key, const std::optional<std::string>& content);
  void decode(const std::string& key, std::string content, bool isFromDevice);
  static void save(const File& file, const std::string& content);
  void onDecoded(const std::string& key, const std::optional<Bitmap>& picture);
  void forget(const std::string& key);
  void placeWaiting();
  void dropUnused();
  static void processSource(const Request& request, const Picture& picture);

  LoadQueue _queue;
  std::map<std::string, Loaded> _loadedSources;  // by the digest of the address
  std::map<std::string, File> _loading;
  std::vector<Request> _objectsStack;  // places that wait, in the order in which they were given
  std::uint64_t _uses = 0;
  bool _willPlace = false;
};

}  // namespace ravelo
