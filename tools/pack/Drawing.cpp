#include "Drawing.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <array>
#include <memory>
#include <pugixml.hpp>
#include <set>
#include <sstream>
#include <stdexcept>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#include <stb/stb_image.h>

#include "base/Json.h"
#include "base/Text.h"
#include "platform/assets/Pack.h"
#include "platform/assets/PixelCodec.h"

namespace ravelo {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view CACHE_KIND = "pictures-2-" LIBRSVG_VERSION;
constexpr int MOST_PIXELS = 4096;
constexpr int LARGEST_SIDE = Pack::MAX_ATLAS_SIZE - 2 * Drawing::BORDER;

// An element with any other filter primitive is left out of the picture without a word.
constexpr std::array<std::string_view, 14> KNOWN_FILTERS{
    "feBlend",           "feColorMatrix", "feComponentTransfer", "feComposite", "feConvolveMatrix",
    "feDisplacementMap", "feFlood",       "feGaussianBlur",      "feMerge",     "feMorphology",
    "feOffset",          "feTile",        "feTurbulence",        "feMergeNode"};

void load(pugi::xml_document& document, const std::string& text) {
  const auto result =
      document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata_single);
  if (result) return;
  const auto line = std::count(text.begin(), text.begin() + result.offset, '\n') + 1;
  throw std::runtime_error("line " + std::to_string(line) + ": " + result.description());
}

// What the included drawing gets: <include src="shared/animal.svg" with-c="y" with-eyes="happy"/>.
Fields takeFields(pugi::xml_node include, Fields fields, const Value& families) {
  constexpr std::string_view WITH = "with-";
  for (auto attribute = include.first_attribute(); attribute;) {
    const auto next = attribute.next_attribute();
    const std::string_view name = attribute.name(), value = attribute.value();
    if (name.starts_with(WITH)) {
      const auto field = name.substr(WITH.size());
      for (const auto& [key, text] : families[field][value].entries())
        fields[key] = text.toText();
      fields[std::string(field)] = value;
      include.remove_attribute(attribute);
    }
    attribute = next;
  }
  return fields;
}

// Puts the drawings that others are made of in the place of their <include>.
void include(pugi::xml_node node, const fs::path& root, const Value& families, const Fields& fields,
             int depth) {
  for (auto child = node.first_child(); child;) {
    const auto next = child.next_sibling();
    if (std::string_view(child.name()) == "include") {
      const std::string source = child.attribute("src").value();
      const auto own = takeFields(child, fields, families);
      pugi::xml_document part;
      try {
        if (depth > 8) throw std::runtime_error("includes itself");
        if (!source.starts_with("shared/"))
          throw std::runtime_error("only drawings in shared/ can be included");
        load(part, expand(readFile(root / source), own));
        include(part.document_element(), root, families, own, depth + 1);
      } catch (const std::runtime_error& error) {
        throw std::runtime_error("in " + source + ": " + error.what());
      }
      child.set_name("g");
      child.remove_attribute("src");
      for (const auto& piece : part.document_element().children())
        child.append_copy(piece);
    } else {
      include(child, root, families, fields, depth);
    }
    child = next;
  }
}

// Digits without their "#", or one too few or too many. Colours with a name are librsvg's.
bool isBrokenColour(std::string_view value) {
  if (value.find_first_not_of("#0123456789abcdefABCDEF") != value.npos) return false;
  return !value.starts_with('#') || value.size() == 6 || value.size() == 8;
}

struct Names {
  std::set<std::string, std::less<>> defined, used;
};

// Finds what librsvg would pass over in silence.
void check(pugi::xml_node node, Names& names) {
  const std::string_view element = node.name();
  if (element.starts_with("fe") && !element.starts_with("feFunc") &&
      !std::ranges::count(KNOWN_FILTERS, element))
    throw std::runtime_error("the filter primitive '" + std::string(element) + "' is not drawn");
  for (const auto& attribute : node.attributes()) {
    const std::string_view name = attribute.name(), value = attribute.value();
    if ((name == "fill" || name == "stroke" || name.ends_with("-color")) && isBrokenColour(value))
      throw std::runtime_error("'" + std::string(value) + "' is no colour like #ffd796");
    if (name == "id") names.defined.emplace(value);
    if (name == "href" || name == "xlink:href") {
      if (value.starts_with('#'))
        names.used.emplace(value.substr(1));
      else if (!value.starts_with("data:"))
        throw std::runtime_error("'" + std::string(value) + "' is another file: use <include>");
    }
    for (auto at = value.find("url(#"); at != std::string_view::npos; at = value.find("url(#", at + 1))
      names.used.emplace(value.substr(at + 5, value.find(')', at) - at - 5));
  }
  for (const auto& child : node.children())
    check(child, names);
}

