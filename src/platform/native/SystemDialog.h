#pragma once

#include <functional>
#include <string>
#include <vector>

namespace ravelo {

class Device;

// Dialogs of the desktop that are programs of their own and write what was chosen.
namespace SystemDialog {

// False where there is no such program, or no display for it. The game goes on meanwhile; what the program
// has written comes when it ends.
bool run(Device& device, const std::vector<std::string>& command, std::function<void(std::string)> whenDone);

}  // namespace SystemDialog

}  // namespace ravelo
