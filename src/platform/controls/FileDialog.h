#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace ravelo {

class Device;
class Fonts;

// Asks for a file of the device: in the desktop's own dialog where there is one, else in a plain list of ours
// on the top layer. Whoever closes it has chosen nothing, and the callback never comes.
namespace FileDialog {

using WhenChosen = std::function<void(const std::filesystem::path& file)>;

// An existing file. The desktop's dialog begins with those whose names fit a pattern ("*.json *.txt").
void open(Device& device, Fonts& fonts, const std::string& patterns, WhenChosen whenChosen);
// A new file, or one to be replaced.
void save(Device& device, Fonts& fonts, const std::string& name, WhenChosen whenChosen);

}  // namespace FileDialog

}  // namespace ravelo
