#include "Folders.h"

namespace ravelo {

std::string inProject(const std::string& path) {
  return SOURCE_DIR "/" + path;
}
std::string inBuild(const std::string& path) {
  return path.empty() ? BINARY_DIR : BINARY_DIR "/" + path;
}

}  // namespace ravelo
