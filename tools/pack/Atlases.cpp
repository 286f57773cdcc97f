#include "Atlases.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <utility>

#include "base/Md5.h"
#include "platform/assets/PixelCodec.h"

namespace ravelo {
namespace {

constexpr int BORDER = Drawing::BORDER;
constexpr int STEP = 64;  // between the widths that are tried

// Of a picture in its atlas. It is even, or a pixel of the smaller copies in the game's memory would mix the
// edges of two pictures.
constexpr int roomFor(int length) {
  return (length + 2 * BORDER + 1) / 2 * 2;
}

struct Box {
  std::size_t drawing;
  int width, height;
  int x = 0, y = 0;
};

struct Space {
  int x, y, width, height;

  int right() const { return x + width; }
  int bottom() const { return y + height; }
  bool contains(const Space& other) const {
    return x <= other.x && y <= other.y && right() >= other.right() && bottom() >= other.bottom();
  }
};

// Boxes in one atlas. The free space is known as the largest rectangles that lie in it; they overlap.
class Sheet {
 public:
  // Takes as many of the boxes as it can, the highest first, each as far up as there is room.
  Sheet(std::vector<Box> boxes, int width) : _width(width), _free{{0, 0, width, Pack::MAX_ATLAS_SIZE}} {
    for (Box& box : boxes)
      (place(box) ? placed : left).push_back(box);
  }

  int width() const { return _width; }
  int height() const { return _height; }

  std::vector<Box> placed, left;

 private:
  bool place(Box& box) {
    const Space* best = nullptr;
    for (const Space& space : _free)
      if (space.width >= box.width && space.height >= box.height &&
          (!best || std::pair(space.y, space.x) < std::pair(best->y, best->x)))
        best = &space;
    if (!best) return false;
    box.x = best->x;
    box.y = best->y;
    _height = std::max(_height, box.y + box.height);
    cutOut({box.x, box.y, box.width, box.height});
    return true;
  }

  void cutOut(const Space& taken) {
    std::vector<Space> cut;
    std::erase_if(_free, [&](const Space& space) {
      if (taken.x >= space.right() || taken.right() <= space.x || taken.y >= space.bottom() ||
          taken.bottom() <= space.y)
        return false;
      const Space rest[] = {{space.x, space.y, taken.x - space.x, space.height},
                            {taken.right(), space.y, space.right() - taken.right(), space.height},
                            {space.x, space.y, space.width, taken.y - space.y},
                            {space.x, taken.bottom(), space.width, space.bottom() - taken.bottom()}};
      std::ranges::copy_if(rest, std::back_inserter(cut),
                           [](const Space& piece) { return piece.width > 0 && piece.height > 0; });
      return true;
    });
    for (const Space& piece : cut) {
      const auto holds = [&piece](const Space& other) { return other.contains(piece); };
      if (std::ranges::any_of(_free, holds)) continue;
      std::erase_if(_free, [&piece](const Space& other) { return piece.contains(other); });
      _free.push_back(piece);
    }
  }

  int _width, _height = 0;
  std::vector<Space> _free;
};

// The smallest sheet that takes all of them, else a full one.
Sheet bestSheet(std::vector<Box> boxes) {
  std::ranges::stable_sort(boxes, std::greater(),
                           [](const Box& box) { return std::pair(box.height, box.width); });
  Sheet best(boxes, Pack::MAX_ATLAS_SIZE);
  for (int width = STEP; best.left.empty() && width < Pack::MAX_ATLAS_SIZE; width += STEP) {
    Sheet tried(boxes, width);
    if (tried.left.empty() && tried.width() * tried.height() < best.width() * best.height())
      best = std::move(tried);
  }
  return best;
}

// The border repeats the picture's outermost pixels: where it fades out that is nothing, and one that fills
// its frame joins its neighbours on the board without a seam.
void copy(const Pixels& from, Pixels& to, int left, int top) {
  for (int y = -BORDER; y < roomFor(from.height) - BORDER; ++y)
    for (int x = -BORDER; x < roomFor(from.width) - BORDER; ++x)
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
  std::vector<Box> sharp, soft;  // art that needs smaller copies in the game's memory, and other art
  for (std::size_t i = 0; i < drawings.size(); ++i) {
    const auto& pixels = drawings[i].pixels;
    original[i] = known.try_emplace(fingerprint(pixels), i).first->second;
    if (original[i] == i)
      (Pack::isSoft(drawings[i].scale) ? soft : sharp)
          .push_back({i, roomFor(pixels.width), roomFor(pixels.height)});
  }

  std::vector<Pack::Picture> places(drawings.size());
  std::vector<Pixels> sheets;
  while (!sharp.empty() || !soft.empty()) {
    auto& waiting = sharp.empty() ? soft : sharp;
    auto sheet = bestSheet(std::move(waiting));
    waiting = std::move(sheet.left);
    Pixels pixels{sheet.width(), sheet.height(), {}};
    pixels.data.resize(static_cast<std::size_t>(sheet.width()) * static_cast<std::size_t>(sheet.height()));
    for (const Box& box : sheet.placed) {
      auto& place = places[box.drawing];
      place.atlas = static_cast<int>(sheets.size());
      place.x = box.x + BORDER;
      place.y = box.y + BORDER;
      copy(drawings[box.drawing].pixels, pixels, place.x, place.y);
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
