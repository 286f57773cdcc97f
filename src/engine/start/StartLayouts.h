#pragma once

#include <memory>
#include <string_view>

namespace ravelo {

class Container;
class Figure;

// Screens that are shown before any asset pack is loaded. Their documents and pictures stand in the program.
namespace StartLayouts {

std::shared_ptr<Container> build(std::string_view name);
std::shared_ptr<Figure> buildFigure(std::string_view name);  // one that moves

}  // namespace StartLayouts

}  // namespace ravelo
