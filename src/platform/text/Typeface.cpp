#include "platform/text/Typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>

#include "platform/text/GlyphSheets.h"

namespace ravelo {
namespace {

// Sizes are kept in sixteenths of a pixel: finer steps nobody sees.
constexpr float STEPS = 16;
constexpr float BIGGEST = 256;  // pixels; bigger letters are stretched, or one word would fill a sheet

std::uint64_t steps(float length, float most) {
  return static_cast<std::uint64_t>(std::lround(std::clamp(length, 0.0F, most) * STEPS));
}

// Coverage of a letter with room for its blur.
struct Ink {
  int left = 0, top = 0;  // of the bitmap, from the pen, y up
  int width = 0, height = 0;
  std::vector<std::uint8_t> coverage;

  void add(const FT_BitmapGlyphRec& glyph) {
    const FT_Bitmap& bitmap = glyph.bitmap;
    for (int y = 0; y < static_cast<int>(bitmap.rows); ++y) {
      const int row = top - glyph.top + y;
      if (row < 0 || row >= height) continue;
      for (int x = 0; x < static_cast<int>(bitmap.width); ++x) {
        const int column = glyph.left - left + x;
        if (column < 0 || column >= width) continue;
        std::uint8_t& pixel = coverage[static_cast<std::size_t>(row * width + column)];
        pixel = std::max(pixel, bitmap.buffer[y * bitmap.pitch + x]);
      }
    }
  }

  // Three passes of a running mean come close to a Gaussian.
  void soften(int radius) {
    std::vector<std::uint8_t> line;
    const auto pass = [&](int count, int length, int stride, int next) {
      for (int i = 0; i < count; ++i) {
        std::uint8_t* start = coverage.data() + i * next;
        line.assign(static_cast<std::size_t>(length), 0);
        int sum = 0;
        for (int j = -radius; j < length; ++j) {
          if (j + radius < length) sum += start[(j + radius) * stride];
          if (j - radius - 1 >= 0) sum -= start[(j - radius - 1) * stride];
          if (j >= 0) line[static_cast<std::size_t>(j)] = static_cast<std::uint8_t>(sum / (2 * radius + 1));
        }
        for (int j = 0; j < length; ++j)
          start[j * stride] = line[static_cast<std::size_t>(j)];
      }
    };
    for (int i = 0; i < 3; ++i) {
      pass(height, width, 1, width);
      pass(width, height, width, 1);
    }
  }
};

using GlyphPointer = std::unique_ptr<FT_GlyphRec_, decltype(&FT_Done_Glyph)>;

GlyphPointer rasterise(FT_Glyph outline) {
  if (FT_Glyph_To_Bitmap(&outline, FT_RENDER_MODE_NORMAL, nullptr, 0) != 0) outline = nullptr;
  return {outline, &FT_Done_Glyph};
}

}  // namespace

std::shared_ptr<Typeface> Typeface::open(FT_Library library, GlyphSheets& sheets,
                                         const std::filesystem::path& file) {
  return open(library, sheets, hb_blob_create_from_file(file.string().c_str()));
}

std::shared_ptr<Typeface> Typeface::open(FT_Library library, GlyphSheets& sheets, std::string_view bytes) {
  return open(library, sheets,
              hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY,
                             nullptr, nullptr));
}

// Both libraries read the same bytes.
std::shared_ptr<Typeface> Typeface::open(FT_Library library, GlyphSheets& sheets, hb_blob_t* blob) {
  std::shared_ptr<Typeface> face(new Typeface(sheets));
  face->_blob = blob;
  unsigned size = 0;
  const char* bytes = hb_blob_get_data(blob, &size);
  if (size == 0 || FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes),
                                      static_cast<FT_Long>(size), 0, &face->_face) != 0)
    return nullptr;
  if (!FT_IS_SCALABLE(face->_face) || FT_Stroker_New(library, &face->_stroker) != 0) return nullptr;

  hb_face_t* shapes = hb_face_create(blob, 0);
  face->_shaper = hb_font_create(shapes);
  face->_buffer = hb_buffer_create();

  const double em = face->_face->units_per_EM;
  face->_lineHeight = face->_face->height / em;
  hb_position_t capitals = 0;
  if (hb_ot_metrics_get_position(face->_shaper, HB_OT_METRICS_TAG_CAP_HEIGHT, &capitals))
    face->_capitalHeight = capitals / em;
  hb_face_destroy(shapes);
  return face;
}

