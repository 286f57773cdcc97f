#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Value.h"
#include "platform/geometry/Rectangle.h"
#include "platform/graphics/Bitmap.h"

namespace ravelo {

// A figure as somebody outside the studio delivers it: what it is and how it moves, and one picture with all
// of its parts.
struct SpineAssetBundle {
  Value json;                                           // as content/figures describes it
  Bitmap bitmap;                                        // the page
  std::map<std::string, Rectangle, std::less<>> atlas;  // where the parts stand on it, in pixels
};

// Reads such a figure from a zip archive of three files; content/figures/README.md tells what they say.
// SpineParser puts it into the game.
//
//   _converter.addEventListener(ZipToSpineAssetConverter::CONVERTED, listener(&Importer::take));
//   _converter.convert(bytes);
class ZipToSpineAssetConverter : public EventDispatcher, public Lifetime {
 public:
  static constexpr std::string_view CONVERTED = "converted";
  static constexpr std::string_view ERROR = "convertingError";  // the log says why

  explicit ZipToSpineAssetConverter(std::string name) : _name(std::move(name)) {}

  const std::string& name() const { return _name; }
  // One after the other: while it works, a second call is ignored.
  void convert(std::string archive);
  // What was read last.
  const SpineAssetBundle& bundle() const { return _bundle; }

 private:
  struct Result {
    SpineAssetBundle bundle;
    std::string problem;
  };
  static Result read(const std::string& archive);

  const std::string _name;
  SpineAssetBundle _bundle;
  bool _inProgress = false;
};

}  // namespace ravelo
