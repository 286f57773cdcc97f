#include <gmock/gmock.h>

#include <numbers>

#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/graphics/CountingRenderer.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Writes down what nodes tell, in the order in which they tell it.
class Tree : public testing::Test, public Lifetime {
 protected:
  template <class Kind = Container>
  std::shared_ptr<Kind> make(const std::string& name, std::shared_ptr<Kind> node = std::make_shared<Kind>()) {
    node->name = name;
    for (const auto& [type, sign] : {std::pair{NodeEvent::ADDED_TO_STAGE, "+"},
                                     {NodeEvent::REMOVED_FROM_STAGE, "-"},
                                     {NodeEvent::REMOVED, "x"}})
      node->addEventListener(type, listener([this, name, text = std::string(sign)](const Event&) {
                               heard.push_back(text + name);
                             }));
    return node;
  }
  std::vector<std::string> takeHeard() { return std::exchange(heard, {}); }

  Layer layer;
  Stage& stage = layer.stage();
  std::vector<std::string> heard;
};

TEST_F(Tree, TellsOfEnteringAndLeavingInsideTheCall) {
  const auto a = make("a");
  const auto b = make("b");
  const auto leaf = make("leaf", std::make_shared<Quad>(1, 1));
  a->addChild(leaf);
  EXPECT_THAT(takeHeard(), IsEmpty());  // nothing is on the stage yet

  stage.addChild(a);
  EXPECT_THAT(takeHeard(), ElementsAre("+a", "+leaf"));
  stage.addChild(b);
  EXPECT_THAT(takeHeard(), ElementsAre("+b"));

  stage.addChild(a);  // only to the top
  EXPECT_EQ(stage.indexOf(*a), 1);
  EXPECT_THAT(takeHeard(), IsEmpty());

  b->addChild(leaf);
  EXPECT_THAT(takeHeard(), ElementsAre("xleaf", "-leaf", "+leaf"));
  EXPECT_EQ(leaf->parent(), b.get());

  b->removeFromParent();
  EXPECT_THAT(takeHeard(), ElementsAre("xb", "-b", "-leaf"));
  EXPECT_EQ(leaf->stage(), nullptr);
  leaf->removeFromParent();
  EXPECT_THAT(takeHeard(), ElementsAre("xleaf"));
}

TEST_F(Tree, KeepsFieldsValidWhileANodeLeaves) {
  const auto panel = stage.addChild(std::make_shared<Container>());
  const auto drop = panel->addChild(std::make_shared<Quad>(1, 1));
  int calls = 0;
  drop->addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener([&](const Event&) {
                           ++calls;
                           EXPECT_EQ(drop->parent(), panel.get());
                           EXPECT_EQ(drop->stage(), &stage);
                         }));
  panel->removeFromParent(true);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(drop->isDisposed());
  EXPECT_EQ(drop->parent(), nullptr);
}

TEST_F(Tree, LetsNodesDisposeThemselvesWhileTheyLeave) {
  const auto marks = make("marks");
  const auto mark = make("mark");
  marks->addChild(mark);
  stage.addChild(marks);
  takeHeard();
  for (const auto& node : {marks, mark})
    node->addEventListener(NodeEvent::REMOVED_FROM_STAGE,
                           listener([raw = node.get()](const Event&) { raw->dispose(); }));
  marks->removeFromParent();
  EXPECT_THAT(takeHeard(), ElementsAre("xmarks", "-marks", "-mark", "xmark"));
  EXPECT_TRUE(mark->isDisposed());
  marks->dispose();
  EXPECT_THAT(takeHeard(), IsEmpty());
}

TEST_F(Tree, LetsAListenerMoveTheNodeElsewhere) {
  const auto from = stage.addChild(std::make_shared<Container>());
  const auto to = stage.addChild(std::make_shared<Container>());
  const auto node = from->addChild(make("node"));
  takeHeard();
  auto caught = listener([&](const Event&) { to->addChild(node); });
  node->addEventListener(NodeEvent::REMOVED_FROM_STAGE, caught);
  from->removeChildren();
  EXPECT_EQ(node->parent(), to.get());
  EXPECT_EQ(node->stage(), &stage);
  EXPECT_EQ(from->childCount(), 0);
  EXPECT_THAT(takeHeard(), ElementsAre("xnode", "-node", "+node"));
}

// So do the animals when the light of a dialog goes out.
TEST_F(Tree, LetsAListenerMoveAChildElsewhere) {
  const auto from = stage.addChild(make("from"));
  const auto to = stage.addChild(std::make_shared<Container>());
  const auto child = from->addChild(make("child"));
  takeHeard();
  from->addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener([&](const Event&) { to->addChild(child); }));
  from->removeFromParent();
  EXPECT_THAT(takeHeard(), ElementsAre("xfrom", "-from", "xchild", "-child", "+child"));
}

