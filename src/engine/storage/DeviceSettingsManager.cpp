#include "engine/storage/DeviceSettingsManager.h"

#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>
#include <sstream>
#include <system_error>

#include "base/Amf3.h"
#include "base/JsonUtil.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr const char* SETTINGS_FILE = "settings.xml";
constexpr const char* CONFIG_FILE = "game_config.json";
constexpr const char* TABLES_FILE = "game_data.json";
constexpr const char* AUTH_FILE = "user_auth_data.json";
constexpr const char* ACCOUNT_FILE = "user_data.json";
constexpr const char* RECORD_FILE = "user.vo";
constexpr const char* SERVERS = "servers/";

constexpr std::string_view AUTH_KEY = "AuthKey";
constexpr std::string_view NO_KEY_YET = "initial";

DeviceSettingsManager& self() {
  return Run::get<DeviceSettingsManager>();
}

void moveUnlessThere(const Folder& from, const Folder& to, std::string_view name) {
  const auto source = from.writable(name), target = to.writable(name);
  if (!source || !target || !from.exists(name) || to.exists(name)) return;
  std::error_code error;
  std::filesystem::create_directories(to.path(), error);
  std::filesystem::rename(*source, *target, error);
}

}  // namespace

EventDispatcher& DeviceSettingsManager::eventDispatcher() {
  return self()._eventDispatcher;
}

void DeviceSettingsManager::setDirectoryType(Folder folder) {
  Debug::log("DeviceSettingsManager::setDirectoryType - Setted to: '" + folder.path().string() + "'");
  self()._baseFolder = std::move(folder);
}

void DeviceSettingsManager::init(std::string_view customFolder) {
  auto& manager = self();
  const auto base = manager._baseFolder.value_or(Run::device().files().documents);
  manager._folder = customFolder.empty() ? base : base.folder(std::string(customFolder) + "/documents");
  manager._documents = manager._folder;
  manager.open();
}

void DeviceSettingsManager::open() {
  pugi::xml_document document;
  const auto content = _folder.read(SETTINGS_FILE).value_or("");
  const bool isSound = document.load_buffer(content.data(), content.size()) && document.child("settings");
  _settings.clear();
  if (isSound) {
    for (const auto& setting : document.child("settings").children("setting"))
      _settings.emplace_back(setting.attribute("name").value(), setting.attribute("value").value());
  } else {
    writeSettings();
  }
  _eventDispatcher.dispatchEventWith(EVENT_DEVICE_SETTINGS_INITED);
}

// Named texts.

std::string* DeviceSettingsManager::find(std::string_view name) {
  const auto found = std::ranges::find(_settings, name, &Setting::first);
  return found == _settings.end() ? nullptr : &found->second;
}

std::string DeviceSettingsManager::getSetting(std::string_view name) {
  if (name == AUTH_KEY) return Run::device().credentials().get(name).value_or("");
  const auto* value = self().find(name);
  return value ? *value : "";
}

void DeviceSettingsManager::setSetting(std::string_view name, std::string_view value) {
  if (name == AUTH_KEY) return Run::device().credentials().set(name, value);
  auto& manager = self();
  if (auto* known = manager.find(name); known && !known->empty()) {
    if (*known == value) return;
    *known = value;
  } else {
    std::erase_if(manager._settings, [&](const Setting& setting) { return setting.first == name; });
    manager._settings.emplace(manager._settings.begin(), name, value);
  }
  manager.writeSettings();
}

void DeviceSettingsManager::deleteSetting(std::string_view name) {
  if (name == AUTH_KEY) return Run::device().credentials().remove(name);
  auto& manager = self();
  std::erase_if(manager._settings, [&](const Setting& setting) { return setting.first == name; });
  manager.writeSettings();
}

Value DeviceSettingsManager::getAllSettings() {
  auto settings = Value::map();
  for (const auto& [name, value] : self()._settings)
    settings.set(name, value);
  return settings;
}

void DeviceSettingsManager::clearAllSettings() {
  self()._settings.clear();
  self().writeSettings();
}

