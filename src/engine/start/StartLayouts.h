#pragma once

#include <memory>
#include <string_view>

namespace ravelo {

class Container;

// Screens that are shown before any asset pack is loaded. Their documents and pictures stand in the program.
namespace StartLayouts {

std::shared_ptr<Container> build(std::string_view name);

}  // namespace StartLayouts

}  // namespace ravelo
