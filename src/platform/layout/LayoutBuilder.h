#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"

namespace pugi {
class xml_document;
}

namespace ravelo {

class Container;
class Fonts;
class Node;
class Texture;
struct LayoutNode;

// Where the builder finds what a document names. Of the objects it asks for sheets of styles; further
// factories may ask for more.
class LayoutMediator {
 public:
  virtual ~LayoutMediator() = default;
  virtual std::shared_ptr<const Texture> getTexture(std::string_view name) = 0;
  virtual std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) = 0;
  virtual std::shared_ptr<const pugi::xml_document> getXml(std::string_view name) = 0;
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
//   auto root = builder.build(Json::parse(text), "dialog_tutorial");
//   auto next = LayoutBuilder::find(root, "bottom_panel|btn_next");
//
// A document with faults still builds: what is wrong is reported and left out.
class LayoutBuilder {
 public:
  // Makes one node for a document's "type". What every node has (name, place, children ...) is set after it.
  using Factory = std::function<std::shared_ptr<Node>(const LayoutNode& node)>;
  // Is given every text field and button that was made from a token.
  using LocalizeHook = std::function<void(Node& object, std::string_view text, const Value& parameters,
                                          std::string_view language)>;

  // Both outlive the builder.
  LayoutBuilder(Fonts& fonts, LayoutMediator& mediator);
  ~LayoutBuilder();

  void setLocalization(std::shared_ptr<LayoutLocalization> words) { _localization = std::move(words); }
  void setLocalizeHook(LocalizeHook hook) { _localize = std::move(hook); }
  void addFactory(std::string_view type, Factory factory);
  // Hears 'dialog_tutorial: bottom_panel|btn_next: button has no property "colour"'. Silent unless set.
  void setErrorHandler(std::function<void(const std::string& message)> handler) {
    _onError = std::move(handler);
  }

  // None when there is nothing to build. What was read is kept: the same document costs less the next time.
  std::shared_ptr<Container> build(const Value& document, std::string_view documentName);

  // The node at the end of a path of child names joined by "|"; the first child of a name wins.
  static std::shared_ptr<Node> find(const std::shared_ptr<Node>& root, std::string_view path);

 private:
  struct Parsed {
    Value document;
    std::shared_ptr<const LayoutNode> root;
  };
  std::shared_ptr<const LayoutNode> read(const Value& document);
  std::shared_ptr<Node> make(const LayoutNode& node);
  std::shared_ptr<Node> makeBuiltIn(const LayoutNode& node);
  std::shared_ptr<Node> makeText(const LayoutNode& node);
  std::shared_ptr<Node> makeButton(const LayoutNode& node);
  std::shared_ptr<Node> makeInput(const LayoutNode& node);
  void addPicture(Container& control, const LayoutNode& node);
  std::shared_ptr<Node> makeSlices(const LayoutNode& node);
  std::shared_ptr<const Texture> pictureOf(const LayoutNode& node);
  std::string textOf(const LayoutNode& node) const;
  void localize(Node& object, const LayoutNode& node) const;
  void report(const std::string& path, const std::string& problem) const;

  Fonts& _fonts;
  LayoutMediator& _mediator;
  std::shared_ptr<LayoutLocalization> _localization;
  LocalizeHook _localize;
  std::function<void(const std::string&)> _onError;
  std::map<std::string, Factory, std::less<>> _factories;
  std::map<std::string, Parsed, std::less<>> _parsed;  // by name
  std::string _documentName;                           // being read or built
};

}  // namespace ravelo
