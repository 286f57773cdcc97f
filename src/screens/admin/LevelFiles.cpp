#include "screens/admin/LevelFiles.h"

#include <utility>

#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/controls/FileDialog.h"
#include "platform/files/Folder.h"
#include "platform/loop/Device.h"

namespace ravelo {

void LevelFiles::open(std::function<void(const std::string&, const std::string&)> whenRead) {
  FileDialog::open(Run::device(), Framework::fonts(), "*.json *.fll",
                   [whenRead = std::move(whenRead)](const std::filesystem::path& file) {
                     const Folder folder(file.parent_path());
                     const std::string name = file.filename().string();
                     const auto size = folder.size(name);
                     const auto text = size && *size <= LARGEST ? folder.read(name) : std::nullopt;
                     if (!text) return Debug::error("This file can't be read: " + name);
                     whenRead(name, *text);
                   });
}

void LevelFiles::save(const std::string& name, std::string content) {
  FileDialog::save(Run::device(), Framework::fonts(), name,
                   [content = std::move(content)](const std::filesystem::path& file) {
                     if (!Folder(file.parent_path()).write(file.filename().string(), content))
                       Debug::error("This file can't be written: " + file.filename().string());
                   });
}

Value LevelFiles::parse(std::string_view text) {
  Json::Error error;
  Value value = Json::parse(text, &error, {.size = LARGEST});
  if (value.isMissing()) Debug::error("This is no JSON: " + error.toText());
  return value;
}

}  // namespace ravelo