void DeviceSettingsManager::resetSettingsToDefault() {
  self()._folder.remove(SETTINGS_FILE);
  self().open();
}

void DeviceSettingsManager::writeSettings() const {
  pugi::xml_document document;
  auto root = document.append_child("settings");
  for (const auto& [name, value] : _settings) {
    auto setting = root.append_child("setting");
    setting.append_attribute("name") = name.c_str();
    setting.append_attribute("value") = value.c_str();
  }
  std::ostringstream text;
  document.save(text, "  ", pugi::format_default | pugi::format_no_declaration);
  writeFile(_folder, SETTINGS_FILE, text.str());
}

// Documents.

void DeviceSettingsManager::openServer(std::string_view name) {
  const auto& folder = self()._folder;
  auto& documents = self()._documents;
  documents = name.empty() ? folder : folder.folder(SERVERS + std::string(name));
  if (name.empty()) return;
  for (const auto* document : {CONFIG_FILE, TABLES_FILE, AUTH_FILE, ACCOUNT_FILE, RECORD_FILE, WAITING})
    moveUnlessThere(folder, documents, document);
}

const Folder& DeviceSettingsManager::documents() {
  return self()._documents;
}

bool DeviceSettingsManager::writeFile(const Folder& folder, const std::string& name,
                                      std::string_view content) {
  if (folder.path().empty()) return false;  // it is not open
  if (folder.read(name) == content || folder.write(name, content)) return true;
  Debug::error("DeviceSettingsManager: " + name + " can't be written");
  return false;
}

Value DeviceSettingsManager::readDocument(const std::string& name) {
  const auto content = documents().read(name);
  const auto document = content ? JsonUtil::decode(*content) : Value();
  return document.isNone() ? Value(nullptr) : document;
}

void DeviceSettingsManager::writeDocument(const std::string& name, const Value& document) {
  writeFile(documents(), name, document.isText() ? std::string(document.text()) : JsonUtil::encode(document));
}

Value DeviceSettingsManager::getGameConfig() {
  return readDocument(CONFIG_FILE);
}
void DeviceSettingsManager::saveGameConfig(const Value& data) {
  writeDocument(CONFIG_FILE, data);
}
Value DeviceSettingsManager::getGameData() {
  return readDocument(TABLES_FILE);
}
void DeviceSettingsManager::saveGameData(const Value& data) {
  writeDocument(TABLES_FILE, data);
}

Value DeviceSettingsManager::getUserAuthData() {
  auto data = readDocument(AUTH_FILE);
  if (data.isMap() && !data.has("authKey")) data.set("authKey", getSetting(AUTH_KEY));
  return data;
}

void DeviceSettingsManager::saveUserAuthData(const Value& data) {
  // A text could hide the key from us.
  auto stored = data.isText() ? JsonUtil::decode(data.text()) : data.clone();
  if (const auto key = stored["authKey"].toText(); key != NO_KEY_YET) {
    if (!key.empty()) setSetting(AUTH_KEY, key);
    stored.erase("authKey");
  }
  writeDocument(AUTH_FILE, stored);
}

Value DeviceSettingsManager::getUserData() {
  return readDocument(ACCOUNT_FILE);
}
void DeviceSettingsManager::saveUserData(const Value& data) {
  const auto stored = data.isText() ? JsonUtil::decode(data.text()) : data.clone();
  if (Value account = stored["account"]; account.isMap()) account.erase(AUTH_KEY);
  writeDocument(ACCOUNT_FILE, stored);
}

Value DeviceSettingsManager::getUserVO() {
  const auto content = documents().read(RECORD_FILE);
  const auto record = content ? Amf3::read(*content) : Amf3::Result();
  return record && !record.value.isNone() ? record.value : Value(nullptr);
}

bool DeviceSettingsManager::saveUserVO(const Value& record) {
  const auto content = Amf3::write(record);
  return content && writeFile(documents(), RECORD_FILE, *content);
}

}  // namespace ravelo
