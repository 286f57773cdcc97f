#pragma once

#include <memory>
#include <string_view>

namespace ravelo {

class Container;
class Figure;
class Quad;

// Screens that are shown before any asset pack is loaded. Their documents and pictures stand in the program.
namespace StartLayouts {

std::shared_ptr<Container> build(std::string_view name);
std::shared_ptr<Figure> buildFigure(std::string_view name);  // one that moves

// For boxes on the top layer.
std::shared_ptr<Quad> addShade(double alpha);  // darkens all that is there, and keeps touches from it
void addBox(std::shared_ptr<Container> box);   // in the window's middle, as large as there is room for

}  // namespace StartLayouts

}  // namespace ravelo
