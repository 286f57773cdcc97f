#include "platform/controls/FileList.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/controls/Button.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/controls/TextInput.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"

namespace ravelo {
namespace {

constexpr double WIDTH = 560, HEIGHT = 480, MARGIN = 16, ROW = 34;
constexpr Color PAPER = 0x241A5C, KEY = 0x40329A, LINE = 0x120B30;

TextFormat leftFormat(double size) {
  TextFormat format;
  format.align = HorizontalAlign::LEFT;
  format.size = size;
  return format;
}

}  // namespace

FileList::FileList(Fonts& fonts, const std::filesystem::path& folder, WhenChosen whenChosen)
    : _fonts(fonts),
      _whenChosen(std::move(whenChosen)),
      _page(std::make_shared<Container>()),
      _title(std::make_shared<TextField>(fonts, WIDTH - 2 * MARGIN - ROW, ROW, "", leftFormat(18))),
      _rows(std::make_shared<ScrollContainer>(WIDTH - 2 * MARGIN, HEIGHT - 2 * MARGIN - 2 * ROW)) {
  _page->addChild(std::make_shared<Quad>(WIDTH, HEIGHT, PAPER));
  _title->setAutoScale(true);
  _title->setPosition(MARGIN, MARGIN / 2);
  _page->addChild(_title);
  const auto close = _page->addChild(makeKey(ROW, "X", [this] { removeFromParent(true); }));
  close->setPosition(WIDTH - MARGIN - ROW, MARGIN / 2);
  _rows->setPosition(MARGIN, MARGIN + ROW);
  _rows->setGap(2);
  _page->addChild(_rows);
  addEventListener(NodeEvent::ADDED_TO_STAGE, listener(&FileList::fit));
  enter(folder);
}

FileList::~FileList() = default;

void FileList::fit() {
  const double width = stage()->width(), height = stage()->height();
  const auto shade = addChild(std::make_shared<Quad>(width, height, 0x000000));
  shade->setAlpha(0.6);
  addChild(_page);
  _page->setScale(std::min(width / WIDTH, height / HEIGHT) * 0.9);
  _page->setPosition((width - _page->width()) / 2, (height - _page->height()) / 2);
}

void FileList::askForName(const std::string& proposal) {
  _name = std::make_shared<TextInput>(_fonts, TextInput::Kind::LINE, WIDTH - 2 * MARGIN - 90, ROW,
                                      leftFormat(18));
  _name->addChild(std::make_shared<Quad>(WIDTH - 2 * MARGIN - 90, ROW, LINE));
  _name->setTextArea({10, 0, WIDTH - 2 * MARGIN - 110, ROW});
  _name->setText(proposal);
  _name->setPosition(MARGIN, HEIGHT - MARGIN / 2 - ROW);
  _page->addChild(_name);
  const auto save = _page->addChild(makeKey(80, "Save", [this] {
    const auto file = std::filesystem::path(_name->text()).filename();
    if (!file.empty()) choose(_folder / file);
  }));
  save->setPosition(WIDTH - MARGIN - 80, HEIGHT - MARGIN / 2 - ROW);
}

// Folders first, and the one above this before all.
void FileList::enter(std::filesystem::path folder) {
  std::error_code problem;
  std::vector<std::filesystem::path> folders, files;
  for (auto entry = std::filesystem::directory_iterator(folder, problem);
       !problem && entry != std::filesystem::directory_iterator(); entry.increment(problem)) {
    std::error_code ignored;
    if (entry->path().filename().string().starts_with('.')) continue;
    (entry->is_directory(ignored) ? folders : files).push_back(entry->path());
  }
  std::ranges::sort(folders);
  std::ranges::sort(files);

  _folder = std::move(folder);
  _title->setText(_folder.string());
  _rows->removeChildren(true);
  const auto addRow = [this](const std::string& label, std::function<void()> action) {
    _rows->addChild(makeKey(WIDTH - 2 * MARGIN - 20, label, std::move(action)));
  };
  if (_folder.has_relative_path()) addRow("..", [this, above = _folder.parent_path()] { enter(above); });
  for (const auto& below : folders)
    addRow(below.filename().string() + "/", [this, below] { enter(below); });
  for (const auto& file : files)
    addRow(file.filename().string(),
           [this, file] { _name ? _name->setText(file.filename().string()) : choose(file); });
  _rows->scrollTo(0);
}

void FileList::choose(const std::filesystem::path& file) {
  const WhenChosen whenChosen = _whenChosen;
  const std::filesystem::path chosen = file;
  removeFromParent(true);
  whenChosen(chosen);
}

std::shared_ptr<Button> FileList::makeKey(double width, std::string_view label,
                                          std::function<void()> action) {
  auto key = std::make_shared<Button>(_fonts);
  key->addChild(std::make_shared<Quad>(width, ROW, KEY));
  key->setTextFormat(leftFormat(18));
  key->setTextArea({10, 0, width - 20, ROW});
  key->setText(label);
  key->addEventListener(Button::TRIGGERED,
                        listener([action = std::move(action)](const Event&) { action(); }));
  return key;
}

}  // namespace ravelo
