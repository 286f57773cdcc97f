/*
 * Draws pictures side by side into one PNG for comparison. makeSheet() lets Artist draw the files,
 * then runs the same layout twice, once to measure the height and once to paint. Sheet holds the
 * cairo surface, and its add() puts each drawing on a patch of the board's colour before scaling
 * it into place.
 */
#include "Sheet.h"

#include <cairo.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "Drawing.h"

namespace ravelo {
namespace {

constexpr int WIDTH = 1280, GAP = 8;
constexpr std::uint32_t CELL = 0xFF2C2674;  // of the board, 0xAARRGGBB

// Takes a pixel with red in its lowest byte and returns cairo's order, with blue lowest. Its
// colours are added unscaled, so they must already be multiplied by their alpha: pixel 0 gives
// CELL itself, an opaque one keeps its colour.
std::uint32_t onCell(std::uint32_t pixel, bool isGrey) {
  const unsigned rest = 255 - (pixel >> 24);
  const auto channel = [&](unsigned own, int shift) {
    return std::min(own + (CELL >> shift & 255) * rest / 255, 255u);
  };
  const unsigned red = channel(pixel & 255, 16), green = channel(pixel >> 8 & 255, 8),
                 blue = channel(pixel >> 16 & 255, 0);
  if (!isGrey) return 0xFF000000 | red << 16 | green << 8 | blue;
  const unsigned grey = (red * 299 + green * 587 + blue * 114) / 1000;
  return 0xFF000000 | grey * 0x010101;
}

class Sheet {
 public:
  Sheet(int height)
      : _surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, WIDTH, height), cairo_surface_destroy),
        _context(cairo_create(_surface.get()), cairo_destroy) {
    cairo_set_source_rgb(_context.get(), 0x4b / 255.0, 0x43 / 255.0, 0xa8 / 255.0);
    cairo_paint(_context.get());
  }

  void add(const Drawing& drawing, double x, double y, double size, bool isGrey) {
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(drawing.frameWidth) * drawing.frameHeight,
                                      onCell(0, isGrey));
    for (int row = 0; row < drawing.pixels.height; ++row)
      for (int column = 0; column < drawing.pixels.width; ++column)
        pixels[static_cast<std::size_t>(row + drawing.offsetY) * drawing.frameWidth + column +
               drawing.offsetX] = onCell(drawing.pixels.at(column, row), isGrey);
    // Cairo uses the memory of pixels without copying it, so pixels must outlive this surface.
    const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> picture(
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                            CAIRO_FORMAT_RGB24, drawing.frameWidth, drawing.frameHeight,
                                            drawing.frameWidth * 4),
        cairo_surface_destroy);
    cairo_save(_context.get());
    // Moved before it is scaled, so that x and y count in pixels of the sheet.
    cairo_translate(_context.get(), x, y);
    cairo_scale(_context.get(), size, size);
    cairo_set_source_surface(_context.get(), picture.get(), 0, 0);
    cairo_paint(_context.get());
    // Also makes the context let go of the picture, whose pixels end with this method.
    cairo_restore(_context.get());
  }

  void save(const std::string& path) {
    if (cairo_surface_write_to_png(_surface.get(), path.c_str()) != CAIRO_STATUS_SUCCESS)
      throw std::runtime_error(path + ": can't be written");
  }

 private:
  // Declared before the context, which draws on it and is therefore destroyed first.
  std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> _surface;
  std::unique_ptr<cairo_t, decltype(&cairo_destroy)> _context;
};

}  // namespace

void makeSheet(std::span<const std::string> arguments) {
  const Cache cache(arguments[1]);
  const std::vector<std::filesystem::path> files(arguments.begin() + 3, arguments.end());
  const auto drawings = Artist(arguments[2], cache).draw(files);

  struct Look {
    double size;
    bool isGrey;
  };
  // First to learn how high the sheet is, then to draw it.
  const auto layOut = [&](Sheet* sheet) {
    double y = GAP;
    for (const auto look : {Look{1, false}, Look{2, false}, Look{1, true}}) {
      double x = GAP, row = 0;
      for (const auto& drawing : drawings) {
        // A drawing made at scale 2 with a frame of 200 pixels becomes 100 wide in the first look
        // and 200 in the second.
        const double size = look.size / drawing.scale;
        const double width = drawing.frameWidth * size, height = drawing.frameHeight * size;
        // Three pictures of 400 fit, and the fourth, at x = 1232, begins a new row. The first of a
        // row stays even if it is too wide, as a new row wouldn't help.
        if (x > GAP && x + width + GAP > WIDTH) {
          y += row + GAP;
          x = GAP;
          row = 0;
        }
        if (sheet) sheet->add(drawing, x, y, size, look.isGrey);
        x += width + GAP;
        row = std::max(row, height);
      }
      // Closes the last row, so that the next look begins on a row of its own.
      y += row + GAP;
    }
    return static_cast<int>(y);
  };
  Sheet sheet(layOut(nullptr));
  layOut(&sheet);
  sheet.save(arguments[0]);
}

}  // namespace ravelo
