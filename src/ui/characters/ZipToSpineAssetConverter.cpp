/*
 * Unpacks a zip archive into a figure's json, picture and atlas, and checks that they fit
 * together. convert() hands the bytes to the worker, where read() touches no member and returns
 * either a bundle or a text that says what is wrong. The answer is then stored and told by one of
 * two events.
 */
#include "ui/characters/ZipToSpineAssetConverter.h"

#include <sstream>
#include <utility>

#include "base/Json.h"
#include "base/Zip.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::size_t FILES = 3;

// A line for each part: its name, then x, y, width and height.
bool readAtlas(const std::string& text, const Bitmap& page, SpineAssetBundle& bundle) {
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string name;
    Rectangle place;
    if (!(words >> name)) continue;
    // One bad line spoils the whole atlas, while empty lines are passed over. The name can't
    // contain spaces, and of two lines with the same name the later counts.
    if (!(words >> place.x >> place.y >> place.width >> place.height)) return false;
    const Rectangle all{0, 0, double(page.width()), double(page.height())};
    // On a page 256 pixels wide, a part at x = 200 with a width of 64 would end at 264 and is
    // refused.
    if (place.isEmpty() || !all.contains(place)) return false;
    bundle.atlas.insert_or_assign(name, place);
  }
  return !bundle.atlas.empty();
}

}  // namespace

void ZipToSpineAssetConverter::convert(std::string archive) {
  if (std::exchange(_inProgress, true))
    return Debug::warn("ZipToSpineAssetConverter::convert - Converter is still in progress");
  Run::device().worker().run([archive = std::move(archive)] { return read(archive); },
                             alive([this](Result result) {
                               // Cleared before the events go out, so that a listener may call
                               // convert() again.
                               _inProgress = false;
                               // After a failure this is an empty bundle: the figure read before
                               // is gone too.
                               _bundle = std::move(result.bundle);
                               if (result.problem.empty()) return dispatchEventWith(CONVERTED);
                               Debug::error("ZipToSpineAssetConverter::" + result.problem);
                               dispatchEventWith(ERROR);
                             }));
}

// On the worker.
ZipToSpineAssetConverter::Result ZipToSpineAssetConverter::read(const std::string& archive) {
  std::string problem;
  const auto files = Zip::read(archive, problem);
  if (!files) return {{}, "onZipError - " + problem};
  if (files->size() != FILES) return {{}, "onZipLoaded - Insufficient number of files in zip-archive"};

  std::optional<std::string> atlas, json, png;
  for (const auto& [name, content] : *files) {
    // The ending may stand anywhere in the name, so "hero.atlas.txt" is taken for the atlas. As
    // there are exactly three files, two of one kind leave another kind missing, which is caught
    // below.
    const auto has = [&name = name](const char* ending) { return name.find(ending) != std::string::npos; };
    if (has(".atlas"))
      atlas = content;
    else if (has(".json"))
      json = content;
    else if (has(".png"))
      png = content;
  }
  if (!png) return {{}, "onZipLoaded - No file of texture in zip-archive"};
  if (!atlas) return {{}, "onZipLoaded - No file of atlas in zip-archive"};
  if (!json) return {{}, "onZipLoaded - No file of json in zip-archive"};

  Result result;
  auto page = Bitmap::decode(*png);
  if (!page) return {{}, "onLoaderError - the picture is damaged"};
  // Needs the decoded page for its size, so the picture comes first and is moved into the bundle
  // only at the end.
  if (!readAtlas(*atlas, *page, result.bundle))
    return {{}, "onZipLoaded - the atlas names no region of the picture"};
  Json::Error error;
  result.bundle.json = Json::parse(*json, &error);
  if (result.bundle.json.isMissing()) return {{}, "onZipLoaded - the json is damaged: " + error.toText()};
  result.bundle.bitmap = std::move(*page);
  return result;
}

}  // namespace ravelo
