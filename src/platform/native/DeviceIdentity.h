#pragma once

#include <string>

#include "platform/files/Folder.h"

namespace ravelo {

// The name by which a server tells this device from all others. A guest's account hangs on it, so it stays
// the same from run to run. Phones have one of their own.
class DeviceIdentity {
 public:
  virtual ~DeviceIdentity() = default;
  virtual std::string id() = 0;
  // Whether the next start will find the same one.
  virtual bool isKept() { return true; }
};

// For devices without one: 32 random hexadecimal digits, drawn at the first start and kept in a file.
class DrawnIdentity : public DeviceIdentity {
 public:
  explicit DrawnIdentity(Folder folder) : _folder(std::move(folder)) {}
  std::string id() override;
  bool isKept() override;

 private:
  Folder _folder;
  std::string _id;
  bool _isKept = true;
};

// The same for everybody: for tests alone.
class SimulatorIdentity : public DeviceIdentity {
 public:
  std::string id() override { return "simulator"; }
};

}  // namespace ravelo
