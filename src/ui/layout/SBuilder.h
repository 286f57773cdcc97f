#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/display/Container.h"
#include "platform/layout/LayoutBuilder.h"

namespace ravelo {

class Figure;
class TextField;

// Builds the game's screens from their layout documents, with its pictures, texts and typefaces. Documents
// are named after their files in content/layouts; asset packs may bring more. What they name may have forms
// of its own for a network, a skin or a language: see ResourceManager.
class SBuilder : public LayoutMediator {
 public:
  SBuilder();

  // None if there is no such document.
  static std::shared_ptr<Container> build(std::string_view document);
  // Of content/figures. None if there is no such figure.
  static std::shared_ptr<Figure> buildFigure(std::string_view name);
  static Value document(std::string_view name);  // as it was written; missing if there is none
  static std::shared_ptr<const Texture> texture(std::string_view name);  // as a document finds it
  static LayoutBuilder& uiBuilder();                                     // for new kinds of nodes

  // Takes the typeface that has the letters of the player's language.
  static void localizeFont(TextField& field);

  std::shared_ptr<const Texture> getTexture(std::string_view name) override;
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) override;
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view name) override;
  Value getObject(std::string_view name) override;

 private:
  LayoutBuilder _builder;
};

// The node of a kind at the end of a path of names joined by "|". Null if there is none.
template <class Kind = Node>
std::shared_ptr<Kind> elementOf(const std::shared_ptr<Container>& root, std::string_view path) {
  return std::dynamic_pointer_cast<Kind>(LayoutBuilder::find(root, path));
}

}  // namespace ravelo