TEST_F(Tree, FinishesTheMoveWhenAListenerThrows) {
  const auto node = stage.addChild(std::make_shared<Container>());
  node->addEventListener(NodeEvent::REMOVED_FROM_STAGE,
                         listener([](const Event&) { throw std::runtime_error("broken panel"); }));
  EXPECT_THROW(node->removeFromParent(), std::runtime_error);
  EXPECT_EQ(node->parent(), nullptr);
  EXPECT_EQ(node->stage(), nullptr);
  stage.addChild(node);
  EXPECT_EQ(node->stage(), &stage);
}

TEST_F(Tree, FreesMemoryAtTheEndOfTheTurn) {
  auto panel = std::make_shared<Container>();
  auto button = panel->addChild(std::make_shared<Container>());
  const std::weak_ptr<Node> panelLeft = panel;
  const std::weak_ptr<Node> buttonLeft = button;
  Container* raw = button.get();
  raw->addEventListener("triggered", listener([&](const Event&) {
                          panelLeft.lock()->removeFromParent(true);
                          EXPECT_FALSE(buttonLeft.expired());  // its own code still runs
                          raw->name = "pressed";
                        }));
  stage.addChild(std::move(panel));
  button.reset();
  raw->dispatchEventWith("triggered");
  EXPECT_FALSE(buttonLeft.expired());
  layer.freeRemoved();
  EXPECT_TRUE(buttonLeft.expired());
  EXPECT_TRUE(panelLeft.expired());
}

TEST_F(Tree, SilencesCallbacksOfDisposedNodes) {
  const auto node = stage.addChild(std::make_shared<Container>());
  int calls = 0;
  const auto callback = node->alive([&] { ++calls; });
  const_cast<std::remove_const_t<decltype(callback)>&>(callback)();
  node->dispose();
  const_cast<std::remove_const_t<decltype(callback)>&>(callback)();
  EXPECT_EQ(calls, 1);
}

TEST_F(Tree, SendsTheFrameEventToListenersOnStageOnly) {
  const auto first = stage.addChild(std::make_shared<Container>());
  const auto second = stage.addChild(std::make_shared<Container>());
  const auto absent = std::make_shared<Container>();
  std::vector<double> seconds;
  absent->addEventListener(NodeEvent::ENTER_FRAME, listener([&](const Event&) { seconds.push_back(-1); }));
  second->addEventListener(NodeEvent::ENTER_FRAME,
                           listener([&](const Event& event) { seconds.push_back(event.data.toNumber()); }));
  layer.enterFrame(0.25);
  EXPECT_THAT(seconds, ElementsAre(0.25));

  first->addEventListener(NodeEvent::ENTER_FRAME,
                          listener([&](const Event&) { second->removeFromParent(); }));
  layer.enterFrame(0.5);
  EXPECT_THAT(seconds, ElementsAre(0.25));
}

TEST_F(Tree, OrdersChildren) {
  for (const char* name : {"a", "b", "c", "b"})
    stage.addChild(make(name));
  const auto order = [&] {
    std::string names;
    for (const auto& child : stage.children())
      names += child->name;
    return names;
  };
  const auto firstB = stage.childNamed("b");
  EXPECT_EQ(stage.indexOf(*firstB), 1);
  EXPECT_EQ(stage.childNamed("d"), nullptr);
  stage.setChildIndex(*firstB, 3);
  EXPECT_EQ(order(), "acbb");
  stage.addChildAt(make("d"), 0);
  EXPECT_EQ(order(), "dacbb");
  const auto old = stage.replaceChild(*stage.childAt(1), make("e"));
  EXPECT_EQ(order(), "decbb");
  EXPECT_EQ(old->name, "a");
  EXPECT_THROW(firstB->parent()->addChild(stage.shared_from_this()), std::invalid_argument);
}

constexpr double QUARTER_TURN = std::numbers::pi / 2;

void expectNear(const Rectangle& actual, const Rectangle& expected) {
  EXPECT_NEAR(actual.x, expected.x, 1e-9);
  EXPECT_NEAR(actual.y, expected.y, 1e-9);
  EXPECT_NEAR(actual.width, expected.width, 1e-9);
  EXPECT_NEAR(actual.height, expected.height, 1e-9);
}

