#pragma once

#include <string>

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

}  // namespace SpineParser

}  // namespace ravelo
