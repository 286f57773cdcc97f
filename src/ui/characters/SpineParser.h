#pragma once

#include <string>
#include <string_view>

namespace ravelo {

struct SpineAssetBundle;

// Puts figures into the game that did not come with its own content: from then on SBuilder::buildFigure makes
// them by their names, like all others.
namespace SpineParser {

// Takes the place of an earlier one of that name, never of the game's own pictures.
void parse(const std::string& name, const SpineAssetBundle& bundle);
// Of an archive: it is there once that has been read. One that can't be read changes nothing.
void parseZIP(const std::string& name, std::string archive);
// All archives that lie beside the program: figures/NAME.zip.
void parseInstalled();

// Under which its picture of that name is found: other pictures may have the same one.
std::string nameOfPart(std::string_view figure, std::string_view part);

}  // namespace SpineParser

}  // namespace ravelo
