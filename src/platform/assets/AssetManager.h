#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace pugi {
class xml_document;
}

namespace ravelo {

class Bitmap;
class Files;
class Renderer;
class Texture;
class Worker;
struct AssetContent;
struct Pack;

// Finds pictures, documents and data by name, and loads the packs that hold them.
//
//   assets.enqueue("app:/packs/ingame.pack");
//   assets.load([this] { start(); }, {}, [this](double ratio) { showProgress(ratio); });
//
// Packs are read and unpacked by the worker; callbacks come between frames. unload() lets go of what a pack
// brought.
//
// The pictures of the top layer need no file. They stand in the program itself:
//
//   #include "embedded/toplayer.h"
//   assets.addPack(embedded::toplayer);    // at once, in this call
class AssetManager : public Lifetime {
 public:
  using Textures = std::vector<std::shared_ptr<const Texture>>;
  using Xml = std::shared_ptr<const pugi::xml_document>;

  // All three outlive the manager. Loose pictures hold scaleFactor pixels for a layout unit; those of packs
  // know their own.
  AssetManager(Renderer& renderer, Worker& worker, const Files& files, double scaleFactor = 2);
  ~AssetManager();
  AssetManager(const AssetManager&) = delete;
  AssetManager& operator=(const AssetManager&) = delete;

  // Look-ups. A name that nothing has gives none.
  std::shared_ptr<const Texture> getTexture(std::string_view name) const;
  Textures getTextures(std::string_view prefix = {}) const;  // ascending by name: the frames of a clip
  Xml getXml(std::string_view name) const;
  Value getObject(std::string_view name) const;

  // An asset replaces the earlier one of its kind and name.
  void addAsset(std::string_view name, std::shared_ptr<const Texture> texture, std::string_view source = {});
  void addAsset(std::string_view name, Xml document, std::string_view source = {});
  void addAsset(std::string_view name, Value object, std::string_view source = {});
  // Unpacks a small pack in this call. Says what is wrong with it, else "".
  std::string addPack(std::string_view bytes, std::string_view source = {});
  // Forgets what came from this source: a pack's address, or a name that was given here. What still shows
  // keeps its picture.
  void unload(std::string_view source);

  // What the next load() brings: a file by its address, whose query ("?_pv=p008") is cut off. Packs, PNG,
  // JPEG, JSON and XML are told apart by their content, and everything but a pack is named after its file.
  void enqueue(std::string_view address);

  using Complete = std::function<void()>;
  using Error = std::function<void(const std::string& problem, const std::string& asset)>;
  using Progress = std::function<void(double ratio)>;
  // Loads what was queued. An asset that fails is reported, by the address that it was queued under, and the
  // others go on: completion always comes, once, after the last of them. A load that is started while another
  // runs joins it, and both complete together.
  void load(Complete onComplete, Error onError = {}, Progress onProgress = {});
  bool isLoading() const { return !_running.empty(); }

 private:
  struct Item;
  struct Callbacks {
    Complete complete;
    Error error;
    Progress progress;
  };
  template <class Asset>
  struct Found {
    Asset asset;
    std::string source;
  };
  template <class Asset>
  using Names = std::map<std::string, Found<Asset>, std::less<>>;

  void addContent(AssetContent& content, std::string_view source);
  // `again` gives the pixels once more, should the phone lose them.
  void addAtlas(const Pack& pack, std::size_t atlas, const Bitmap& pixels, std::string_view source,
                std::function<Bitmap()> again);

  void start(const std::shared_ptr<Item>& item);
  void startAtlases(const std::shared_ptr<Item>& item);
  void finish(Item& item);
  // These call the game. False: a callback has ended this manager.
  bool report(const std::string& problem, const std::string& asset);
  bool advance(Item& item, double ratio);
  bool tell(const std::function<void(const Callbacks&)>& call);

  Renderer& _renderer;
  Worker& _worker;
  const Files& _files;
  const double _scaleFactor;

  Names<std::shared_ptr<const Texture>> _textures;
  Names<Xml> _documents;
  Names<Value> _objects;

  std::vector<std::shared_ptr<Item>> _queue;
  std::vector<std::shared_ptr<Item>> _running;  // with those that are done, until the last one is
  std::vector<Callbacks> _callbacks;
};

}  // namespace ravelo