TEST(Geometry, PlacesANodeInItsParent) {
  struct Case {
    const char* what;
    void (*arrange)(Node&);
    Rectangle bounds;
  };
  const Case cases[] = {
      {"as it is", [](Node&) {}, {0, 0, 40, 20}},
      {"moved", [](Node& node) { node.setPosition(5, 6); }, {5, 6, 40, 20}},
      {"centred on its point", [](Node& node) { node.alignPivot(); }, {-20, -10, 40, 20}},
      {"by its lower right corner",
       [](Node& node) { node.alignPivot(HorizontalAlign::RIGHT, VerticalAlign::BOTTOM); },
       {-40, -20, 40, 20}},
      {"turned", [](Node& node) { node.setRotation(QUARTER_TURN); }, {-20, 0, 20, 40}},
      {"mirrored", [](Node& node) { node.setScaleX(-1); }, {-40, 0, 40, 20}},
      {"scaled about its pivot",
       [](Node& node) {
         node.alignPivot();
         node.setScale(2);
       },
       {-40, -20, 80, 40}},
      {"made wider", [](Node& node) { node.setWidth(100); }, {0, 0, 100, 20}},
      {"made wider after it had vanished",
       [](Node& node) {
         node.setWidth(0);
         node.setWidth(100);
       },
       {0, 0, 100, 20}},
      {"with a negative height", [](Node& node) { node.setHeight(-20); }, {0, -20, 40, 20}},
      {"clipped",
       [](Node& node) {
         node.setClip(Rectangle{30, 0, 50, 5});
       },
       {30, 0, 10, 5}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Quad quad(40, 20);
    each.arrange(quad);
    expectNear(quad.bounds(), each.bounds);
  }
}

TEST(Geometry, KeepsRotationWithinHalfATurn) {
  Quad quad(1, 1);
  for (const auto& [set, kept] : {std::pair{4.0, 4.0 - 4 * QUARTER_TURN},
                                  {-4.0, 4 * QUARTER_TURN - 4.0},
                                  {1.5, 1.5},
                                  {8 * QUARTER_TURN + 1, 1.0}}) {
    quad.setRotation(set);
    EXPECT_NEAR(quad.rotation(), kept, 1e-12);
  }
}

TEST_F(Tree, LeadsFromOneSpaceToAnother) {
  layer.fit({100, 50, 640, 360}, 1280, 720);
  const auto board = stage.addChild(std::make_shared<Container>());
  board->setPosition(300, 100);
  board->setScale(0.5);
  const auto cell = board->addChild(std::make_shared<Quad>(64, 64));
  cell->setPosition(128, 64);
  const auto panel = stage.addChild(std::make_shared<Container>());
  panel->setPosition(10, 20);

  EXPECT_EQ(cell->toStage({2, 4}), (Point{365, 134}));
  EXPECT_EQ(cell->fromStage({365, 134}), (Point{2, 4}));
  expectNear(cell->boundsIn(*panel), {354, 112, 32, 32});
  expectNear(board->bounds(), {364, 132, 32, 32});
  EXPECT_EQ(layer.toStage({100 + 320, 50 + 180}), (Point{640, 360}));

  // A dialog that grows from nothing can still lay out its inside.
  stage.setScale(1);
  board->setScale(0);
  const auto other = board->addChild(std::make_shared<Container>());
  expectNear(cell->boundsIn(*other), {128, 64, 64, 64});
}

TEST(Geometry, SizesAContainerByWhatItHolds) {
  Container container;
  EXPECT_EQ(container.width(), 0);
  container.setWidth(50);
  EXPECT_EQ(container.scaleX(), 1);
  container.addChild(std::make_shared<Container>())->setPosition(500, 500);  // nothing to see there
  container.addChild(std::make_shared<Quad>(10, 10))->setPosition(5, 5);
  container.addChild(std::make_shared<Quad>(10, 10))->setPosition(25, -5);
  expectNear(container.bounds(), {5, -5, 30, 20});
  container.setHeight(40);
  EXPECT_EQ(container.scaleY(), 2);
}

TEST(Pictures, KeepTheirSizeWhenTheyAreReplaced) {
  CountingRenderer renderer;
  const auto small = std::make_shared<Texture>(renderer.createTexture(Bitmap(40, 40)), 2);
  const auto large = std::make_shared<Texture>(renderer.createTexture(Bitmap(80, 160)), 2);
  Image image(small);
  image.setScale(3);
  image.setTextureKeepSize(large);
  expectNear(image.bounds(), {0, 0, 60, 60});
  image.setTexture(small);
  expectNear(image.bounds(), {0, 0, 30, 15});
}

}  // namespace
}  // namespace ravelo
