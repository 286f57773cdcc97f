/*
 * Turns delivered figures into assets that can be found by name. An archive goes to a converter of
 * its own, which works in the background; when it reports success, parse() registers the json
 * under the figure's name and each part of the picture under a name made of both. Converters keeps
 * the converters alive until they have reported.
 */
#include "ui/characters/SpineParser.h"

#include <memory>
#include <utility>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/NextFrameEvent.h"
#include "platform/assets/AssetManager.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "platform/loop/Device.h"
#include "ui/characters/ZipToSpineAssetConverter.h"

namespace ravelo {

namespace {

constexpr double PIXELS_A_UNIT = 2;
constexpr std::string_view FOLDER = "figures", ENDING = ".zip";

// One for each archive. It goes when it has told how it ended.
struct Converters : Lifetime {
  // Held by pointer, because the listeners keep references to the converters, which must not move
  // when the vector grows.
  std::vector<std::unique_ptr<ZipToSpineAssetConverter>> all;

  void begin(const std::string& name, std::string archive) {
    auto& converter = *all.emplace_back(std::make_unique<ZipToSpineAssetConverter>(name));
    converter.addEventListener(ZipToSpineAssetConverter::CONVERTED,
                               listener([this, &converter](const Event&) {
                                 SpineParser::parse(converter.name(), converter.bundle());
                                 end(converter);
                               }));
    converter.addEventListener(ZipToSpineAssetConverter::ERROR,
                               listener([this, &converter](const Event&) { end(converter); }));
    converter.convert(std::move(archive));
  }
  // Called from within the converter's own event, so it is destroyed a frame later, when its
  // dispatch is over. It is found by address, since two may bear the same name.
  void end(const ZipToSpineAssetConverter& converter) {
    NextFrameEvent(alive([this, &converter] {
      std::erase_if(all, [&converter](const auto& one) { return one.get() == &converter; });
    }));
  }
};

}  // namespace

void SpineParser::parse(const std::string& name, const SpineAssetBundle& bundle) {
  auto& assets = Framework::assetManager();
  const auto source = "figure " + name;
  // Clears the earlier figure first; otherwise parts that the new one lacks would stay.
  assets.unload(source);
  // All parts share this one page. With two pixels a unit, a part 100 pixels wide measures 50
  // units.
  const auto page = Run::device().renderer().createTexture(bundle.bitmap);
  for (const auto& [part, place] : bundle.atlas)
    assets.addAsset(nameOfPart(name, part), std::make_shared<const Texture>(page, place, PIXELS_A_UNIT),
                    source);
  assets.addAsset(name, bundle.json, source);
}

std::string SpineParser::nameOfPart(std::string_view figure, std::string_view part) {
  return std::string(figure).append("/").append(part);
}

void SpineParser::parseZIP(const std::string& name, std::string archive) {
  Run::get<Converters>().begin(name, std::move(archive));
}

void SpineParser::parseInstalled() {
  const auto& installed = Run::device().files().installed;
  for (const auto& file : installed.list(FOLDER)) {
    if (!file.ends_with(ENDING)) continue;
    if (auto archive = installed.read(std::string(FOLDER) + "/" + file))
      parseZIP(file.substr(0, file.size() - ENDING.size()), std::move(*archive));
  }
}

}  // namespace ravelo
