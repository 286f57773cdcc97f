#pragma once

#include <concepts>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Signal.h"
#include "base/Value.h"

namespace ravelo {

class FwUser;

// A field of the player's record without its type, as the record's file, its dump and its event know it.
class AnyUserField {
 public:
  AnyUserField(FwUser& owner, std::string_view name);
  AnyUserField(const AnyUserField&) = delete;
  AnyUserField& operator=(const AnyUserField&) = delete;

  std::string_view name() const { return _name; }
  virtual Value toValue() const = 0;
  // Converts the value to the field's type. Nobody is told: for reading a whole record back.
  virtual void restore(const Value& value) = 0;

  Signal<AnyUserField> changed{*this};

 protected:
  ~AnyUserField() = default;
  void tellChange();

 private:
  FwUser& _owner;
  std::string_view _name;
};

// One field of the player's record. A write that changes it tells everybody who listens to the field or to
// the record, before the next line runs.
//
//   if (user.Life() > 0) user.Life = user.Life() - 1;
//   user.Life.changed.addListener(*this, &LivesPanel::showLives);
//
// Lists and maps come and go as copies, so that nobody changes the record unheard.
template <class Content>
class UserField final : public AnyUserField {
 public:
  using Rule = Content (*)(Content written);

  UserField(FwUser& owner, std::string_view name, Content initial = {}, Rule rule = nullptr)
      : AnyUserField(owner, name), _content(std::move(initial)), _rule(rule) {}

  decltype(auto) operator()() const {
    if constexpr (std::same_as<Content, Value>)
      return _content.clone();
    else
      return static_cast<const Content&>(_content);
  }
  UserField& operator=(Content content) {
    if (_rule) content = _rule(std::move(content));
    if (isEqual(_content, content)) return *this;
    if constexpr (std::same_as<Content, Value>) content = content.clone();
    _content = std::move(content);
    tellChange();
    return *this;
  }

  Value toValue() const override {
    if constexpr (std::same_as<Content, std::optional<std::string>>)
      return _content ? Value(*_content) : Value(nullptr);
    else
      return (*this)();
  }
  void restore(const Value& value) override { _content = convert(value); }

  // What a server's value becomes in this field.
  static Content convert(const Value& value) {
    if constexpr (std::same_as<Content, bool>)
      return value.toFlag();
    else if constexpr (std::same_as<Content, int>)
      return value.toInt();
    else if constexpr (std::same_as<Content, unsigned>)
      return value.toUint();
    else if constexpr (std::same_as<Content, double>)
      return value.toNumber();
    else if constexpr (std::same_as<Content, std::string>)
      return value.toText();
    else if constexpr (std::same_as<Content, std::optional<std::string>>)
      return value.isNone() ? std::nullopt : std::optional(value.toText());
    else
      return value;
  }

 private:
  static bool isEqual(const Content& left, const Content& right) {
    if constexpr (std::same_as<Content, Value>)
      return left.looselyEquals(right);
    else
      return left == right;
  }

  Content _content;
  Rule _rule;  // tidies what is written; none for most fields
};

}  // namespace ravelo
