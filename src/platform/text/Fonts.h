#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
}

namespace ravelo {

class Font;
class Renderer;
class Texture;

// The typefaces of the game, found by the family names that layouts and code use.
//
// Letters are drawn once for each size at which they are shown, into pictures that all texts share, so
// texts are sharp in every window and batch with each other. Fonts outlives every text field made with it.
class Fonts {
 public:
  // The folder holds the typefaces' files. In place of one that can't be opened, texts are set in the
  // built-in letters: the bytes of a typeface that stay where they are. Without them they are empty.
  Fonts(Renderer& renderer, const std::filesystem::path& folder, std::string_view builtInLetters = {});
  ~Fonts();
  Fonts(const Fonts&) = delete;
  Fonts& operator=(const Fonts&) = delete;

  // Hears once of each typeface that is missing. Silent unless set.
  void setErrorHandler(std::function<void(const std::string& problem)> handler);

  // The face of a family; an unknown family gets the face of the running text.
  std::shared_ptr<Font> find(std::string_view family, bool bold);
  bool has(std::string_view family) const;

  // Makes a font of a picture and its description (BitmapFont.h shows one), for numbers that fly over the
  // board. Its texts are tinted like others. Says what is wrong with the description, else "".
  std::string addBitmapFont(std::string_view family, const Texture& picture,
                            const pugi::xml_document& description);

  // "fontName = Enter Sansman, fontStyle = bold, fontType = Cantarell-ExtraBold.otf", one for each face, for
  // the log. The type of one whose file is not there is "missing".
  std::vector<std::string> list() const;

 private:
  struct Library;
  std::unique_ptr<Library> _library;
};

}  // namespace ravelo
