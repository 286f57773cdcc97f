#pragma once

#include <cstddef>
#include <memory>

#include "platform/geometry/Rectangle.h"

namespace ravelo {

class Bitmap;

// One picture in the memory of the graphics device: an atlas, a sheet of glyphs, a photo. Renderer makes
// them; they free their memory when nobody holds them any more, at the latest with the renderer.
class TextureSource : public std::enable_shared_from_this<TextureSource> {
 public:
  virtual ~TextureSource();
  TextureSource(const TextureSource&) = delete;
  TextureSource& operator=(const TextureSource&) = delete;

  int width() const { return _width; }
  int height() const { return _height; }

  // Replaces a part of a sheet of letters, from (x, y) on. What hangs over the edge is cut off.
  virtual void update(const Bitmap& bitmap, int x, int y) = 0;

 protected:
  // The counter belongs to the renderer and tells how many bytes its textures take.
  TextureSource(int width, int height, std::size_t bytes, std::shared_ptr<std::size_t> counter);

 private:
  int _width;
  int _height;
  std::size_t _bytes;
  std::shared_ptr<std::size_t> _counter;
};

// A picture as the game knows it: a region of a source, measured in layout units.
//
// Art is drawn with `scaleFactor` pixels a unit. An atlas may keep only the inked part of a picture: then
// width() and height() still tell the full size, and `ink` where the kept part lies in it.
class Texture {
 public:
  // The whole source.
  explicit Texture(std::shared_ptr<TextureSource> source, double scaleFactor = 1);
  // A region of it in pixels.
  Texture(std::shared_ptr<TextureSource> source, const Rectangle& region, double scaleFactor);
  // A region whose empty margins were cut off: the full picture is `frame` wide and high, and the region's
  // top left corner belongs at (-frame.x, -frame.y) in it. All in pixels.
  Texture(std::shared_ptr<TextureSource> source, const Rectangle& region, double scaleFactor,
          const Rectangle& frame);

  double width() const { return _width; }
  double height() const { return _height; }
  const Rectangle& ink() const { return _ink; }

  const TextureSource& source() const { return *_source; }
  const std::shared_ptr<TextureSource>& sharedSource() const { return _source; }
  double scaleFactor() const { return _scaleFactor; }
  // The region, from 0 to 1 across the source.
  float left() const { return _left; }
  float top() const { return _top; }
  float right() const { return _right; }
  float bottom() const { return _bottom; }

  // The soft shadow of panels that show this picture. NineSlice paints it once, and it goes with the picture.
  struct Shadow {
    std::shared_ptr<const Texture> picture;
    Rectangle middle;  // of the panel
    float blur = 0, opacity = 0;
    unsigned losses = 0;  // of the renderer, when it was painted
  };
  Shadow& shadow() const { return _shadow; }

 private:
  std::shared_ptr<TextureSource> _source;
  double _scaleFactor;
  double _width;
  double _height;
  Rectangle _ink;
  float _left, _top, _right, _bottom;
  mutable Shadow _shadow;
};

}  // namespace ravelo