std::string finish(const pugi::xml_document& document) {
  Names names;
  check(document.document_element(), names);
  for (const auto& name : names.used)
    if (!names.defined.contains(name)) throw std::runtime_error("nothing has the id '" + name + "'");
  std::ostringstream out;
  document.save(out, "", pugi::format_raw);
  return out.str();
}

Pixels renderSvg(const std::string& text, int width, int height) {
  GError* error = nullptr;
  const std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error),
      g_object_unref);
  const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy);
  const std::unique_ptr<cairo_t, decltype(&cairo_destroy)> context(cairo_create(surface.get()),
                                                                   cairo_destroy);
  const RsvgRectangle place{0, 0, static_cast<double>(width), static_cast<double>(height)};
  if (!handle || !rsvg_handle_render_document(handle.get(), context.get(), &place, &error)) {
    const std::string problem = error ? error->message : "can't be drawn";
    g_clear_error(&error);
    throw std::runtime_error(problem);
  }
  cairo_surface_flush(surface.get());

  Pixels pixels{width, height, {}};
  pixels.data.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
  const auto* row = cairo_image_surface_get_data(surface.get());
  for (int y = 0; y < height; ++y, row += cairo_image_surface_get_stride(surface.get()))
    for (int x = 0; x < width; ++x) {
      const auto pixel = reinterpret_cast<const std::uint32_t*>(row)[x];  // 0xAARRGGBB
      pixels.data.push_back((pixel & 0xFF00FF00) | (pixel >> 16 & 255) | (pixel & 255) << 16);
    }
  return pixels;
}

Pixels readPhoto(const std::string& file) {
  int width = 0, height = 0;
  const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> read(
      stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), static_cast<int>(file.size()),
                            &width, &height, nullptr, 4),
      stbi_image_free);
  if (!read) throw std::runtime_error(std::string("the picture is damaged: ") + stbi_failure_reason());
  Pixels pixels{width, height, {}};
  for (const auto* in = read.get();
       pixels.data.size() < static_cast<std::size_t>(width) * static_cast<std::size_t>(height); in += 4) {
    const auto multiplied = [alpha = in[3]](unsigned channel) { return (channel * alpha + 127) / 255; };
    pixels.data.push_back(multiplied(in[0]) | multiplied(in[1]) << 8 | multiplied(in[2]) << 16 |
                          static_cast<std::uint32_t>(in[3]) << 24);
  }
  return pixels;
}

// Cuts off the empty margins, but for a pixel that lets edges fade.
Drawing trimmed(const Pixels& whole) {
  int left = whole.width, top = whole.height, right = 0, bottom = 0;
  for (int y = 0; y < whole.height; ++y)
    for (int x = 0; x < whole.width; ++x) {
      if (whole.at(x, y) >> 24 == 0) continue;
      left = std::min(left, x);
      right = std::max(right, x + 1);
      top = std::min(top, y);
      bottom = std::max(bottom, y + 1);
    }
  if (right == 0) left = top = right = bottom = 0;  // nothing shows: one clear pixel
  left = std::max(left - 1, 0);
  top = std::max(top - 1, 0);
  right = std::min(right + 1, whole.width);
  bottom = std::min(bottom + 1, whole.height);

  Drawing drawing;
  drawing.offsetX = left;
  drawing.offsetY = top;
  drawing.frameWidth = whole.width;
  drawing.frameHeight = whole.height;
  drawing.pixels = {right - left, bottom - top, {}};
  for (int y = top; y < bottom; ++y)
    for (int x = left; x < right; ++x)
      drawing.pixels.data.push_back(whole.at(x, y));
  return drawing;
}

