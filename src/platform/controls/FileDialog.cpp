#include "platform/controls/FileDialog.h"

#include <vector>

#include "platform/controls/FileList.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "platform/native/SystemDialog.h"

namespace ravelo {
namespace {

// The programs of the two usual desktops.
bool ask(Device& device, const std::vector<std::vector<std::string>>& programs,
         const FileDialog::WhenChosen& whenChosen) {
  for (const auto& program : programs)
    if (SystemDialog::run(device, program, [whenChosen](std::string answer) {
          if (answer.ends_with('\n')) answer.pop_back();
          if (!answer.empty()) whenChosen(answer);
        }))
      return true;
  return false;
}

}  // namespace

void FileDialog::open(Device& device, Fonts& fonts, const std::string& patterns, WhenChosen whenChosen) {
  if (ask(device,
          {{"zenity", "--file-selection", "--file-filter=" + patterns, "--file-filter=*"},
           {"kdialog", "--getopenfilename", ".", patterns}},
          whenChosen))
    return;
  device.topLayer().stage().addChild(
      std::make_shared<FileList>(fonts, device.files().documents.path(), std::move(whenChosen)));
}

void FileDialog::save(Device& device, Fonts& fonts, const std::string& name, WhenChosen whenChosen) {
  if (ask(device,
          {{"zenity", "--file-selection", "--save", "--confirm-overwrite", "--filename=" + name},
           {"kdialog", "--getsavefilename", name}},
          whenChosen))
    return;
  const auto list = std::make_shared<FileList>(fonts, device.files().documents.path(), std::move(whenChosen));
  list->askForName(name);
  device.topLayer().stage().addChild(list);
}

}  // namespace ravelo
