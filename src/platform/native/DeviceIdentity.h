#pragma once

#include <functional>
#include <string>
#include <utility>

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
  bool readId();

  Folder _folder;
  std::string _id;
  bool _isKept = true;
};

// For phones, whose system tells games apart devices: a digest of what it says. One that says nothing gets a
// name like any other device.
class PhoneIdentity : public DrawnIdentity {
 public:
  // `identifier` asks the system, and gives "" if it says nothing.
  PhoneIdentity(std::function<std::string()> identifier, Folder folder)
      : DrawnIdentity(std::move(folder)), _identifier(std::move(identifier)) {}
  std::string id() override;

 private:
  const std::function<std::string()> _identifier;
  std::string _digest;
};

// The same for everybody: for tests alone.
class SimulatorIdentity : public DeviceIdentity {
 public:
  std::string id() override { return "simulator"; }
};

}  // namespace ravelo
