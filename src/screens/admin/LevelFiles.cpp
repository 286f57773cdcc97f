/*
 * Moves text between files and the game, and turns it into JSON values. Both dialogs hand the
 * chosen path to a callback, which does the reading or writing. Whatever fails, be it reading,
 * writing or parsing, ends in refuse(), so callers need not tell the player again.
 */
#include "screens/admin/LevelFiles.h"

#include <exception>
#include <stdexcept>
#include <utility>

#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/start/Message.h"
#include "platform/controls/FileDialog.h"
#include "platform/files/Folder.h"
#include "platform/loop/Device.h"

namespace ravelo {

void LevelFiles::open(std::function<void(const std::string&, const std::string&)> whenRead) {
  FileDialog::open(Run::device(), Framework::fonts(), "*.json *.fll",
                   [whenRead = std::move(whenRead)](const std::filesystem::path& file) {
                     const Folder folder(file.parent_path());
                     const std::string name = file.filename().string();
                     // The size is asked first, so that a file over the limit is never read into
                     // memory; one of exactly 4 MiB still passes. No size and failed reading end
                     // in the same refusal, and whenRead is then not called.
                     const auto size = folder.size(name);
                     const auto text = size && *size <= LARGEST ? folder.read(name) : std::nullopt;
                     if (!text) return refuse("This file can't be read: " + name);
                     whenRead(name, *text);
                   });
}

void LevelFiles::save(const std::string& name, std::string content) {
  // The callback owns the text, so the caller need not keep it until a file is chosen.
  FileDialog::save(Run::device(), Framework::fonts(), name,
                   [content = std::move(content)](const std::filesystem::path& file) {
                     if (!Folder(file.parent_path()).write(file.filename().string(), content))
                       refuse("This file can't be written: " + file.filename().string());
                   });
}

Value LevelFiles::parse(std::string_view text) {
  constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";  // some editors write it
  // JSON has no place for this mark, so the parser gets the text without it.
  if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());
  Json::Error error;
  // The limit is given here as well, since text from the editor does not come through open().
  Value value = Json::parse(text, &error, {.size = LARGEST});
  if (value.isMissing()) refuse("This is no JSON: " + error.toText());
  return value;
}

// The message waits until whoever asked has gone back to the map, where that is his way.
void LevelFiles::refuse(const std::string& why) {
  // The error is wrapped without being thrown, so the caller goes on normally after the report.
  Framework::uncaughtErrorHandler(std::make_exception_ptr(std::runtime_error(why)));
  NextFrameEvent([why] { Message::showError(why); });
}

}  // namespace ravelo
