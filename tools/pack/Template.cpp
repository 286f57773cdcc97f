#include "Template.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <numbers>
#include <stdexcept>

#include "base/Text.h"

namespace ravelo {
namespace {

bool isDigit(char c) {
  return c >= '0' && c <= '9';
}
bool isLetter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

double randomOf(double number) {
  auto bits = static_cast<std::uint64_t>(std::llround(number * 1000)) * 0x9E3779B97F4A7C15ull + 0x1234567;
  bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9ull;
  bits = (bits ^ bits >> 27) * 0x94D049BB133111EBull;
  return static_cast<double>((bits ^ bits >> 31) >> 11) * 0x1p-53;
}

double easeOf(double part) {
  const double t = std::clamp(part, 0.0, 1.0);
  return t * t * (3 - 2 * t);
}

double call(std::string_view name, const std::vector<double>& a) {
  constexpr double DEGREES = std::numbers::pi / 180;
  const auto is = [&](std::string_view wanted, std::size_t count) {
    return name == wanted && a.size() == count;
  };
  if (is("sin", 1)) return std::sin(a[0] * DEGREES);
  if (is("cos", 1)) return std::cos(a[0] * DEGREES);
  if (is("sqrt", 1)) return std::sqrt(a[0]);
  if (is("abs", 1)) return std::abs(a[0]);
  if (is("floor", 1)) return std::floor(a[0]);
  if (is("min", 2)) return std::min(a[0], a[1]);
  if (is("max", 2)) return std::max(a[0], a[1]);
  if (is("pow", 2)) return std::pow(a[0], a[1]);
  if (is("mix", 3)) return a[0] + (a[1] - a[0]) * a[2];
  if (is("ease", 1)) return easeOf(a[0]);
  if (is("rise", 3)) return std::clamp((a[2] - a[0]) / (a[1] - a[0]), 0.0, 1.0);
  if (is("random", 1)) return randomOf(a[0]);
  throw std::runtime_error("no function " + std::string(name) + " takes " + std::to_string(a.size()) +
                           " numbers");
}

class Formula {
 public:
  Formula(std::string_view text, const Fields& fields) : _text(text), _rest(text), _fields(fields) {}

  double value() {
    const double result = sum();
    if (!_rest.empty()) fail();
    return result;
  }

 private:
  [[noreturn]] void fail() const {
    throw std::runtime_error("'" + std::string(_text) + "' is neither a field nor a formula");
  }

  bool take(char wanted) {
    _rest = Text::trimLeft(_rest);
    if (!_rest.starts_with(wanted)) return false;
    _rest.remove_prefix(1);
    _rest = Text::trimLeft(_rest);
    return true;
  }

  double sum() {
    double result = product();
    while (true) {
      if (take('+'))
        result += product();
      else if (take('-'))
        result -= product();
      else
        return result;
    }
  }

  double product() {
    double result = factor();
    while (true) {
      if (take('*'))
        result *= factor();
      else if (take('/'))
        result /= factor();
      else
        return result;
    }
  }

  double factor() {
    if (take('-')) return -factor();
    if (take('(')) {
      const double result = sum();
      if (!take(')')) fail();
      return result;
    }
    if (!_rest.empty() && isLetter(_rest.front())) return named();
    const auto end = std::ranges::find_if_not(_rest, [](char c) { return isDigit(c) || c == '.'; });
    const std::string digits(_rest.begin(), end);
    if (digits.empty()) fail();
    _rest.remove_prefix(digits.size());
    _rest = Text::trimLeft(_rest);
    return Text::toNumber(digits);
  }

  double named() {
    const auto end = std::ranges::find_if_not(_rest, [](char c) { return isLetter(c) || isDigit(c); });
    const std::string name(_rest.begin(), end);
    _rest.remove_prefix(name.size());
    if (take('(')) {
      std::vector<double> arguments{sum()};
      while (take(','))
        arguments.push_back(sum());
      if (!take(')')) fail();
      return call(name, arguments);
    }
    const auto field = _fields.find(name);
    if (field == _fields.end()) fail();
    return Text::toNumber(field->second);
  }

  std::string_view _text, _rest;
  const Fields& _fields;
};

std::string evaluate(std::string_view text, const Fields& fields) {
  text = Text::trim(text);
  if (const auto field = fields.find(text); field != fields.end()) return field->second;
  const double value = Formula(text, fields).value();
  if (!std::isfinite(value)) throw std::runtime_error("'" + std::string(text) + "' has no value");
  return Text::fromNumber(std::round(value * 1000) / 1000);
}

// "00-14"
std::vector<Fields> framesOf(std::string_view range) {
  const auto parts = Text::split(range, "-");
  const int first = Text::leadingInt(parts[0]), last = Text::leadingInt(parts[1]);
  const int count = last - first + 1;
  if (count < 2 || count > 999)
    throw std::runtime_error("{" + std::string(range) + "} is no range of frames");
  std::vector<Fields> frames;
  for (int i = 0; i < count; ++i) {
    auto number = std::to_string(first + i);
    number.insert(0, std::max<std::size_t>(parts[1].size(), number.size()) - number.size(), '0');
    frames.push_back({{"", number},
                      {"i", std::to_string(i)},
                      {"n", std::to_string(count)},
                      {"t", Text::fromNumber(static_cast<double>(i) / (count - 1))},
                      {"turn", Text::fromNumber(static_cast<double>(i) / count)}});
  }
  return frames;
}

// One Fields for each picture; the field "" goes into the name.
std::vector<Fields> choices(std::string_view braces, const Value& families) {
  if (!braces.empty() && isDigit(braces.front()) && braces.find('-') != std::string_view::npos)
    return framesOf(braces);
  std::vector<Fields> rows;
  for (const auto& [key, row] : families[braces].entries()) {
    Fields fields{{"", key}, {std::string(braces), key}};
    for (const auto& [name, value] : row.entries())
      fields[name] = value.toText();
    rows.push_back(std::move(fields));
  }
  if (rows.empty()) throw std::runtime_error("_families.json has no family '" + std::string(braces) + "'");
  return rows;
}

}  // namespace

std::vector<Variant> variantsOf(std::string_view fileName, const Value& families) {
  const auto open = fileName.find('{'), close = fileName.find('}');
  if (open == std::string_view::npos || close == std::string_view::npos || close < open)
    return {{std::string(fileName), {}}};
  const auto rest = variantsOf(fileName.substr(close + 1), families);
  std::vector<Variant> all;
  for (const auto& fields : choices(fileName.substr(open + 1, close - open - 1), families))
    for (const auto& tail : rest) {
      Variant variant{std::string(fileName.substr(0, open)) + fields.at("") + tail.name, tail.fields};
      variant.fields.insert(fields.begin(), fields.end());
      variant.fields.erase("");
      all.push_back(std::move(variant));
    }
  return all;
}

std::string expand(std::string_view text, const Fields& fields) {
  std::string out;
  while (true) {
    const auto open = text.find("${");
    out += text.substr(0, open);
    if (open == std::string_view::npos) return out;
    const auto close = text.find('}', open);
    if (close == std::string_view::npos) throw std::runtime_error("a '${' has no '}'");
    out += evaluate(text.substr(open + 2, close - open - 2), fields);
    text.remove_prefix(close + 1);
  }
}

}  // namespace ravelo
