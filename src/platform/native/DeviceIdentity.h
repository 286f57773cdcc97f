#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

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

// For devices without one: 32 random hexadecimal digits, drawn at the first start. They are kept in a file,
// with copies in other folders: whoever loses them loses the game.
class DrawnIdentity : public DeviceIdentity {
 public:
  explicit DrawnIdentity(Folder folder, std::vector<Folder> copies = {})
      : _folder(std::move(folder)), _copies(std::move(copies)) {}
  std::string id() override;
  bool isKept() override;

 protected:
  virtual std::string draw() const;

 private:
  std::string stored() const;  // "" if there is none
  void keep();

  const Folder _folder;
  const std::vector<Folder> _copies;
  std::string _id;
  bool _isKept = true;
};

// For phones, whose system tells devices apart: a digest of what it says at the first start. One that
// says nothing then gets a name like any other device.
class PhoneIdentity : public DrawnIdentity {
 public:
  // `identifier` asks the system, and gives "" if it says nothing.
  PhoneIdentity(std::function<std::string()> identifier, Folder folder, std::vector<Folder> copies = {})
      : DrawnIdentity(std::move(folder), std::move(copies)), _identifier(std::move(identifier)) {}

 protected:
  std::string draw() const override;

 private:
  const std::function<std::string()> _identifier;
};

// The same for everybody: for tests alone.
class SimulatorIdentity : public DeviceIdentity {
 public:
  std::string id() override { return "simulator"; }
};

}  // namespace ravelo
