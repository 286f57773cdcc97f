#pragma once

#include <memory>
#include <vector>

namespace ravelo {

class Container;
class Node;

// A carousel on the map. Animals ride round its drum, up and down their poles, and the striped cloth of its
// roof turns with them.
//
// In the world's document it is a container with these children, besides pictures of its own: "behind", where
// riders are while the drum hides them; "riders", each of them a pole and its "animal"; and "cloth".
class Carousel {
 public:
  explicit Carousel(const Container& picture);
  void turnTo(double turns);

 private:
  class Cloth;
  struct Rider {
    std::shared_ptr<Container> node;
    double place;  // of the whole round
  };

  std::shared_ptr<Container> _behind, _before;
  std::vector<Rider> _riders;
  std::shared_ptr<Cloth> _cloth;
};

}  // namespace ravelo
