/*
 * Builds a tree of display nodes from a layout document. LayoutBuilder::build has the document
 * read into LayoutNode records, which it keeps by document name and uses again while the same
 * document comes in. LayoutBuilder::make then walks the records recursively: a factory or
 * makeBuiltIn supplies the node, its children follow, and after them come label, state, look,
 * translation and pivot, because several of these depend on the children. Problems go to report,
 * which puts _documentName in front, so that member has to name the document being worked on.
 */
#include "platform/layout/LayoutBuilder.h"

#include <algorithm>
#include <numbers>

#include "platform/clips/Clip.h"
#include "platform/controls/CheckBox.h"
#include "platform/controls/LayoutGroup.h"
#include "platform/controls/ProgressBar.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/controls/TextInput.h"
#include "platform/display/Image.h"
#include "platform/display/NineSlice.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/TiledImage.h"
#include "platform/layout/LayoutNode.h"
#include "platform/layout/LayoutReader.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"

namespace ravelo {
namespace {

constexpr Point DEFAULT_SIZE{100, 100};  // of nodes that have none of their own

bool isButton(const LayoutNode& node) {
  return node.type == "button" || node.type == "checkBox";
}

// What lies inside a control's padding.
Rectangle padded(const Rectangle& all, const LayoutNode::Sides& padding) {
  // Padding wider than the control gives an empty area instead of a negative one: a width of 100
  // with 60 left and 50 right ends as 0, not -10.
  const auto& [left, top, right, bottom] = padding;
  return {all.x + left, all.y + top, std::max(0.0, all.width - left - right),
          std::max(0.0, all.height - top - bottom)};
}

// A colour on the node itself wins over the one in its format. Blur is kept from going below 0,
// and the shadow's alpha is held between 0 and 1.
TextFormat formatOf(const LayoutNode& node) {
  TextFormat format = node.format;
  if (node.color) format.color = *node.color;
  if (node.shadow) {
    const auto& [x, y, blur, alpha] = *node.shadow;
    format.shadow = {x, y, std::max(blur, 0.0), node.shadowColor, std::clamp(alpha, 0.0, 1.0)};
  }
  return format;
}

// A clip from a document runs whenever it is on the screen.
void runOnStage(const std::shared_ptr<Clip>& clip) {
  // The listeners capture a plain reference. A shared pointer in the clip's own listeners would
  // make the clip keep itself alive.
  Clip& self = *clip;
  clip->addEventListener(NodeEvent::ADDED_TO_STAGE, self.listener([&self](const Event&) {
    self.stage()->clock().add(std::static_pointer_cast<Clip>(self.shared_from_this()));
  }));
  clip->addEventListener(NodeEvent::REMOVED_FROM_STAGE,
                         self.listener([&self](const Event&) { self.stage()->clock().remove(&self); }));
}

// For kinds that lay themselves out anew through setSize; without a size in the document the node
// stays as it was made.
template <class Kind>
std::shared_ptr<Kind> sized(std::shared_ptr<Kind> node, const std::optional<Point>& size) {
  if (size) node->setSize(size->x, size->y);
  return node;
}

std::shared_ptr<Node> stretched(std::shared_ptr<Node> node, const std::optional<Point>& size) {
  if (size) {
    node->setWidth(size->x);
    node->setHeight(size->y);
  }
  return node;
}

void setLook(Node& node, const LayoutNode& from) {
  node.name = from.name;
  node.setPosition(from.x, from.y);
  // Multiplied, not set, so that a scale the node already has survives: 2 on the node and 1.5 in
  // the document give 3. This is why sizes must be applied before the look.
  if (from.scale) {
    node.setScaleX(node.scaleX() * from.scale->x);
    node.setScaleY(node.scaleY() * from.scale->y);
  }
  // Documents give degrees, nodes take radians: 90 becomes half of pi.
  node.setRotation(from.rotation * std::numbers::pi / 180);
  node.setAlpha(from.alpha);
  node.setVisible(from.visible);
  node.setTouchable(from.touchable);
  if (from.clip) node.setClip(from.clip);
  if (from.saturation != 0) node.setSaturation(from.saturation);
  if (from.brightness != 0) node.setBrightness(from.brightness);
  // Texts and buttons have received their shadow through formatOf; a second one here would double
  // it.
  const bool isText = from.type == "text" || isButton(from);
  if (from.shadow && !isText) {
    const auto& [x, y, blur, alpha] = *from.shadow;
    node.setShadow(x, y, from.shadowColor, alpha, blur);
  }
}

}  // namespace

LayoutBuilder::LayoutBuilder(Fonts& fonts, LayoutMediator& mediator) : _fonts(fonts), _mediator(mediator) {}

LayoutBuilder::~LayoutBuilder() = default;

// A second factory for a type replaces the first. Since make asks the factories before
// makeBuiltIn, one can also take the place of a built-in type.
void LayoutBuilder::addFactory(std::string_view type, Factory factory) {
  _factories.insert_or_assign(std::string(type), std::move(factory));
}

std::shared_ptr<Container> LayoutBuilder::build(const Value& document, std::string_view documentName) {
  _documentName = documentName;
  Parsed& parsed = _parsed[_documentName];
  // The document is stored beside its records, so that the next call can tell whether it is still
  // the same one or has to be read again.
  if (!parsed.document.isSame(document)) parsed = {document, read(document)};
  const auto root = parsed.root;  // a factory may build another one of that name
  if (!root) return nullptr;
  auto container = std::dynamic_pointer_cast<Container>(make(*root));
  // Reached when the root is, say, a text. A root that could not be made does not end up here,
  // since make puts an empty Container in its place.
  if (!container) report("", "the root must be able to hold children");
  return container;
}

// The reader learns through these functions which extra types exist, which objects the mediator
// knows by name and where to report. Anything but a map yields null, which build stores as well
// and answers with nullptr.
std::shared_ptr<const LayoutNode> LayoutBuilder::read(const Value& document) {
  LayoutReader reader([this](std::string_view type) { return _factories.contains(type); },
                      [this](std::string_view name) { return _mediator.getObject(name); },
                      [this](const std::string& path, const std::string& problem) { report(path, problem); });
  const auto root = std::make_shared<LayoutNode>(reader.read(document));
  return document.isMap() ? root : nullptr;
}

std::shared_ptr<Node> LayoutBuilder::make(const LayoutNode& from) {
  std::shared_ptr<Node> node;
  if (const auto factory = _factories.find(from.type); factory != _factories.end()) {
    // Such a nested build overwrites _documentName; without putting it back, later problems of
    // this document would be reported under the other name.
    const std::string documentName = _documentName;  // a factory may build another one
    node = factory->second(from);
    _documentName = documentName;
  } else {
    node = makeBuiltIn(from);
  }
  // The empty container stands in for the failed node, so its children and siblings are still
  // built and the result is not null.
  if (!node) {
    report(from.path, "could not be made");
    node = std::make_shared<Container>();
  }

  const auto container = std::dynamic_pointer_cast<Container>(node);
  // The children are then left out altogether, not hung elsewhere.
  if (!container && !from.children.empty()) report(from.path, from.type + " holds no children");
  if (container) {
    const auto group = std::dynamic_pointer_cast<LayoutGroup>(container);
    for (const LayoutNode& each : from.children) {
      const auto child = container->addChild(make(each));
      if (group) group->setAnchor(child, each.anchor);
    }
    // Once, after the loop, when every child is in the group and has its anchor.
    if (group) group->arrange();
    if (from.oneTarget) container->setOneTarget(true);
  }

  // A Button that a factory made for a type of its own keeps its text and text area, as isButton
  // looks at the type in the document. The bounds are taken with picture and children in place but
  // before the label: at 0, 0 and 120 by 40, a padding of 10 on each side leaves 10, 10, 100 by
  // 20.
  if (const auto button = std::dynamic_pointer_cast<Button>(node); button && isButton(from)) {
    if (from.padding) button->setTextArea(padded(button->boundsUnder({}), *from.padding));
    button->setText(textOf(from));
  }
  if (const auto box = std::dynamic_pointer_cast<CheckBox>(node)) box->setChecked(from.checked);
  if (const auto bar = std::dynamic_pointer_cast<ProgressBar>(node)) {
    // The fill is one of the children, so it can be looked up by name no earlier than here. The
    // value is set even if there is none.
    const auto fill = bar->childNamed(from.fill);
    if (fill) bar->setFill(fill);
    if (!fill) report(from.path, "has no child \"" + from.fill + "\" to fill it");
    bar->setValue(from.value);
  }

  setLook(*node, from);
  localize(*node, from);
  // Last, because children and text count towards the bounds. The document gives the pivot as a
  // share of them: 0.5 with bounds that start at -10 and are 100 wide puts it at -10 + 50 = 40.
  if (from.pivot) {
    const Rectangle bounds = node->boundsUnder({});
    node->setPivot(bounds.x + bounds.width * from.pivot->x, bounds.y + bounds.height * from.pivot->y);
  }
  return node;
}

std::shared_ptr<Node> LayoutBuilder::makeBuiltIn(const LayoutNode& from) {
  const std::string_view type = from.type;
  // A fallback for kinds that need a size to be made at all. Images, clips and groups look at
  // from.size instead and keep their own size when it is missing.
  const Point size = from.size.value_or(DEFAULT_SIZE);
  if (type == "image") {
    auto image = std::make_shared<Image>(pictureOf(from));
    image->setColor(from.color.value_or(WHITE));
    return stretched(image, from.size);
  }
  if (type == "nineSlice") return makeSlices(from);
  if (type == "tiled") return std::make_shared<TiledImage>(pictureOf(from), size.x, size.y);
  if (type == "rectangle") {
    const Color top = from.color.value_or(WHITE);
    auto quad = std::make_shared<Quad>(size.x, size.y, top);
    if (from.bottomColor) quad->setGradient(top, *from.bottomColor);
    return quad;
  }
  if (type == "clip") {
    auto frames = _mediator.getTextures(from.frames);
    if (frames.empty()) report(from.path, "no pictures begin with \"" + from.frames + '"');
    // A rate of zero or less would give no usable frame duration; 0.1 shows each picture for ten
    // seconds.
    auto clip = std::make_shared<Clip>(std::move(frames), std::max(from.framesPerSecond, 0.1));
    clip->setLoop(from.loop);
    clip->setColor(from.color.value_or(WHITE));
    runOnStage(clip);
    return stretched(clip, from.size);
  }
  if (type == "text") return makeText(from);
  if (isButton(from)) return makeButton(from);
  if (type == "textInput" || type == "textArea") return makeInput(from);
  if (type == "scroll") {
    auto list = std::make_shared<ScrollContainer>(size.x, size.y);
    list->setGap(from.gap);
    list->setWheelStep(from.wheelStep);
    return list;
  }
  // Still without fill and value, which make adds once the children exist.
  if (type == "progress") return std::make_shared<ProgressBar>();
  if (type == "anchor") return sized(std::make_shared<LayoutGroup>(LayoutGroup::Kind::ANCHOR), from.size);
  if (type == "vertical" || type == "horizontal") {
    auto group = std::make_shared<LayoutGroup>(type == "vertical" ? LayoutGroup::Kind::VERTICAL
                                                                  : LayoutGroup::Kind::HORIZONTAL);
    group->setGap(from.gap);
    group->setAlign(from.format.align, from.format.verticalAlign);
    group->setSkipInvisible(from.skipInvisible);
    return sized(group, from.size);
  }
  // Types that match nothing above become a plain container.
  return std::make_shared<Container>();
}

std::shared_ptr<Node> LayoutBuilder::makeText(const LayoutNode& from) {
  const Point size = from.size.value_or(DEFAULT_SIZE);
  auto field = std::make_shared<TextField>(_fonts, size.x, size.y, textOf(from), formatOf(from));
  field->setAutoScale(from.shrink);
  field->setWordWrap(from.wrap);
  field->setAutoSize(from.autoSize);
  return field;
}

// Its picture first; the label comes after the children, on top of them.
std::shared_ptr<Node> LayoutBuilder::makeButton(const LayoutNode& from) {
  // Held as a Button in both cases; make finds the CheckBox again by a cast to set its tick.
  const std::shared_ptr<Button> button =
      from.type == "checkBox" ? std::make_shared<CheckBox>(_fonts) : std::make_shared<Button>(_fonts);
  button->setTextFormat(formatOf(from));
  button->setEnabled(from.enabled);
  addPicture(*button, from);
  return button;
}

std::shared_ptr<Node> LayoutBuilder::makeInput(const LayoutNode& from) {
  const Point size = from.size.value_or(DEFAULT_SIZE);
  const auto kind = from.type == "textArea" ? TextInput::Kind::AREA : TextInput::Kind::LINE;
  auto input = std::make_shared<TextInput>(_fonts, kind, size.x, size.y, formatOf(from));
  // Measured before the picture is added, whereas a button's text area is measured after its
  // picture and children.
  if (from.padding) input->setTextArea(padded(input->ownBounds(), *from.padding));
  input->setLimit(static_cast<int>(from.limit));
  input->setText(textOf(from));
  addPicture(*input, from);
  return input;
}

void LayoutBuilder::addPicture(Container& control, const LayoutNode& from) {
  // A border asks for slices, even when no picture is named. With neither border nor picture the
  // control gets no background.
  if (from.border)
    control.addChild(makeSlices(from));
  else if (!from.picture.empty())
    control.addChild(stretched(std::make_shared<Image>(pictureOf(from)), from.size));
}

std::shared_ptr<Node> LayoutBuilder::makeSlices(const LayoutNode& from) {
  const auto picture = pictureOf(from);
  // An unknown picture has been reported by now; the default size keeps the arithmetic below
  // going.
  const double width = picture ? picture->width() : DEFAULT_SIZE.x;
  const double height = picture ? picture->height() : DEFAULT_SIZE.y;
  // Without a border, the middle third stretches.
  const auto [left, top, right, bottom] =
      from.border.value_or(LayoutNode::Sides{width / 3, height / 3, width / 3, height / 3});
  // NineSlice takes the stretching middle as a rectangle, not the borders. A picture of 90 by 30
  // without a border gives 30, 10, 30 by 10. Borders wider than the picture leave a middle of size
  // 0.
  auto slices = std::make_shared<NineSlice>(picture, Rectangle{left, top, std::max(0.0, width - left - right),
                                                               std::max(0.0, height - top - bottom)});
  // On buttons and inputs the colour is meant for the text and already used by formatOf, so their
  // background stays untinted.
  if (from.color && from.type == "nineSlice") slices->setColor(*from.color);
  return sized(slices, from.size);
}

// Returns null for an unknown picture after reporting it, so callers must be able to go on without
// one.
std::shared_ptr<const Texture> LayoutBuilder::pictureOf(const LayoutNode& node) {
  auto picture = _mediator.getTexture(node.picture);
  if (!picture) report(node.path, "unknown picture \"" + node.picture + '"');
  return picture;
}

// A token takes precedence over the plain text. With no localization set, the token itself is
// shown.
std::string LayoutBuilder::textOf(const LayoutNode& node) const {
  if (node.token.empty()) return node.text;
  return _localization ? _localization->getLocalizedText(node.token) : node.token;
}

// Hands a node with a token to _localize, together with the text it has now and the locale that
// text is in; the locale is empty without a localization. Nodes with plain text are passed over.
void LayoutBuilder::localize(Node& object, const LayoutNode& node) const {
  if (node.token.empty() || !_localize) return;
  _localize(object, textOf(node), {}, _localization ? _localization->locale() : "");
}

void LayoutBuilder::report(const std::string& path, const std::string& problem) const {
  // Gives "main: title: could not be made" for a document "main" and a path "title"; an empty path
  // leaves out the middle part.
  if (_onError) _onError(_documentName + ": " + (path.empty() ? "" : path + ": ") + problem);
}

// Follows names parted by '|' downwards: "panel|title" looks for "panel" among the root's
// children, then for "title" among those of the panel. The root's own name is not part of the
// path. A missing child, or a step into something that is no container, gives null.
std::shared_ptr<Node> LayoutBuilder::find(const std::shared_ptr<Node>& root, std::string_view path) {
  std::shared_ptr<Node> node = root;
  while (node) {
    const std::size_t end = std::min(path.find('|'), path.size());
    const auto* container = dynamic_cast<const Container*>(node.get());
    node = container ? container->childNamed(path.substr(0, end)) : nullptr;
    // Must come before the prefix is removed: after the last name there is no '|' to skip, and end
    // + 1 would exceed the length of the path.
    if (end == path.size()) break;
    path.remove_prefix(end + 1);
  }
  return node;
}

}  // namespace ravelo
