/*
 * Counts each source's bytes in a shared counter for as long as it lives, and turns pixel regions
 * into layout units and source coordinates. The shorter constructors of Texture all end in the one
 * with a frame.
 */
#include "platform/graphics/Texture.h"

namespace ravelo {

TextureSource::TextureSource(int width, int height, std::size_t bytes, std::shared_ptr<std::size_t> counter)
    : _width(width), _height(height), _bytes(bytes), _counter(std::move(counter)) {
  *_counter += _bytes;
}

TextureSource::~TextureSource() {
  *_counter -= _bytes;
}

Texture::Texture(std::shared_ptr<TextureSource> source, double scaleFactor)
    : Texture(source, {0, 0, double(source->width()), double(source->height())}, scaleFactor) {}

Texture::Texture(std::shared_ptr<TextureSource> source, const Rectangle& region, double scaleFactor)
    : Texture(std::move(source), region, scaleFactor, {0, 0, region.width, region.height}) {}

Texture::Texture(std::shared_ptr<TextureSource> source, const Rectangle& region, double scaleFactor,
                 const Rectangle& frame)
    : _source(std::move(source)),
      _scaleFactor(scaleFactor),
      _width(frame.width / scaleFactor),
      _height(frame.height / scaleFactor),
      _ink{-frame.x / scaleFactor, -frame.y / scaleFactor, region.width / scaleFactor,
           region.height / scaleFactor},
      _left(float(region.x / _source->width())),
      _top(float(region.y / _source->height())),
      _right(float(region.right() / _source->width())),
      _bottom(float(region.bottom() / _source->height())) {}

}  // namespace ravelo
