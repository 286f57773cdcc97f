#pragma once

#include <string>

namespace ravelo {

// What the application calls itself towards players, stores and servers.
namespace ApplicationDescriptor {

constexpr const char* NAME = "Ravelo";
constexpr const char* ID = "org.ravelo.game";
constexpr const char* VERSION_NUMBER = "1.0.55";

}  // namespace ApplicationDescriptor

class Versions {
 public:
  static std::string getVersion() { return ApplicationDescriptor::VERSION_NUMBER; }
};

}  // namespace ravelo
