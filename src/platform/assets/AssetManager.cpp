#include "platform/assets/AssetManager.h"

#include <algorithm>
#include <exception>
#include <optional>
#include <pugixml.hpp>
#include <span>
#include <utility>

#include "base/Json.h"
#include "base/Zlib.h"
#include "platform/assets/Pack.h"
#include "platform/assets/PixelCodec.h"
#include "platform/files/Files.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "platform/loop/Worker.h"

namespace ravelo {

// What a file turned out to hold, unpacked as far as the worker can without the graphics device.
struct AssetContent {
  std::string problem;
  Pack pack;  // its atlases are still packed
  std::optional<Bitmap> picture;
  std::string pictureName;
  std::vector<std::pair<std::string, AssetManager::Xml>> documents;
  std::vector<std::pair<std::string, Value>> objects;
};

// Something queued, and how far it has come.
struct AssetManager::Item {
  std::string address;
  std::shared_ptr<const std::string> file;  // which the pack's contents point into
  Pack pack;
  double ratio = 0;
  bool isDone = false;
};

namespace {

bool isPicture(std::string_view bytes) {
  return bytes.starts_with("\x89PNG") || bytes.starts_with("\xFF\xD8\xFF");
}

// The first character that says something.
char opening(std::string_view bytes) {
  if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
  const auto start = bytes.find_first_not_of(" \t\r\n");
  return start == std::string_view::npos ? '\0' : bytes[start];
}

// "app:/ui/spinner.png?_pv=p008" is the asset "spinner".
std::string_view assetName(std::string_view address) {
  address = address.substr(0, address.find('?'));
  address.remove_prefix(address.find_last_of('/') + 1);  // none: npos + 1 is 0
  return address.substr(0, address.rfind('.'));
}

bool isPackFile(std::string_view address) {
  return address.substr(0, address.find('?')).ends_with(".pack");
}

// Calls everyone, even if one of them throws or ends the manager. The loop reports what they throw.
template <class Callbacks, class Call>
void callAll(Worker& worker, const std::vector<Callbacks>& everyone, const Call& call) {
  for (const auto& one : everyone) {
    try {
      call(one);
    } catch (...) {
      worker.run([thrown = std::current_exception()] { std::rethrow_exception(thrown); }, [] {});
    }
  }
}

std::optional<Bitmap> unpackAtlas(const Pack::Atlas& atlas, bool isSeen = true) {
  if (!isSeen) {
    if (!Zlib::isWhole(atlas.pixels)) return {};
    return Bitmap::unseen(atlas.width, atlas.height);
  }
  Bitmap bitmap(atlas.width, atlas.height);
  const auto count = static_cast<std::size_t>(atlas.width) * static_cast<std::size_t>(atlas.height);
  const std::span pixels(reinterpret_cast<std::uint32_t*>(bitmap.pixels()), count);
  if (!PixelCodec::unpack(atlas.pixels, pixels)) return {};
  return bitmap;
}

Pack::DocumentKind kindOf(std::string_view bytes) {
  const char first = opening(bytes);
  if (first == '{' || first == '[') return Pack::DocumentKind::JSON;
  return first == '<' ? Pack::DocumentKind::XML : Pack::DocumentKind::BYTES;
}

void addDocument(AssetContent& content, const std::string& name, Pack::DocumentKind kind,
                 std::string_view bytes) {
  const auto fail = [&](const std::string& why) { content.problem = "'" + name + "' is damaged: " + why; };
  if (kind == Pack::DocumentKind::JSON) {
    Json::Error error;
    auto object = Json::parse(bytes, &error);
    if (object.isMissing()) return fail(error.toText());
    content.objects.emplace_back(name, std::move(object));
  } else if (kind == Pack::DocumentKind::XML) {
    const auto document = std::make_shared<pugi::xml_document>();
    const auto result = document->load_buffer(bytes.data(), bytes.size());
    if (!result) return fail(result.description());
    content.documents.emplace_back(name, document);
  } else {
    content.objects.emplace_back(name, Value::bytes(bytes));
  }
}

AssetContent failed(std::string problem) {
  AssetContent content;
  content.problem = std::move(problem);
  return content;
}

// Reads whatever the file is, on any thread.
AssetContent read(std::string_view address, std::string_view bytes) {
  AssetContent content;
  const std::string name(assetName(address));
  if (Pack::isPack(bytes) || isPackFile(address)) {
    auto pack = Pack::read(bytes, content.problem);
    if (!pack) return content;
    content.pack = std::move(*pack);
    if (isPackFile(address) && content.pack.pictures.empty() && content.pack.documents.empty())
      content.problem = "the pack is empty";
    for (const auto& document : content.pack.documents)
      addDocument(content, document.name, document.kind, document.content);
  } else if (isPicture(bytes)) {
    content.picture = Bitmap::decode(bytes);
    content.pictureName = name;
    if (!content.picture) content.problem = "the picture is damaged";
  } else {
    addDocument(content, name, kindOf(bytes), bytes);
  }
  return content;
}

// After a phone has lost its pictures they are read from where they came from. Those that can't be read any
// more stay clear, and the game goes on.
Renderer::Again readAgain(const Files& files, const std::string& address, std::size_t atlas) {
  return [files, address, atlas] {
    std::string problem;
    const auto file = files.load(address);
    const auto pack = file ? Pack::read(*file, problem) : std::nullopt;
    if (!pack || atlas >= pack->atlases.size()) return Bitmap();
    return unpackAtlas(pack->atlases[atlas]).value_or(Bitmap());
  };
}

Renderer::Again unpackAgain(const Pack::Atlas& atlas) {
  const auto packed = std::make_shared<const std::string>(atlas.pixels);
  return [packed, width = atlas.width, height = atlas.height] {
    return unpackAtlas({width, height, *packed}).value_or(Bitmap());
  };
}

const std::string DAMAGED_ATLAS = "the pixels of an atlas are damaged";

}  // namespace

AssetManager::AssetManager(Renderer& renderer, Worker& worker, const Files& files, double scaleFactor)
    : _renderer(renderer), _worker(worker), _files(files), _scaleFactor(scaleFactor) {}

AssetManager::~AssetManager() = default;

std::shared_ptr<const Texture> AssetManager::getTexture(std::string_view name) const {
  const auto found = _textures.find(name);
  return found == _textures.end() ? nullptr : found->second.asset;
}

AssetManager::Textures AssetManager::getTextures(std::string_view prefix) const {
  Textures found;
  for (auto next = _textures.lower_bound(prefix); next != _textures.end() && next->first.starts_with(prefix);
       ++next)
    found.push_back(next->second.asset);
  return found;
}

AssetManager::Xml AssetManager::getXml(std::string_view name) const {
  const auto found = _documents.find(name);
  return found == _documents.end() ? nullptr : found->second.asset;
}

Value AssetManager::getObject(std::string_view name) const {
  const auto found = _objects.find(name);
  return found == _objects.end() ? Value() : found->second.asset;
}

void AssetManager::addAsset(std::string_view name, std::shared_ptr<const Texture> texture,
                            std::string_view source) {
  _textures.insert_or_assign(std::string(name),
                             Found<std::shared_ptr<const Texture>>{std::move(texture), std::string(source)});
}

void AssetManager::addAsset(std::string_view name, Xml document, std::string_view source) {
  _documents.insert_or_assign(std::string(name), Found<Xml>{std::move(document), std::string(source)});
}

void AssetManager::addAsset(std::string_view name, Value object, std::string_view source) {
  _objects.insert_or_assign(std::string(name), Found<Value>{std::move(object), std::string(source)});
}

std::string AssetManager::addPack(std::string_view bytes, std::string_view source) {
  auto content = Pack::isPack(bytes) ? read("", bytes) : failed("this is no pack");
  addContent(content, source);
  for (std::size_t i = 0; i < content.pack.atlases.size(); ++i) {
    if (const auto pixels = unpackAtlas(content.pack.atlases[i], _renderer.showsPictures()))
      addAtlas(content.pack, i, *pixels, source, unpackAgain(content.pack.atlases[i]));
    else
      content.problem = DAMAGED_ATLAS;
  }
  return content.problem;
}

void AssetManager::unload(std::string_view source) {
  const auto cameFromThere = [source](const auto& named) { return named.second.source == source; };
  std::erase_if(_textures, cameFromThere);
  std::erase_if(_documents, cameFromThere);
  std::erase_if(_objects, cameFromThere);
}

void AssetManager::enqueue(std::string_view address) {
  _queue.push_back(std::make_shared<Item>());
  _queue.back()->address = address;
}

void AssetManager::load(Complete onComplete, Error onError, Progress onProgress) {
  _callbacks.push_back({std::move(onComplete), std::move(onError), std::move(onProgress)});
  // Completion never comes inside this call: an empty item stands in where there is nothing to do.
  if (_queue.empty()) enqueue("");
  const auto started = std::exchange(_queue, {});
  _running.insert(_running.end(), started.begin(), started.end());
  for (const auto& item : started)
    start(item);
}

void AssetManager::start(const std::shared_ptr<Item>& item) {
  struct Result {
    std::shared_ptr<const std::string> file;
    AssetContent content;
  };
  // Whatever goes wrong there is this asset's problem: the others and completion still come.
  const auto job = [files = _files, address = item->address]() -> Result {
    try {
      if (address.empty()) return {};
      auto loaded = files.load(address);
      if (!loaded) return {nullptr, failed("there is no such file")};
      const auto file = std::make_shared<const std::string>(std::move(*loaded));
      return {file, read(address, *file)};
    } catch (const std::exception& error) {
      return {nullptr, failed(error.what())};
    }
  };
  const auto whenDone = [this, item](Result result) {
    addContent(result.content, item->address);
    item->file = std::move(result.file);
    item->pack = std::move(result.content.pack);
    const auto& problem = result.content.problem;
    if (problem.empty() || report(problem, item->address)) startAtlases(item);
  };
  _worker.run(job, alive(whenDone));
}

void AssetManager::startAtlases(const std::shared_ptr<Item>& item) {
  const auto count = item->pack.atlases.size();
  if (count == 0 && advance(*item, 1)) finish(*item);
  for (std::size_t i = 0; i < count; ++i) {
    const auto whenDone = [this, item, i, count](const std::optional<Bitmap>& pixels) {
      if (pixels) addAtlas(item->pack, i, *pixels, item->address, readAgain(_files, item->address, i));
      if (!pixels && !report(DAMAGED_ATLAS, item->address)) return;
      const auto done = static_cast<double>(i + 1);
      if (advance(*item, done / static_cast<double>(count)) && i + 1 == count) finish(*item);
    };
    _worker.run([atlas = item->pack.atlases[i],
                 isSeen = _renderer.showsPictures()] { return unpackAtlas(atlas, isSeen); },
                alive(whenDone));
  }
}

void AssetManager::finish(Item& item) {
  item.isDone = true;
  if (!std::ranges::all_of(_running, &Item::isDone)) return;
  _running.clear();
  callAll(_worker, std::exchange(_callbacks, {}), [](const Callbacks& waiting) {
    if (waiting.complete) waiting.complete();
  });
}

bool AssetManager::report(const std::string& problem, const std::string& asset) {
  return tell([&](const Callbacks& waiting) {
    if (waiting.error) waiting.error(problem, asset);
  });
}

bool AssetManager::advance(Item& item, double ratio) {
  item.ratio = ratio;
  double sum = 0;
  for (const auto& running : _running)
    sum += running->ratio;
  return tell([ratio = sum / static_cast<double>(_running.size())](const Callbacks& waiting) {
    if (waiting.progress) waiting.progress(ratio);
  });
}

bool AssetManager::tell(const std::function<void(const Callbacks&)>& call) {
  const auto life = this->life();
  callAll(_worker, std::vector(_callbacks), call);
  return !life.expired();
}

void AssetManager::addContent(AssetContent& content, std::string_view source) {
  if (content.picture)
    addAsset(content.pictureName,
             std::make_shared<const Texture>(_renderer.createTexture(*content.picture), _scaleFactor),
             source);
  for (auto& [name, document] : content.documents)
    addAsset(name, std::move(document), source);
  for (auto& [name, object] : content.objects)
    addAsset(name, std::move(object), source);
}

void AssetManager::addAtlas(const Pack& pack, std::size_t atlas, const Bitmap& pixels,
                            std::string_view source, std::function<Bitmap()> again) {
  std::vector<const Pack::Picture*> pictures;
  for (const auto& picture : pack.pictures)
    if (static_cast<std::size_t>(picture.atlas) == atlas) pictures.push_back(&picture);
  const bool isSoft =
      std::ranges::all_of(pictures, [](const auto* picture) { return Pack::isSoft(picture->scale); });
  const auto texture = _renderer.createTexture(
      pixels, isSoft ? Renderer::Detail::ONE_SIZE : Renderer::Detail::ANY_SIZE, std::move(again));
  for (const auto* picture : pictures) {
    const Rectangle region{double(picture->x), double(picture->y), double(picture->width),
                           double(picture->height)};
    const Rectangle frame{-double(picture->offsetX), -double(picture->offsetY), double(picture->frameWidth),
                          double(picture->frameHeight)};
    addAsset(picture->name, std::make_shared<const Texture>(texture, region, picture->scale, frame), source);
  }
}

}  // namespace ravelo
