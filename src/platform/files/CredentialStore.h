#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ravelo {

// Secrets by name. Phones keep them in their protected store; nothing here ever reaches a file of the
// game or the log.
class CredentialStore {
 public:
  virtual ~CredentialStore() = default;
  virtual std::optional<std::string> get(std::string_view name) const = 0;
  virtual void set(std::string_view name, std::string_view secret) = 0;
  virtual void remove(std::string_view name) = 0;
};

// For devices without a protected store: secrets last as long as the run.
class MemoryCredentialStore : public CredentialStore {
 public:
  std::optional<std::string> get(std::string_view name) const override;
  void set(std::string_view name, std::string_view secret) override;
  void remove(std::string_view name) override;

 private:
  std::map<std::string, std::string, std::less<>> _secrets;
};

}  // namespace ravelo
