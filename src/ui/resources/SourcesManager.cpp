/*
 * Brings pictures from the device or the network into containers, or announces them by a code. A
 * request waits in _objectsStack while _loading holds its file, so many requests for one address
 * share one load. The content is decoded on the worker, becomes a texture in _loadedSources, and
 * after a short delay placeWaiting() serves the requests whose pictures have come. The key
 * throughout is the MD5 of the address, and the entry in _loading must last until onDecoded() or
 * forget() removes it, because the steps between look it up with at().
 */
#include "ui/resources/SourcesManager.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/Md5.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/DeviceCacheManager.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int AT_ONCE = 10;
constexpr int PLACING_INTERVAL = 250;  // milliseconds: many places are filled in one go
constexpr int LARGEST_SIDE = 1024;     // in pixels; strangers' photos may be any size

SourcesManager& self() {
  return Run::get<SourcesManager>();
}

// Only a phone build that is not standalone reads from "app:/sources/". Off mobile the version
// becomes part of the address and so of the key: a new version counts as another picture.
std::string addressOf(std::string_view folder, std::string_view fileName) {
  const bool isPhone = Settings::MOBILE() && !Settings::STANDALONE();
  auto address = isPhone ? "app:/sources/" : Urls::STATIC_SERVER_SRC() + "sources/";
  address.append(folder).append("/").append(fileName);
  return Settings::MOBILE() ? address : address + "?v=" + Settings::VERSION_SRC();
}

std::optional<Bitmap> read(const std::string& file) {
  auto picture = Bitmap::decode(file);
  // Halves until the longer side fits: 3000 becomes 1500, then 750. A picture that could not be
  // decoded skips the loop and stays empty.
  while (picture && std::max(picture->width(), picture->height()) > LARGEST_SIDE)
    picture = picture->halved();
  return picture;
}

// A "stretcher" child sets the box, else the picture placed before, else the bounds of the whole
// place.
Rectangle boxOf(const Container& place) {
  for (const auto* child : {"stretcher", "source"})
    if (const auto found = place.childNamed(child)) return found->bounds();
  return place.boundsUnder({});
}

}  // namespace

SourcesManager::SourcesManager()
    : _queue(Run::device().files(), Run::device().worker(), Run::device().http(), AT_ONCE,
             [this](const std::string& key, const std::optional<std::string>& content) {
               onLoaded(key, content);
             }) {}

void SourcesManager::addSource(const std::shared_ptr<Container>& place, std::string_view folder,
                               std::string_view fileName, const Options& options) {
  self().add({addressOf(folder, fileName), std::string(folder), std::string(fileName)},
             {.place = place, .options = options});
}

void SourcesManager::loadSource(const std::shared_ptr<Container>& place, std::string_view uri,
                                const Options& options) {
  self().add({std::string(uri), "", ""}, {.place = place, .options = options});
}

void SourcesManager::announceSource(std::string_view code, std::string_view folder,
                                    std::string_view fileName) {
  self().add({addressOf(folder, fileName), std::string(folder), std::string(fileName)},
             {.code = std::string(code)});
}

// A loaded picture is used at once, without the delay. Otherwise the request is put in line before
// the load begins, so that the result finds it, and a second request for a key being loaded stops
// there.
void SourcesManager::add(const File& file, Request request) {
  const auto key = request.key = md5(file.uri);
  if (const auto known = _loadedSources.find(key); known != _loadedSources.end()) {
    known->second.lastUse = ++_uses;
    return processSource(request, known->second.picture);
  }
  _objectsStack.push_back(std::move(request));
  if (!_loading.emplace(key, file).second) return;
  if (auto content = readFromDevice(file)) return decode(key, std::move(*content), true);
  fetch(key);
}

// By the digest of its name, as the game saves it; or by the name itself, as others may have put it there.
std::optional<std::string> SourcesManager::readFromDevice(const File& file) {
  // Files from loadSource() have no name, so they are neither looked up here nor stored by save().
  if (file.name.empty()) return std::nullopt;
  const auto name = file.folder + "/" + file.name;
  auto content = DeviceCacheManager::readFileFromCache(md5(name));
  return content ? content : DeviceCacheManager::readFileSRC(name);
}

void SourcesManager::fetch(const std::string& key) {
  _queue.append(key, _loading.at(key).uri);
  _queue.start();
}

void SourcesManager::onLoaded(const std::string& key, const std::optional<std::string>& content) {
  if (content) return decode(key, *content, false);
  Debug::error("SourcesManager: there is no picture " + _loading.at(key).uri);
  forget(key);
}

