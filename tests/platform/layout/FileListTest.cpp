/*
 * Walks through the file dialog by the labels of its buttons, on a device without a display and
 * with a temporary folder for its files. A press triggers the button directly and then gives the
 * device a turn, so the next label is sought in what the dialog shows afterwards. Opening, saving
 * and closing follow one another on the same device.
 */
#include <gtest/gtest.h>

#include "platform/controls/Button.h"
#include "platform/controls/FileDialog.h"
#include "platform/device/TestFolder.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "platform/text/Fonts.h"

namespace ravelo {
namespace {

// The button with that label, wherever it stands.
std::shared_ptr<Button> keyIn(const std::shared_ptr<Node>& node, std::string_view label) {
  // Searches depth first and tests a node before its children; the first match wins. A button with
  // another label is still searched inside.
  if (auto button = std::dynamic_pointer_cast<Button>(node); button && button->text() == label) return button;
  const auto container = std::dynamic_pointer_cast<Container>(node);
  if (!container) return nullptr;
  for (const auto& child : container->children())
    if (auto found = keyIn(child, label)) return found;
  return nullptr;
}

TEST(FileListTest, LeadsToFilesInFoldersAndToNewOnes) {
  // Must come before the dialog opens: the test needs the list of buttons in the top layer, which
  // it can press.
  unsetenv("DISPLAY");
  unsetenv("WAYLAND_DISPLAY");
  const TestFolder folder;
  const auto device = Device::headless(folder.path);
  device->resize(1280, 720);
  Fonts fonts(device->renderer(), FONT_DIR);
  const Folder& documents = device->files().documents;
  documents.write("levels/12.json", "{}");
  const auto press = [&](std::string_view label) {
    // Holding the button here keeps it alive even if its own listener clears the list that it
    // stands in.
    const auto key = keyIn(device->topLayer().stage().shared_from_this(), label);
    ASSERT_TRUE(key) << label;
    key->dispatchEventWith(Button::TRIGGERED);
    device->turn();
  };

  std::filesystem::path chosen;
  FileDialog::open(*device, fonts, "*.json", [&](const auto& file) { chosen = file; });
  press("levels/");
  press("..");
  press("levels/");
  press("12.json");
  EXPECT_EQ(chosen, documents.path() / "levels/12.json");
  FileDialog::save(*device, fonts, "new.txt", [&](const auto& file) { chosen = file; });
  press("Save");
  EXPECT_EQ(chosen, documents.path() / "new.txt");
  FileDialog::open(*device, fonts, "", [&](const auto&) { ADD_FAILURE(); });
  press("X");
  // Closing must not call back, and none of the three dialogs may leave a node behind.
  EXPECT_EQ(device->topLayer().stage().childCount(), 0);
}

}  // namespace
}  // namespace ravelo
