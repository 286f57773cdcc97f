#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "platform/display/Container.h"

namespace ravelo {

class Button;
class Fonts;
class ScrollContainer;
class TextField;
class TextInput;

// A plain list of files to choose from, for devices without a dialog of their own. It covers the stage and
// goes when it is closed.
class FileList : public Container {
 public:
  using WhenChosen = std::function<void(const std::filesystem::path& file)>;

  FileList(Fonts& fonts, const std::filesystem::path& folder, WhenChosen whenChosen);
  ~FileList() override;

  // For a file that is still to be written.
  void askForName(const std::string& proposal);

 private:
  void fit();
  void enter(std::filesystem::path folder);
  void choose(const std::filesystem::path& file);
  std::shared_ptr<Button> makeKey(double width, std::string_view label, std::function<void()> action);

  Fonts& _fonts;
  const WhenChosen _whenChosen;
  std::filesystem::path _folder;
  std::shared_ptr<Container> _page;
  std::shared_ptr<TextField> _title;
  std::shared_ptr<ScrollContainer> _rows;
  std::shared_ptr<TextInput> _name;  // none when a file is opened
};

}  // namespace ravelo
