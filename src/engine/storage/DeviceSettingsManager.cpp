#include "engine/storage/DeviceSettingsManager.h"

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <pugixml.hpp>
#include <sstream>
#include <system_error>
#include <utility>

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
constexpr const char *RECORD_FILE = "user.vo", *RECORD_COPY = "user_copy.vo";
constexpr std::int64_t COPY_INTERVAL = 5 * 60 * 1000;  // milliseconds
constexpr const char* SERVERS = "servers";

constexpr std::string_view AUTH_KEY = "AuthKey";
constexpr std::string_view NO_KEY_YET = "initial";
constexpr std::string_view EXTERNAL_ID = "ExternalID";  // who plays; a guest logs in with it

DeviceSettingsManager& self() {
  return Run::get<DeviceSettingsManager>();
}
Disk& disk() {
  return Run::device().disk();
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
  Run::device().worker().run([folder = manager._folder] { folder.removePartials(); }, [] {});
  manager.open();
}

void DeviceSettingsManager::open() {
  pugi::xml_document document;
  const auto content = disk().read(_folder, SETTINGS_FILE).value_or("");
  const bool isSound = document.load_buffer(content.data(), content.size()) && document.child("settings");
  _settings.clear();
  if (isSound) {
    for (const auto& setting : document.child("settings").children("setting"))
      _settings.emplace_back(setting.attribute("name").value(), setting.attribute("value").value());
    auto shown = _settings;
    std::erase_if(shown, [](const Setting& setting) { return setting.first.starts_with(EXTERNAL_ID); });
    Debug::log("_deviceSettings:" + toXml(shown));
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
  disk().remove(self()._folder, SETTINGS_FILE);
  self().open();
}

void DeviceSettingsManager::writeSettings() const {
  writeFile(_folder, SETTINGS_FILE, toXml(_settings));
}

std::string DeviceSettingsManager::toXml(const std::vector<Setting>& settings) {
  pugi::xml_document document;
  auto root = document.append_child("settings");
  for (const auto& [name, value] : settings) {
    auto setting = root.append_child("setting");
    setting.append_attribute("name") = name.c_str();
    setting.append_attribute("value") = value.c_str();
  }
  std::ostringstream text;
  document.save(text, "  ", pugi::format_default | pugi::format_no_declaration);
  return text.str();
}

// Documents.

void DeviceSettingsManager::openServer(std::string_view name) {
  const auto& folder = self()._folder;
  auto& documents = self()._documents;
  documents = name.empty() ? folder : folder.folder(SERVERS).folder(name);
  self()._nextCopy = 0;
  if (name.empty()) return;
  documents.makeFolder("");
  disk().finish();
  for (const auto* document : {CONFIG_FILE, TABLES_FILE, AUTH_FILE, ACCOUNT_FILE, RECORD_FILE, RECORD_COPY})
    moveUnlessThere(folder, documents, document);
  const auto waiting = folder.folder(WAITING);
  for (const auto& call : waiting.list())
    moveUnlessThere(waiting, documents.folder(WAITING), call);
}

std::vector<std::string> DeviceSettingsManager::servers() {
  return self()._folder.list(SERVERS);
}

const Folder& DeviceSettingsManager::documents() {
  return self()._documents;
}

void DeviceSettingsManager::writeFile(const Folder& folder, const std::string& name, std::string content,
                                      Folder::Outlives end) {
  if (folder.path().empty()) return;  // it is not open
  if (disk().read(folder, name) == content) return;
  disk().write(folder, name, std::move(content), self().alive([name](bool isWritten) {
    if (!isWritten) Debug::error("DeviceSettingsManager: " + name + " can't be written");
  }),
               end);
}

Value DeviceSettingsManager::readDocument(const Folder& folder, const std::string& name) {
  const auto content = disk().read(folder, name);
  const auto document = content ? JsonUtil::decode(*content) : Value();
  return document.isNone() ? Value(nullptr) : document;
}

void DeviceSettingsManager::writeDocument(const std::string& name, const Value& document) {
  writeFile(documents(), name, document.isText() ? std::string(document.text()) : JsonUtil::encode(document));
}

Value DeviceSettingsManager::getGameConfig() {
  return readDocument(documents(), CONFIG_FILE);
}
Value DeviceSettingsManager::getGameConfig(const std::string& server) {
  return readDocument(self()._folder.folder(SERVERS).folder(server), CONFIG_FILE);
}
void DeviceSettingsManager::saveGameConfig(const Value& data) {
  writeDocument(CONFIG_FILE, data);
}
Value DeviceSettingsManager::getGameData() {
  return readDocument(documents(), TABLES_FILE);
}
void DeviceSettingsManager::saveGameData(const Value& data) {
  writeDocument(TABLES_FILE, data);
}

Value DeviceSettingsManager::getUserAuthData() {
  auto data = readDocument(documents(), AUTH_FILE);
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
  return readDocument(documents(), ACCOUNT_FILE);
}
void DeviceSettingsManager::saveUserData(const Value& data) {
  const auto stored = data.isText() ? JsonUtil::decode(data.text()) : data.clone();
  if (Value account = stored["account"]; account.isMap()) account.erase(AUTH_KEY);
  writeDocument(ACCOUNT_FILE, stored);
}

// The record changes with everything that the player does, and a disk takes its time. So the newest one only
// has to outlive the game. If it doesn't outlive a power cut, its copy does, which is seldom written.
Value DeviceSettingsManager::getUserVO() {
  for (const auto* name : {RECORD_FILE, RECORD_COPY}) {
    const auto content = disk().read(documents(), name);
    const auto record = content ? Amf3::read(*content) : Amf3::Result();
    if (record && !record.value.isNone()) return record.value;
  }
  return nullptr;
}

void DeviceSettingsManager::copyNextUserVO() {
  self()._nextCopy = 0;
}

void DeviceSettingsManager::saveUserVO(const Value& record) {
  const auto content = Amf3::write(record);
  if (!content) return;
  writeFile(documents(), RECORD_FILE, *content, Folder::Outlives::GAME);
  const auto now = Run::device().clock().milliseconds();
  if (self()._nextCopy > now) return;
  self()._nextCopy = now + COPY_INTERVAL;
  writeFile(documents(), RECORD_COPY, *content);
}

}  // namespace ravelo
