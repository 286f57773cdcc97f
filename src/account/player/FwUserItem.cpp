#include "account/player/FwUserItem.h"

#include <variant>

#include "account/player/UserField.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

using Field = std::variant<int FwUserItem::*, double FwUserItem::*, bool FwUserItem::*,
                           std::string FwUserItem::*, Value FwUserItem::*>;
struct Property {
  std::string_view name;
  Field field;
};
const Property PROPERTIES[] = {
    {"id", &FwUserItem::id},
    {"code", &FwUserItem::code},
    {"subcode", &FwUserItem::subcode},
    {"enabled", &FwUserItem::enabled},
    {"amount", &FwUserItem::amount},
    {"settings", &FwUserItem::settings},
    {"dateBuy", &FwUserItem::dateBuy},
    {"dateExpired", &FwUserItem::dateExpired},
    {"use_count", &FwUserItem::use_count},
    {"free", &FwUserItem::free},
    {"type", &FwUserItem::type},
    {"allowed_from_level", &FwUserItem::allowed_from_level},
};

constexpr int SECOND = 1000;

}  // namespace

void FwUserItem::setItemProperties(const Value& itemObject) {
  for (const auto& [name, field] : PROPERTIES) {
    if (!itemObject.contains(name)) continue;
    const Value& value = itemObject[name];
    std::visit([&]<class Content>(
                   Content FwUserItem::*member) { this->*member = UserField<Content>::convert(value); },
               field);
  }
}

Value FwUserItem::toValue() const {
  auto object = Value::map();
  for (const auto& [name, field] : PROPERTIES)
    object.set(name, std::visit([this](auto member) { return Value(this->*member); }, field));
  object.set("expired", expired);
  object.set("timeLeft", timeLeft());
  return object;
}

int FwUserItem::timeLeft() const {
  if (!isTimed()) return 0;
  const auto passed = (Run::device().clock().milliseconds() - _start) / SECOND;
  return Value(dateExpired - (_serverTime + static_cast<double>(passed))).toInt();
}

std::string FwUserItem::timerTimeLeft() const {
  return isTimed() ? StringUtils::getTimeString(timeLeft()) : std::string();
}

void FwUserItem::startCountdown(double serverTime) {
  silence();  // the last countdown
  _serverTime = serverTime;
  _start = Run::device().clock().milliseconds();
  expired = false;
  tick();
}

void FwUserItem::destroy() {
  silence();
  removeEventListeners();
}

void FwUserItem::tick() {
  if (!isTimed()) return;
  Run::device().timers().callAfter(SECOND, alive([this] { tick(); }));
  dispatchEventWith(TIME_UPDATED);
  if (timeLeft() > 0 || !enabled) return;
  enabled = false;
  expired = true;
  dispatchEventWith(TIME_ENDED);
}

}  // namespace ravelo
