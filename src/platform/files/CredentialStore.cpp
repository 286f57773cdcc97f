#include "platform/files/CredentialStore.h"

namespace ravelo {

std::optional<std::string> MemoryCredentialStore::get(std::string_view name) const {
  const auto found = _secrets.find(name);
  return found == _secrets.end() ? std::nullopt : std::optional(found->second);
}

void MemoryCredentialStore::set(std::string_view name, std::string_view secret) {
  _secrets.insert_or_assign(std::string(name), std::string(secret));
}

void MemoryCredentialStore::remove(std::string_view name) {
  if (const auto found = _secrets.find(name); found != _secrets.end()) _secrets.erase(found);
}

}  // namespace ravelo
