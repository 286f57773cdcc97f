#include "screens/map/Carousel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/display/Container.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

namespace {

using std::numbers::pi;

constexpr Color PALE = 0xFFF3DF, BLUE = 0x4AA4F0;

void dye(Vertex& vertex, Color color) {
  const std::uint32_t channels[] = {redOf(color), greenOf(color), blueOf(color)};
  for (std::size_t i = 0; i < 3; ++i)
    vertex.tint[i] = static_cast<std::uint8_t>(vertex.tint[i] * channels[i] / 255);
}

}  // namespace

// The half of a round roof that one sees, sagging a little between its tip and its hem. What gives it light
// and an outline lies over it.
class Carousel::Cloth : public Node {
 public:
  double turns = 0;

  void draw(Renderer& renderer, const DrawState& state) override {
    if (!state.shows({-WIDTH, TIP, 2 * WIDTH, HEM + HEIGHT - TIP})) return;
    std::array<Seam, SEAMS> seams;
    const double first = turns * 2 * STRIPES;  // in half stripes of the whole round; each is of one colour
    const double offset = first - std::floor(first);
    bool isBlue = static_cast<long>(std::floor(first)) % 2 != 0;
    std::size_t count = 0;
    seams[count++] = {-pi / 2, isBlue};
    for (int i = 0; i < STRIPES; ++i) {
      const double angle = (i + offset) * pi / STRIPES - pi / 2;
      seams[count++] = {std::max(angle - SOFT, -pi / 2), isBlue};
      isBlue = !isBlue;
      seams[count++] = {std::min(angle + SOFT, pi / 2), isBlue};
    }
    seams[count++] = {pi / 2, isBlue};

    Vertex* vertex = renderer.addQuads(nullptr, (SEAMS - 1) * RINGS, state);
    const auto put = [&](const Seam& seam, int ring) {
      const Point place = state.matrix * pointAt(seam.angle, static_cast<double>(ring) / RINGS);
      vertex->x = static_cast<float>(place.x);
      vertex->y = static_cast<float>(place.y);
      vertex->u = vertex->v = 0;
      dye(*vertex++, seam.isBlue ? BLUE : PALE);
    };
    for (std::size_t i = 0; i + 1 < SEAMS; ++i)
      for (int ring = 0; ring < RINGS; ++ring) {
        put(seams[i], ring);
        put(seams[i + 1], ring);
        put(seams[i + 1], ring + 1);
        put(seams[i], ring + 1);
      }
  }

 private:
  static constexpr int STRIPES = 11, SEAMS = 2 * STRIPES + 2, RINGS = 4;
  static constexpr double TIP = -175, HEM = -98, WIDTH = 84, HEIGHT = 17;
  static constexpr double SOFT = 0.006;  // half of the way on which one colour turns into the other

  struct Seam {
    double angle;  // 0 is in front
    bool isBlue;
  };

  // From the tip (0) to the hem (1).
  static Point pointAt(double angle, double down) {
    const Point tip{0, TIP}, hem{WIDTH * std::sin(angle), HEM + HEIGHT * std::cos(angle)};
    const Point bend{0.34 * hem.x, TIP + 0.58 * (hem.y - TIP)};
    const double up = 1 - down;
    return tip * (up * up) + bend * (2 * up * down) + hem * (down * down);
  }
};

Carousel::Carousel(const Container& picture)
    : _behind(picture.childNamed<Container>("behind")),
      _before(picture.childNamed<Container>("riders")),
      _cloth(std::make_shared<Cloth>()) {
  if (const auto roof = picture.childNamed<Container>("cloth")) roof->addChild(_cloth);
  if (!_behind || !_before) return;
  const double count = _before->childCount();
  for (const auto& child : _before->children())
    if (const auto rider = std::dynamic_pointer_cast<Container>(child); rider && rider->childNamed("animal"))
      _riders.push_back({rider, static_cast<double>(_riders.size()) / count});
}

void Carousel::turnTo(double turns) {
  constexpr double WIDTH = 58, DEPTH = 6, FLOOR = -5, FARTHER = 0.1, SEAT = -37, GALLOP = 4;
  _cloth->turns = turns;
  const auto angleOf = [turns](const Rider& rider) { return 2 * pi * (turns + rider.place); };
  std::ranges::sort(_riders, {}, [&](const Rider& rider) { return std::cos(angleOf(rider)); });
  for (const Rider& rider : _riders) {  // the nearest comes last, over the others
    const double angle = angleOf(rider), nearness = std::cos(angle);
    (nearness < 0 ? _behind : _before)->addChild(rider.node);
    rider.node->setPosition(WIDTH * std::sin(angle), FLOOR + DEPTH * nearness);
    rider.node->setScale(1 - FARTHER * (1 - nearness));
    rider.node->childNamed("animal")->setY(SEAT + GALLOP * std::sin(2 * angle + 7 * rider.place));
  }
}

}  // namespace ravelo
