#include "HeadlessGame.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <utility>

#include "account/billing/DepositsList.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/controls/Button.h"
#include "platform/device/Happens.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Window.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/layout/SBuilder.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {

namespace {

std::unique_ptr<Device> makeDevice(const std::filesystem::path& folder, std::chrono::milliseconds patience,
                                   std::unique_ptr<Page> page, const std::filesystem::path& installed,
                                   std::unique_ptr<NetworkExtension> network) {
  DeviceParts parts;
  parts.page = std::move(page);
  parts.files = Files::below(folder);
  parts.files.installed = Folder(installed, Folder::Access::READ_ONLY);
  auto clock = std::make_unique<HandClock>();
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  clock->setUnixMilliseconds(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
  parts.clock = std::move(clock);
  parts.http.idle = patience;
  parts.network = std::move(network);
  parts.turnsPerPicture = 10;
  auto device = std::make_unique<Device>(std::move(parts));
  device->resize(1280, 720);
  return device;
}

Point middleOf(const Node& node) {
  return node.boundsIn(*Framework::stageStarling()).center();
}

std::shared_ptr<Node> find(const Container& parent, std::string_view name) {
  for (auto child = parent.children().rbegin(); child != parent.children().rend(); ++child) {
    if (!(*child)->isVisible()) continue;
    const Node* hit =
        (*child)->name == name ? Framework::stageStarling()->hitTest(middleOf(**child)) : nullptr;
    if (hit && hit->isInside(**child)) return *child;
    if (const auto* group = dynamic_cast<const Container*>(child->get()))
      if (const auto found = find(*group, name)) return found;
  }
  return nullptr;
}

// Also one that goes out.
bool isAnyPopupSeen() {
  return std::ranges::any_of(SceneStarling::scene().children(), [](const auto& child) {
    const auto* element = dynamic_cast<const SceneElementStarling*>(child.get());
    return element && element->layer >= SceneLayer::POPUPS;
  });
}

std::shared_ptr<Node> findAbove(const Container& parent, std::string_view name) {
  for (const auto& child : parent.children()) {
    if (child->name == name) return child;
    const auto* group = dynamic_cast<const Container*>(child.get());
    if (const auto found = group ? findAbove(*group, name) : nullptr) return found;
  }
  return nullptr;
}

}  // namespace

HeadlessGame::HeadlessGame(const std::filesystem::path& folder, const std::string& server,
                           std::chrono::milliseconds patience, std::unique_ptr<Page> page,
                           bool canPlayOffline, const std::filesystem::path& installed,
                           std::unique_ptr<NetworkExtension> network)
    : device(makeDevice(folder, patience, std::move(page), installed, std::move(network))), _startUp(server) {
  if (device->network()) CapabilitiesFW::CUSTOM_VENDOR() = CapabilitiesFW::VENDOR_AMAZON;
  device->setUncaughtHandler(Framework::uncaughtErrorHandler);
  Settings::OFFLINE_BEHAVIOUR() = canPlayOffline;
  _startUp.begin();
  const Folder content(ServerProgram::latestContent());
  DepositsList::saveDepositsList(Json::parse(content.read("data/products.json").value()));
}

void HeadlessGame::turn() {
  device->turn();
}

void HeadlessGame::turns(int count) {
  while (count-- > 0)
    turn();
}

testing::AssertionResult HeadlessGame::happens(const std::function<bool()>& condition) {
  if (ravelo::happens(*device, condition)) return testing::AssertionSuccess();
  return testing::AssertionFailure() << openBox() << "\n" << Debug::getAllLog("\n");
}

std::string_view HeadlessGame::shown() {
  const auto popup = PopupManager::current();
  return popup ? popup->className() : "";
}

bool HeadlessGame::hasComeIn() {
  const auto popup = PopupManager::current();
  return popup && !frames().hasTweens(*popup);
}

testing::AssertionResult HeadlessGame::opens(std::string_view popup) {
  auto result =
      happens([popup] { return popup.empty() ? !isAnyPopupSeen() : shown() == popup && hasComeIn(); });
  look();
  return result;
}

std::string HeadlessGame::textsOf(std::initializer_list<std::string_view> tokens) {
  std::string text;
  for (const auto token : tokens) {
    EXPECT_TRUE(Locale::has(token)) << token;
    text += (text.empty() ? "" : " / ") + Locale::T(token);
  }
  return text;
}

std::string HeadlessGame::openBox() {
  const auto read = [](const std::shared_ptr<Container>& box, std::initializer_list<const char*> paths) {
    std::string text;
    for (const auto* path : paths) {
      const auto field = elementOf<TextField>(box, path);
      const auto key = elementOf<Button>(box, path);
      if (!field && !key) return std::string();
      text += (text.empty() ? "" : " / ") + (field ? field->text() : key->text());
    }
    return text;
  };
  const auto& nodes = Framework::stage().children();
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node)
    if (auto text = read(std::dynamic_pointer_cast<Container>(*node), {"title", "message", "ok"});
        !text.empty())
      return text;

  const auto dialog = PopupManager::onTop();
  if (!dialog || dialog->isClosing()) return {};
  const auto text = read(dialog->MC(), {"title|txt_title", "txt_message", "btn_ok"});
  return text.empty() ? std::string(dialog->className()) : text;
}

std::string HeadlessGame::openQuestion() {
  const auto& nodes = Framework::stage().children();
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
    const auto box = std::dynamic_pointer_cast<Container>(*node);
    const auto title = elementOf<TextField>(box, "title"), no = elementOf<TextField>(box, "no");
    if (title && no) return title->text() + " / " + no->text();
  }
  return {};
}

void HeadlessGame::look() {
  while (!device->touches().isSeen())
    turn();
}

void HeadlessGame::pressButton(int key) {
  look();
  device->keyboard().press({.keyCode = key});
  device->keyboard().release({.keyCode = key});
  turns(TouchRouter::SIGHT);
}

void HeadlessGame::touch(PointerInput::Kind kind, Point place) {
  device->touches().push({.kind = kind, .position = device->gameLayer()->toWindow(place)});
  turn();
}

void HeadlessGame::tap(const Node& node) {
  const Point place = middleOf(node);
  touch(PointerInput::Kind::DOWN, place);
  touch(PointerInput::Kind::UP, place);
}

bool HeadlessGame::tap(std::string_view name) {
  if (!find(*Framework::stageStarling(), name)) return false;
  look();
  const auto node = find(*Framework::stageStarling(), name);
  if (node) tap(*node);
  return node != nullptr;
}

bool HeadlessGame::tapAbove(std::string_view name) {
  std::shared_ptr<Node> key;
  if (!happens([&] { return (key = findAbove(Framework::stage(), name)) != nullptr; })) return false;
  look();
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    device->touches().push({.kind = kind, .position = key->boundsIn(Framework::stage()).center()});
    turn();
  }
  return true;
}

}  // namespace ravelo
