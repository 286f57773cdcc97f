#include "platform/native/DeviceIdentity.h"

#include <random>

#include "base/Md5.h"

namespace ravelo {

namespace {

constexpr std::string_view FILE_NAME = "device_id";
constexpr std::string_view DIGITS = "0123456789abcdef";
constexpr std::size_t LENGTH = 32;

std::string draw() {
  std::random_device random;
  std::string id;
  while (id.size() < LENGTH)
    id += DIGITS[random() % DIGITS.size()];
  return id;
}

}  // namespace

std::string DrawnIdentity::id() {
  if (!_id.empty() || readId()) return _id;
  const auto drawn = draw();
  // Two windows may start for the first time together, and are one player.
  if (!_folder.create(FILE_NAME, drawn) && readId()) return _id;
  _id = drawn;
  _isKept = _folder.read(FILE_NAME) == _id || _folder.write(FILE_NAME, _id);
  return _id;
}

bool DrawnIdentity::readId() {
  const auto kept = _folder.read(FILE_NAME).value_or("");
  if (kept.size() != LENGTH || kept.find_first_not_of(DIGITS) != kept.npos) return false;
  _id = kept;
  return true;
}

bool DrawnIdentity::isKept() {
  id();
  return _isKept;
}

std::string PhoneIdentity::id() {
  if (!_digest.empty()) return _digest;
  const auto identifier = _identifier();
  return identifier.empty() ? DrawnIdentity::id() : _digest = md5(identifier);
}

}  // namespace ravelo
