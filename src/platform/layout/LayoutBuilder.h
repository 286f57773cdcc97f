#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

class Container;
class Fonts;
class Node;
class Texture;
struct LayoutNode;

// What a layout document may name and the builder doesn't have itself.
class LayoutMediator {
 public:
  virtual ~LayoutMediator() = default;
  virtual std::shared_ptr<const Texture> getTexture(std::string_view name) = 0;
  virtual std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) = 0;
  virtual Value getXml(std::string_view name) = 0;
  virtual Value getObject(std::string_view name) = 0;
};

// Where the words for a document's tokens come from.
class LayoutLocalization {
 public:
  virtual ~LayoutLocalization() = default;
  virtual std::string getLocalizedText(std::string_view key) = 0;
  virtual std::string locale() const = 0;
};

// Builds display trees from layout documents. docs/layouts.md describes the format.
//
//   auto root = builder.build(builder.parse(text, "dialog_quit_level_json"));
//   auto play = LayoutBuilder::find(root, "back|btn_play");
//
// A document with faults still builds: what is wrong is reported and left out.
class LayoutBuilder {
 public:
  using Document = std::shared_ptr<const LayoutNode>;
  // Makes one node for a document's "type". What every node has (name, place, children ...) is set after it.
  using Factory = std::function<std::shared_ptr<Node>(const LayoutNode& node)>;
  // Is given every text field and button that was made from a token.
  using LocalizeHook = std::function<void(Node& object, std::string_view text, const Value& parameters,
                                          std::string_view language)>;

  // Both outlive the builder.
  LayoutBuilder(Fonts& fonts, LayoutMediator& mediator);
  ~LayoutBuilder();

  void setLocalization(std::shared_ptr<LayoutLocalization> localization);
  void setLocalizeHook(LocalizeHook hook) { _localize = std::move(hook); }
  void addFactory(std::string_view type, Factory factory);
  // Looks that documents share: a map from a style's name to the properties it stands for.
  void addStyles(const Value& styles, std::string_view documentName);
  // Hears "dialog_quit_level_json: back|btn_play: unknown property 'colour'". Silent unless set.
  void setErrorHandler(std::function<void(const std::string& message)> handler);

  // None when the text is no document at all. A document parsed once is remembered by its name and text.
  Document parse(std::string_view text, std::string_view documentName);
  Document parse(const Value& document, std::string_view documentName);

  // None when there is no document.
  std::shared_ptr<Container> build(const Document& document);

  // The node at the end of a path of child names joined by "|"; the first child of a name wins.
  static std::shared_ptr<Node> find(const std::shared_ptr<Node>& root, std::string_view path);

 private:
  Fonts& _fonts;
  LayoutMediator& _mediator;
  std::shared_ptr<LayoutLocalization> _localization;
  LocalizeHook _localize;
  std::function<void(const std::string&)> _report;
  std::map<std::string, Factory, std::less<>> _factories;
};

}  // namespace ravelo
