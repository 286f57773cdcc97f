#include "platform/native/DeviceIdentity.h"

#include <algorithm>
#include <random>
#include <string_view>

#include "base/Md5.h"
#include "base/Text.h"

namespace ravelo {

namespace {

constexpr std::string_view FILE_NAME = "device_id";
constexpr std::string_view DIGITS = "0123456789abcdef";
constexpr std::size_t LENGTH = 32;

// "" for what is no identity.
std::string readId(const Folder& folder) {
  const auto content = folder.read(FILE_NAME).value_or("");
  const auto id = Text::trim(content);
  return id.size() == LENGTH && id.find_first_not_of(DIGITS) == id.npos ? std::string(id) : "";
}

// The game's settings name the guest, too: name="ExternalID" value="<id>|gst". It was "ExternalID_own" once.
std::string readFormerId(const Folder& folder) {
  const auto settings = folder.read("settings.xml").value_or("");
  for (const std::string_view name : {"\"ExternalID_own\" value=\"", "\"ExternalID\" value=\""}) {
    const auto place = settings.find(name);
    if (place == settings.npos) continue;
    const auto value = std::string_view(settings).substr(place + name.size());
    const auto id = value.substr(0, LENGTH);
    const bool isGuest =
        value.substr(id.size()).starts_with("|gst\"") && id.find_first_not_of(DIGITS) == id.npos;
    return isGuest ? std::string(id) : "";
  }
  return "";
}

}  // namespace

std::string DrawnIdentity::draw() const {
  std::random_device random;
  std::string id;
  while (id.size() < LENGTH)
    id += DIGITS[random() % DIGITS.size()];
  return id;
}

std::string DrawnIdentity::id() {
  if (!_id.empty()) return _id;
  _id = stored();
  if (_id.empty()) _id = draw();
  keep();
  return _id;
}

std::string DrawnIdentity::stored() const {
  // Devices that have no copy yet come from a version that also kept it there. If the two differed, it played
  // by that one.
  if (std::ranges::all_of(_copies, [](const Folder& folder) { return readId(folder).empty(); }))
    if (const auto former = readFormerId(_folder); !former.empty()) return former;
  auto id = readId(_folder);
  for (auto copy = _copies.begin(); id.empty() && copy != _copies.end(); ++copy)
    id = readId(*copy);
  return id;
}

void DrawnIdentity::keep() {
  // Two windows may start for the first time together, and are one player.
  if (!_folder.create(FILE_NAME, _id))
    if (const auto other = stored(); !other.empty()) _id = other;
  _isKept = readId(_folder) == _id || _folder.write(FILE_NAME, _id);
  for (const auto& copy : _copies) {
    // One that names another device has come with data from there.
    if (readId(copy).empty() && !copy.create(FILE_NAME, _id)) copy.write(FILE_NAME, _id);
    _isKept |= readId(copy) == _id;
  }
}

bool DrawnIdentity::isKept() {
  id();
  return _isKept;
}

std::string PhoneIdentity::draw() const {
  const auto identifier = _identifier();
  return identifier.empty() ? DrawnIdentity::draw() : md5(identifier);
}

}  // namespace ravelo
