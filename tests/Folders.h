#pragma once

#include <string>

namespace ravelo {

// Files of the project, and of the build folder that the tests stand in. Headers ask here, so that what they
// are part of is compiled alike wherever the project lies.
std::string inProject(const std::string& path);
std::string inBuild(const std::string& path = {});

}  // namespace ravelo
