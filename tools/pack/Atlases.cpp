#include "Atlases.h"

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

#define STB_RECT_PACK_IMPLEMENTATION
#define STBRP_STATIC
#include <stb/stb_rect_pack.h>

#include "base/Md5.h"
#include "platform/assets/PixelCodec.h"

namespace ravelo {
namespace {

constexpr int BORDER = Drawing::BORDER;
// Of an atlas that needn't be full.
constexpr std::array SIDES{64, 128, 192, 256, 384, 512, 768, 1024, 1280, 1536, 1792, Pack::MAX_ATLAS_SIZE};

struct Sheet {
  int width, height;
  std::vector<stbrp_rect> rects;
};

Sheet place(std::vector<stbrp_rect> rects, int width) {
  stbrp_context context;
  std::vector<stbrp_node> nodes(static_cast<std::size_t>(width));
  stbrp_init_target(&context, width, Pack::MAX_ATLAS_SIZE, nodes.data(), width);
  stbrp_pack_rects(&context, rects.data(), static_cast<int>(rects.size()));
  int height = 0;
  for (const auto& rect : rects)
    if (rect.was_packed) height = std::max(height, rect.y + rect.h);
  return {width, height, std::move(rects)};
}

bool isWhole(const Sheet& sheet) {
  return std::ranges::all_of(sheet.rects, [](const stbrp_rect& rect) { return rect.was_packed != 0; });
}

// The smallest sheet that takes all of them, else a full one that takes what it can.
Sheet bestSheet(const std::vector<stbrp_rect>& rects) {
  auto best = place(rects, Pack::MAX_ATLAS_SIZE);
  if (!isWhole(best)) return best;
  for (const int side : SIDES) {
    auto tried = place(rects, side);
    if (isWhole(tried) && tried.width * tried.height < best.width * best.height) best = std::move(tried);
  }
  return best;
}

// The border repeats the picture's outermost pixels: where it fades out that is nothing, and one that fills
// its frame joins its neighbours on the board without a seam.
void copy(const Pixels& from, Pixels& to, int left, int top) {
  for (int y = -BORDER; y < from.height + BORDER; ++y)
    for (int x = -BORDER; x < from.width + BORDER; ++x)
      to.at(left + x, top + y) = from.at(std::clamp(x, 0, from.width - 1), std::clamp(y, 0, from.height - 1));
}

std::string fingerprint(const Pixels& pixels) {
  return std::to_string(pixels.width) +
         md5({reinterpret_cast<const char*>(pixels.data.data()), pixels.data.size() * sizeof pixels.data[0]});
}

}  // namespace

Atlases::Atlases(const std::vector<Drawing>& drawings) {
  // Frames of a clip that look alike share their pixels.
  std::map<std::string, std::size_t> known;
  std::vector<std::size_t> original(drawings.size());
  std::vector<stbrp_rect> waiting;
  for (std::size_t i = 0; i < drawings.size(); ++i) {
    const auto& pixels = drawings[i].pixels;
    original[i] = known.try_emplace(fingerprint(pixels), i).first->second;
    if (original[i] == i)
      waiting.push_back(
          {static_cast<int>(i), pixels.width + 2 * BORDER, pixels.height + 2 * BORDER, 0, 0, 0});
  }

  std::vector<Pack::Picture> places(drawings.size());
  std::vector<Pixels> sheets;
  while (!waiting.empty()) {
    const auto sheet = bestSheet(waiting);
    waiting.clear();
    Pixels pixels{sheet.width, sheet.height, {}};
    pixels.data.resize(static_cast<std::size_t>(sheet.width) * static_cast<std::size_t>(sheet.height));
    for (const auto& rect : sheet.rects) {
      if (!rect.was_packed) {
        waiting.push_back(rect);
        continue;
      }
      const auto i = static_cast<std::size_t>(rect.id);
      places[i].atlas = static_cast<int>(sheets.size());
      places[i].x = rect.x + BORDER;
      places[i].y = rect.y + BORDER;
      copy(drawings[i].pixels, pixels, places[i].x, places[i].y);
    }
    sheets.push_back(std::move(pixels));
  }

  _atlases.resize(sheets.size());
  inParallel(sheets.size(), [&](std::size_t i) {
    _atlases[i] = {sheets[i].width, sheets[i].height, PixelCodec::pack(sheets[i].data)};
  });
  for (std::size_t i = 0; i < drawings.size(); ++i) {
    const auto& drawing = drawings[i];
    auto picture = places[original[i]];
    picture.name = drawing.name;
    picture.width = drawing.pixels.width;
    picture.height = drawing.pixels.height;
    picture.offsetX = drawing.offsetX;
    picture.offsetY = drawing.offsetY;
    picture.frameWidth = drawing.frameWidth;
    picture.frameHeight = drawing.frameHeight;
    picture.scale = drawing.scale;
    _pictures.push_back(std::move(picture));
  }
}

void Atlases::addTo(Pack& pack) const {
  for (const auto& atlas : _atlases)
    pack.atlases.push_back({atlas.width, atlas.height, atlas.pixels});
  pack.pictures = _pictures;
}

}  // namespace ravelo