// In the cache a drawing is a pack with one picture.
std::string stored(const Drawing& drawing) {
  const auto& pixels = drawing.pixels;
  if (pixels.width > LARGEST_SIDE || pixels.height > LARGEST_SIDE)
    throw std::runtime_error("is larger than an atlas: draw it in parts, or with fewer pixels (name@1x)");
  const auto packed = PixelCodec::pack(pixels.data);
  Pack pack;
  pack.atlases.push_back({pixels.width, pixels.height, packed});
  pack.pictures.push_back({"", 0, 0, 0, pixels.width, pixels.height, drawing.offsetX, drawing.offsetY,
                           drawing.frameWidth, drawing.frameHeight, 1});
  return pack.write();
}

Drawing restored(const std::string& bytes) {
  std::string problem;
  const auto pack = Pack::read(bytes, problem);
  if (!pack || pack->pictures.size() != 1)
    throw std::runtime_error("the content cache is damaged: delete it");
  const auto& picture = pack->pictures[0];
  Drawing drawing;
  drawing.offsetX = picture.offsetX;
  drawing.offsetY = picture.offsetY;
  drawing.frameWidth = picture.frameWidth;
  drawing.frameHeight = picture.frameHeight;
  drawing.pixels = {picture.width, picture.height, {}};
  drawing.pixels.data.resize(static_cast<std::size_t>(picture.width) *
                             static_cast<std::size_t>(picture.height));
  if (!PixelCodec::unpack(pack->atlases[0].pixels, drawing.pixels.data))
    throw std::runtime_error("the content cache is damaged: delete it");
  return drawing;
}

int sideOf(pugi::xml_node svg, const char* name) {
  const double side = Text::toNumber(svg.attribute(name).value());
  if (!(side >= 1 && side <= MOST_PIXELS) || side != static_cast<int>(side))
    throw std::runtime_error("<svg> needs its " + std::string(name) + " in whole pixels");
  return static_cast<int>(side);
}

}  // namespace

Artist::Artist(fs::path root, const Cache& cache) : _root(std::move(root)), _cache(cache) {
  const auto file = _root / "_families.json";
  if (!fs::exists(file)) return;
  Json::Error error;
  _families = Json::parse(readFile(file), &error);
  if (_families.isMissing()) throw std::runtime_error(file.string() + ": " + error.toText());
}

bool Artist::canDraw(const fs::path& file) {
  const auto kind = file.extension();
  return kind == ".svg" || kind == ".png" || kind == ".jpg";
}

std::vector<Drawing> Artist::draw(const std::vector<fs::path>& files) const {
  struct Job {
    fs::path file;
    Variant variant;
    double scale;
  };
  std::vector<Job> jobs;
  const auto plan = [&](const fs::path& file) {
    const auto stem = file.stem().string();
    const auto at = stem.find('@');
    const double scale =
        at == std::string::npos ? 2 : Text::leadingNumber(std::string_view(stem).substr(at + 1));
    if (!(scale >= 0.25 && scale <= 16)) throw std::runtime_error("what scale is that?");
    for (auto& variant : variantsOf(stem.substr(0, at), _families))
      jobs.push_back({file, std::move(variant), scale});
  };
  for (const auto& file : files)
    naming(file, [&] { plan(file); });

  std::vector<Drawing> drawings(jobs.size());
  inParallel(jobs.size(), [&](std::size_t i) {
    naming(jobs[i].file, [&] { drawings[i] = drawOne(jobs[i].file, jobs[i].variant, jobs[i].scale); });
  });
  return drawings;
}

Drawing Artist::drawOne(const fs::path& file, const Variant& variant, double scale) const {
  const auto source = readFile(file);
  std::string cached;
  if (file.extension() == ".svg") {
    pugi::xml_document document;
    load(document, expand(source, variant.fields));
    const auto svg = document.document_element();
    include(svg, _root, _families, variant.fields, 0);
    const int width = sideOf(svg, "width"), height = sideOf(svg, "height");
    const auto text = finish(document);
    cached = _cache.get(CACHE_KIND, text, [&] { return stored(trimmed(renderSvg(text, width, height))); });
  } else {
    cached = _cache.get(CACHE_KIND, source, [&] { return stored(trimmed(readPhoto(source))); });
  }

  auto drawing = restored(cached);
  const bool isBlank = drawing.pixels.data == std::vector<std::uint32_t>{0};
  if (isBlank && variant.fields.empty()) throw std::runtime_error("nothing of it shows");
  drawing.name = variant.name;
  drawing.file = file;
  drawing.scale = scale;
  return drawing;
}

}  // namespace ravelo