void SourcesManager::decode(const std::string& key, std::string content, bool isFromDevice) {
  // Shared, because the worker reads the bytes and the callback may still have to save them.
  const auto file = std::make_shared<const std::string>(std::move(content));
  Run::device().worker().run([file] { return read(*file); },
                             alive([this, key, file, isFromDevice](const std::optional<Bitmap>& picture) {
                               // The fetched content comes back with isFromDevice false, so a
                               // second failure ends in forget() and not in another fetch.
                               if (isFromDevice && !picture) return fetch(key);  // it was damaged
                               // Saved only once it has proved to be a picture, and before
                               // onDecoded(), which erases the entry of _loading that is read
                               // here.
                               if (!isFromDevice && picture) save(_loading.at(key), *file);
                               onDecoded(key, picture);
                             }));
}

void SourcesManager::save(const File& file, const std::string& content) {
  if (!file.name.empty() && isWebAddress(file.uri))
    DeviceCacheManager::saveFileSRC(md5(file.folder + "/" + file.name), content, true);
}

void SourcesManager::onDecoded(const std::string& key, const std::optional<Bitmap>& picture) {
  if (!picture) {
    Debug::warn("SourcesManager::processSource - not supported format yet: " + _loading.at(key).uri);
    return forget(key);
  }
  _loading.erase(key);
  _loadedSources[key] = {std::make_shared<Texture>(Run::device().renderer().createTexture(*picture)),
                         ++_uses};
  // The first picture starts the timer and the rest join it: those ready 100 and 240 milliseconds
  // later are placed in the same go.
  if (std::exchange(_willPlace, true)) return;
  Run::device().timers().callAfter(PLACING_INTERVAL, alive([this] { placeWaiting(); }));
}

// Whoever asks for it again has it tried again.
void SourcesManager::forget(const std::string& key) {
  _loading.erase(key);
  std::erase_if(_objectsStack, [&key](const Request& request) { return request.key == key; });
}

void SourcesManager::placeWaiting() {
  // Cleared first, so that a picture decoded from now on starts a timer of its own.
  _willPlace = false;
  std::set<std::string> kept, placed;
  // The list is taken out whole, since a listener of SOURCE_LOADED may add requests during the
  // loop. Those whose picture has not come go back in line.
  for (const Request& request : std::exchange(_objectsStack, {})) {
    const auto loaded = _loadedSources.find(request.key);
    if (loaded == _loadedSources.end()) {
      _objectsStack.push_back(request);
      continue;
    }
    const Picture picture = loaded->second.picture;
    placed.insert(request.key);
    if (request.options.cache) kept.insert(request.key);
    processSource(request, picture);
  }
  // One request with the cache option is enough to keep a picture; if none of those just served
  // had it, the manager lets go of it.
  for (const auto& key : placed)
    if (!kept.contains(key)) _loadedSources.erase(key);
  dropUnused();
}

void SourcesManager::dropUnused() {
  std::vector<std::pair<std::uint64_t, std::string>> unused;
  // A count of 1 means that the map alone holds the picture.
  for (const auto& [key, loaded] : _loadedSources)
    if (loaded.picture.use_count() == 1) unused.emplace_back(loaded.lastUse, key);
  // Also keeps the unsigned subtraction below from wrapping around.
  if (unused.size() <= MOST_UNUSED) return;
  // Sorted by lastUse, the longest unused first: with three above MOST_UNUSED, the first three go.
  std::ranges::sort(unused);
  for (std::size_t i = 0; i < unused.size() - MOST_UNUSED; ++i)
    _loadedSources.erase(unused[i].second);
}

void SourcesManager::processSource(const Request& request, const Picture& picture) {
  if (!request.code.empty())
    return Framework::dispatchEventWith(
        FwEventType::SOURCE_LOADED,
        Value::map({{"code", request.code}, {"content", Value::native(picture)}}));
  const auto place = request.place.lock();
  if (!place || place->isDisposed()) return;

  // Measured before the children are removed, as the box may be one of them.
  const Rectangle box = boxOf(*place);
  place->removeChildren(true);
  const auto image = place->addChild(std::make_shared<Image>(picture));
  // The name lets boxOf() find it when the place is filled again and the "stretcher" is gone.
  image->name = "source";
  const double x = box.width / picture->width(), y = box.height / picture->height();
  if (request.options.fit == Fit::STRETCH) {
    image->setScaleX(x);
    image->setScaleY(y);
    return;
  }
  // A box of 200 by 100 and a picture of 400 by 400 give x = 0.5 and y = 0.25. COVER takes 0.5 and
  // overflows in height; the other takes 0.25 and leaves room at the sides.
  image->setScale(request.options.fit == Fit::COVER ? std::max(x, y) : std::min(x, y));
  image->setPosition((box.width - image->width()) / 2, (box.height - image->height()) / 2);
}

}  // namespace ravelo
