#pragma once

#include <cstdint>
#include <functional>

namespace ravelo {

// Takes the player from one world of the map to another, behind the curtain, while the new world's pictures
// are loaded. Should they fail to load, the player reads so and stays where he was.
class Teleport {
 public:
  enum class Portal : std::uint8_t { IN, OUT };  // to the next world, or back

  static bool useTeleport(Portal portal);  // false: not now
  static void loadWorld(int world, int level);

  // Calls at once if a world's pictures are there; else behind the curtain, when their loading has ended,
  // well or not.
  static void withPictures(int world, std::function<void()> whenOver);
  static bool hasPictures(int world);
  static void tellOfFailure();

 private:
  static void arrive(int world, int level);
};

}  // namespace ravelo
