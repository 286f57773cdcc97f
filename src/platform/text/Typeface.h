#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/text/Font.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;
struct FT_StrokerRec_;
struct hb_blob_t;
struct hb_font_t;
struct hb_buffer_t;

namespace ravelo {

class GlyphSheets;

// A face drawn from its font file.
class Typeface : public Font {
 public:
  // None when the file is no font.
  static std::shared_ptr<Typeface> open(FT_LibraryRec_* library, GlyphSheets& sheets,
                                        const std::filesystem::path& file);
  // The bytes outlive the face.
  static std::shared_ptr<Typeface> open(FT_LibraryRec_* library, GlyphSheets& sheets, std::string_view bytes);
  ~Typeface() override;

  double lineHeight() const override { return _lineHeight; }
  double capitalHeight() const override { return _capitalHeight; }
  void shape(std::string_view text, std::vector<Letter>& letters) override;
  const GlyphPicture& picture(std::uint32_t glyph, const GlyphStyle& style) override;

 private:
  Typeface(GlyphSheets& sheets) : _sheets(sheets) {}
  static std::shared_ptr<Typeface> open(FT_LibraryRec_* library, GlyphSheets& sheets, hb_blob_t* blob);
  GlyphPicture draw(std::uint32_t glyph, const GlyphStyle& style);

  GlyphSheets& _sheets;
  hb_blob_t* _blob = nullptr;  // the file
  FT_FaceRec_* _face = nullptr;
  FT_StrokerRec_* _stroker = nullptr;
  hb_font_t* _shaper = nullptr;
  hb_buffer_t* _buffer = nullptr;
  double _lineHeight = 1.2;
  double _capitalHeight = 0.7;
  std::unordered_map<std::uint64_t, GlyphPicture> _pictures;
  unsigned _generation = 0;  // of the sheets that hold them
};

}  // namespace ravelo
