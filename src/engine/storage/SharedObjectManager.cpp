#include "engine/storage/SharedObjectManager.h"

#include <string>

#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"

namespace ravelo {

SharedObjectManager& SharedObjectManager::self() {
  return Run::get<SharedObjectManager>();
}

void SharedObjectManager::init(std::string_view identifier) {
  if (identifier.empty()) return Debug::error("SharedObjectManager::init: empty identifier");
  auto& device = Run::device();
  self()._store.emplace(device.disk(), device.files().storage, identifier);
  Debug::log("SharedObjectManager inited");
}

bool SharedObjectManager::enabled() {
  return self()._store.has_value();
}

bool SharedObjectManager::hasData(std::string_view key) {
  return enabled() && self()._store->has(key);
}

Value SharedObjectManager::getData(std::string_view key) {
  if (!enabled()) return nullptr;
  if (self()._store->has(key)) return self()._store->get(key);
  Debug::warn("SharedObjectManager::getData - shared object has not contains data with key " +
              std::string(key));
  return nullptr;
}

void SharedObjectManager::setData(std::string_view key, const Value& value) {
  if (!enabled()) return;
  self()._store->set(key, value, self().alive([](bool isWritten) {
    if (!isWritten) Debug::warn("SharedObjectManager::onStatus: SharedObject.Flush.Failed");
  }));
}

}  // namespace ravelo
