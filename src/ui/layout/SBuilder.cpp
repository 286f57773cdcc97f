/*
 * Turns named layout documents and figures into nodes and finds the pictures and documents they
 * ask for. A static call goes to the instance that Run returns; its LayoutBuilder is given that
 * same instance as mediator, so what a layout names comes back through the overrides at the end.
 * Names of pictures and documents are tried in the order of ResourceManager::formsOf(). While a
 * figure is built, the shared FigureInWork makes its own parts win.
 */
#include "ui/layout/SBuilder.h"

#include <utility>

#include "embedded/layouts.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/locale/LocaleHandler.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Exception.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/figures/Figure.h"
#include "platform/layout/LayoutNode.h"
#include "platform/text/TextField.h"
#include "ui/characters/Character.h"
#include "ui/characters/SpineParser.h"
#include "ui/layout/SimpleButtonStarling.h"
#include "ui/resources/ResourceManager.h"

namespace ravelo {

namespace {

// While it is built, its own pictures come before all others.
struct FigureInWork {
  std::string name;
};

// What stands behind a "|" in the name of a text is a note for designers.
void finishTexts(Node& node) {
  if (auto* field = dynamic_cast<TextField*>(&node)) {
    SBuilder::localizeFont(*field);
    // For "title|big" find() gives 5 and "title" remains. Without a bar it gives npos, and min()
    // falls back to the full size, so the name stays whole.
    field->name.resize(std::min(field->name.find('|'), field->name.size()));
  }
  if (const auto* container = dynamic_cast<const Container*>(&node))
    for (const auto& child : container->children())
      finishTexts(*child);
}

std::shared_ptr<Node> makeCharacter(const LayoutNode& node) {
  const auto character = std::make_shared<Character>(node.properties["animal"].text());
  character->changeSkin(node.properties["skin"].text());
  character->mime(node.properties["reaction"].text());
  return character;
}

}  // namespace

// The two factories add kinds of nodes that layouts can ask for by type. The embedded pack is
// added last; addPack() answers with a problem as text, and an empty answer means there was none.
SBuilder::SBuilder() : _builder(Framework::fonts(), *this) {
  _builder.setErrorHandler([](const std::string& message) { Debug::error(message); });
  _builder.setLocalization(Locale::init());
  _builder.setLocalizeHook(LocaleHandler::localize);
  _builder.addFactory("character", makeCharacter);
  _builder.addFactory("fourStateButton", [](const LayoutNode& node) {
    return std::make_shared<SimpleButtonStarling>(node.properties["picture"].text());
  });
  if (const auto problem = Framework::assetManager().addPack(embedded::layouts); !problem.empty())
    Debug::error(problem);
}

LayoutBuilder& SBuilder::uiBuilder() {
  return Run::get<SBuilder>()._builder;
}

Value SBuilder::document(std::string_view name) {
  return Run::get<SBuilder>().getObject(name);
}

std::shared_ptr<const Texture> SBuilder::texture(std::string_view name) {
  return Run::get<SBuilder>().getTexture(name);
}

// A missing document and a builder that returns null end the same way: the problem is reported and
// the caller gets null, which UISpriteSB checks before it adds the content.
std::shared_ptr<Container> SBuilder::build(std::string_view name) {
  const auto source = document(name);
  auto root = source.isNone() ? nullptr : uiBuilder().build(source, name);
  if (root) {
    finishTexts(*root);
  } else {
    const auto problem = "There is no layout " + std::string(name);
    Debug::error(problem);
    Exception("general", problem);
  }
  return root;
}

std::shared_ptr<Figure> SBuilder::buildFigure(std::string_view name) {
  auto& self = Run::get<SBuilder>();
  auto& inWork = Run::get<FigureInWork>().name;
  // The former name is kept and put back after Figure::make(), so a figure built inside another
  // one does not leave the outer one searching under the wrong name.
  const auto outer = std::exchange(inWork, std::string(name));
  auto figure = Figure::make(name, self._builder, self, [name](const std::string& problem) {
    Debug::error(std::string(name) + ": " + problem);
  });
  inWork = outer;
  if (!figure) Debug::error("SpineParser::getElement - No bundle with name \"" + std::string(name) + "\"");
  return figure;
}

void SBuilder::localizeFont(TextField& field) {
  const auto font = LocaleHandler::getFontData(field.format().font, Settings::LANGUAGE());
  // Without a "name" in the font data the field keeps the typeface it has.
  if (font.has("name")) field.setFont(font["name"].text());
}

std::shared_ptr<const Texture> SBuilder::getTexture(std::string_view name) {
  const auto& figure = Run::get<FigureInWork>().name;
  if (auto own = Framework::assetManager().getTexture(SpineParser::nameOfPart(figure, name))) return own;
  for (const auto& form : ResourceManager::formsOf(name))
    if (auto picture = Framework::assetManager().getTexture(form)) return picture;
  return nullptr;
}
std::vector<std::shared_ptr<const Texture>> SBuilder::getTextures(std::string_view prefix) {
  return Framework::assetManager().getTextures(prefix);
}
std::shared_ptr<const pugi::xml_document> SBuilder::getXml(std::string_view name) {
  return Framework::assetManager().getXml(name);
}
Value SBuilder::getObject(std::string_view name) {
  for (const auto& form : ResourceManager::formsOf(name))
    if (auto object = Framework::assetManager().getObject(form); !object.isMissing()) return object;
  return {};
}

}  // namespace ravelo
