#pragma once

#include <string>
#include <string_view>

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
  // 1 if this application is newer than a version "1.0.54", -1 if it is older. Places that one of the two
  // lacks, or that are no numbers, decide nothing.
  static int compareVersion(std::string_view comparableVersion,
                            std::string_view version = ApplicationDescriptor::VERSION_NUMBER);
};

}  // namespace ravelo