Typeface::~Typeface() {
  hb_buffer_destroy(_buffer);
  hb_font_destroy(_shaper);
  if (_stroker) FT_Stroker_Done(_stroker);
  if (_face) FT_Done_Face(_face);
  hb_blob_destroy(_blob);
}

void Typeface::shape(std::string_view text, std::vector<Letter>& letters) {
  if (text.empty()) return;
  hb_buffer_clear_contents(_buffer);
  hb_buffer_add_utf8(_buffer, text.data(), static_cast<int>(text.size()), 0, -1);
  hb_buffer_guess_segment_properties(_buffer);
  hb_buffer_set_direction(_buffer, HB_DIRECTION_LTR);
  hb_shape(_shaper, _buffer, nullptr, 0);

  unsigned count = 0;
  const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(_buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(_buffer, &count);
  const float em = _face->units_per_EM;
  for (unsigned i = 0; i < count; ++i)
    letters.push_back({glyphs[i].codepoint, glyphs[i].cluster, static_cast<float>(places[i].x_offset) / em,
                       static_cast<float>(-places[i].y_offset) / em,
                       static_cast<float>(places[i].x_advance) / em});
}

const GlyphPicture& Typeface::picture(std::uint32_t glyph, const GlyphStyle& style) {
  if (_generation != _sheets.generation()) {
    _pictures.clear();
    _generation = _sheets.generation();
  }
  const std::uint64_t key = std::uint64_t{glyph} << 40 | steps(style.size, BIGGEST) << 26 |
                            steps(style.rim, 127) << 14 | steps(style.blur, 127) << 2 |
                            static_cast<std::uint64_t>(style.shift * 4);
  const auto [found, isNew] = _pictures.try_emplace(key);
  if (isNew) found->second = draw(glyph, style);
  return found->second;
}

GlyphPicture Typeface::draw(std::uint32_t glyph, const GlyphStyle& style) {
  GlyphPicture picture{};
  picture.size = std::clamp(style.size, 1.0F, BIGGEST);
  const float stretch = picture.size / std::max(style.size, 1.0F);

  // Light hinting moves curves up and down only: crisp baselines, unchanged widths.
  if (FT_Set_Char_Size(_face, 0, std::lround(picture.size * 64), 72, 72) != 0 ||
      FT_Load_Glyph(_face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0)
    return picture;
  FT_Glyph loaded = nullptr;
  if (FT_Get_Glyph(_face->glyph, &loaded) != 0) return picture;
  const GlyphPointer outline(loaded, &FT_Done_Glyph);
  if (outline->format != FT_GLYPH_FORMAT_OUTLINE) return picture;
  FT_Outline_Translate(&reinterpret_cast<FT_OutlineGlyph>(outline.get())->outline,
                       std::lround(style.shift * 64), 0);

  const GlyphPointer letter = rasterise(outline.get());
  GlyphPointer rim(nullptr, &FT_Done_Glyph);
  if (style.rim > 0) {
    FT_Stroker_Set(_stroker, std::lround(style.rim * stretch * 64), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph stroked = outline.get();
    if (FT_Glyph_Stroke(&stroked, _stroker, 0) == 0) {
      const GlyphPointer owner(stroked, &FT_Done_Glyph);
      rim = rasterise(stroked);
    }
  }
  if (!letter) return picture;

  const auto& inner = *reinterpret_cast<FT_BitmapGlyph>(letter.get());
  const auto& outer = rim ? *reinterpret_cast<FT_BitmapGlyph>(rim.get()) : inner;
  if (outer.bitmap.width == 0 || outer.bitmap.rows == 0) return picture;

  const int softness = static_cast<int>(std::lround(style.blur * stretch / 2));
  const int margin = softness * 3;
  Ink ink;
  ink.left = outer.left - margin;
  ink.top = outer.top + margin;
  ink.width = static_cast<int>(outer.bitmap.width) + 2 * margin;
  ink.height = static_cast<int>(outer.bitmap.rows) + 2 * margin;
  ink.coverage.resize(static_cast<std::size_t>(ink.width * ink.height));
  ink.add(inner);
  if (rim) ink.add(outer);
  if (softness > 0) ink.soften(softness);

  _sheets.add(ink.width, ink.height, ink.coverage, picture);
  picture.x = static_cast<float>(ink.left);
  picture.y = static_cast<float>(-ink.top);
  picture.width = static_cast<float>(ink.width);
  picture.height = static_cast<float>(ink.height);
  return picture;
}

}  // namespace ravelo
