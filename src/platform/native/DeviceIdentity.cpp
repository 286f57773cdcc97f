#include "platform/native/DeviceIdentity.h"

#include <random>

namespace ravelo {

namespace {

constexpr std::string_view FILE_NAME = "device_id";
constexpr std::string_view DIGITS = "0123456789abcdef";
constexpr std::size_t LENGTH = 32;

}  // namespace

std::string DrawnIdentity::id() {
  if (!_id.empty()) return _id;
  _id = _folder.read(FILE_NAME).value_or("");
  if (_id.size() == LENGTH && _id.find_first_not_of(DIGITS) == _id.npos) return _id;

  std::random_device random;
  _id.clear();
  while (_id.size() < LENGTH)
    _id += DIGITS[random() % DIGITS.size()];
  _isKept = _folder.write(FILE_NAME, _id);
  return _id;
}

bool DrawnIdentity::isKept() {
  id();
  return _isKept;
}

}  // namespace ravelo
