#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// One drawing can be many pictures: the eight animals wear the same bands, an explosion is the same cloud at
// sixteen moments. A file name with braces makes several pictures, and the drawing says ${...} where they
// differ.
//
//   vertical_{c}_idle.svg   one picture for each row of the family "c" in _families.json; the drawing may use
//                           the row's fields (${light}), and ${c} itself
//   Boom_{00-15}@1x.svg     16 frames; i counts them, n is their number, t runs from 0 to 1 over them and
//                           turn from 0 to just before 1, for movements without end
//
// Between the braces stands a field, or a formula of numbers, + - * / ( ) and the functions sin and cos (of
// degrees), sqrt, abs, floor, min, max, pow, mix(from, to, part), ease(part), rise(start, end, t) (0 before,
// 1 after, straight between) and random(number), which gives the same for the same number.
using Fields = std::map<std::string, std::string, std::less<>>;

struct Variant {
  std::string name;
  Fields fields;
};

// All pictures that a file name stands for. Throws std::runtime_error, as expand does.
std::vector<Variant> variantsOf(std::string_view fileName, const Value& families);

std::string expand(std::string_view text, const Fields& fields);

}  // namespace ravelo
