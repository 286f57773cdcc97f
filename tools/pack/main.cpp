#include <librsvg/rsvg.h>

#include <algorithm>
#include <iostream>
#include <map>
#include <span>
#include <stdexcept>

#include "Atlases.h"
#include "Drawing.h"
#include "Files.h"
#include "References.h"
#include "Sheet.h"
#include "Sounds.h"
#include "Tables.h"
#include "base/Json.h"
#include "base/Text.h"
#include "platform/assets/Pack.h"

// Turns what people make in content/ into what the game loads. The build calls it; see content/README.md.

namespace ravelo {
namespace {

namespace fs = std::filesystem;
using Arguments = std::span<const std::string>;

// Raise it together with CACHE_KIND in Drawing.cpp, and whenever else the same sources make another pack.
constexpr std::string_view PACKS = "packs-4-" LIBRSVG_VERSION;

std::string withoutBlanks(const std::string& text) {
  Json::Error error;
  const auto value = Json::parse(text, &error);
  if (!value.isMissing()) return Json::write(value);
  throw std::runtime_error(error.toText());
}

struct Source {
  fs::path file;
  std::string name;  // of a document
};

// A folder with all it holds, a file, or a file under another name: "Preloader=layouts/preloader.json".
std::vector<Source> sourcesOf(Arguments arguments) {
  std::vector<Source> sources;
  for (const auto& argument : arguments) {
    const auto equals = argument.find('=');
    if (equals != std::string::npos)
      sources.push_back({argument.substr(equals + 1), argument.substr(0, equals)});
    else if (fs::is_regular_file(argument))
      sources.push_back({argument, fs::path(argument).stem()});
    else
      for (const auto& file : filesBelow(argument))
        sources.push_back({file, file.stem()});
  }
  return sources;
}

std::string makePack(const fs::path& root, const Cache& cache, const std::vector<Source>& sources) {
  std::map<std::string, fs::path> names;
  const auto claim = [&](const std::string& kind, const std::string& name, const fs::path& file) {
    const auto [other, isNew] = names.try_emplace(kind + name, file);
    if (!isNew)
      throw std::runtime_error(file.string() + ": " + other->second.string() + " has the same name");
  };

  std::vector<fs::path> pictures;
  std::vector<std::string> contents;
  Pack pack;
  contents.reserve(sources.size());  // the pack points into them
  for (const auto& [file, name] : sources) {
    if (Artist::canDraw(file)) {
      pictures.push_back(file);
      continue;
    }
    const auto kind = file.extension();
    auto& content = contents.emplace_back(readFile(file));
    if (kind == ".json") naming(file, [&] { content = withoutBlanks(content); });
    const auto documentKind = kind == ".json"                    ? Pack::DocumentKind::JSON
                              : kind == ".xml" || kind == ".pex" ? Pack::DocumentKind::XML
                                                                 : Pack::DocumentKind::BYTES;
    claim("document ", name, file);
    pack.documents.push_back({name, documentKind, content});
  }
  const auto drawings = Artist(root, cache).draw(pictures);
  for (const auto& drawing : drawings)
    claim("picture ", drawing.name, drawing.file);
  const Atlases atlases(drawings);
  atlases.addTo(pack);
  return pack.write();
}

// pack OUT CACHE ROOT SOURCE...
void packFolders(Arguments arguments) {
  const Cache cache(arguments[1]);
  const fs::path root = arguments[2];
  const auto sources = sourcesOf(arguments.subspan(3));

  std::string everything;
  const auto add = [&everything](const fs::path& file) {
    everything += file.string() + '\0' + readFile(file) + '\0';
  };
  for (const auto& source : sources) {
    everything += source.name + '\0';
    add(source.file);
  }
  if (fs::exists(root / "_families.json")) add(root / "_families.json");
  if (fs::exists(root / "shared")) std::ranges::for_each(filesBelow(root / "shared"), add);
  writeFile(arguments[0], cache.get(PACKS, everything, [&] { return makePack(root, cache, sources); }));
}

// embed OUT.cpp NAME FILE
void embedFile(Arguments arguments) {
  const auto bytes = readFile(arguments[2]);
  std::string out = "#include \"embedded/" + arguments[1] + ".h\"\n\nstatic constexpr char BYTES[] =";
  out.reserve(bytes.size() * 3);
  constexpr std::size_t LINE = 120;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    if (i % LINE == 0) out += i == 0 ? "\n\"" : "\"\n\"";
    const auto byte = static_cast<unsigned char>(bytes[i]);
    if (byte > 32 && byte < 127 && byte != '"' && byte != '\\' && byte != '?') {
      out += bytes[i];
    } else {
      out += '\\';
      for (const int shift : {6, 3, 0})
        out += static_cast<char>('0' + (byte >> shift & 7));
    }
  }
  out += bytes.empty() ? "\"\"" : "\"";
  out += ";\n\nconst std::string_view ravelo::embedded::" + arguments[1] + "(BYTES, sizeof BYTES - 1);\n";
  writeFile(arguments[0], out);
}

struct Command {
  std::string_view name, usage;
  std::size_t fewest;  // arguments
  void (*run)(Arguments);
};

constexpr Command COMMANDS[] = {
    {"pack", "OUT.pack CACHE PICTURES SOURCE...", 4, packFolders},
    {"embed", "OUT.cpp NAME FILE", 3, embedFile},
    {"sheet", "OUT.png CACHE PICTURES FILE...", 4, makeSheet},
    {"sounds", "OUT CACHE FOLDER", 3, makeSounds},
    {"tables", "OUT CONTENT", 2, makeTables},
    {"check", "OUT CONTENT PACK...", 3, checkReferences},
};

int run(Arguments arguments) {
  for (const auto& command : COMMANDS) {
    if (arguments.empty() || arguments[0] != command.name || arguments.size() <= command.fewest) continue;
    command.run(arguments.subspan(1));
    return 0;
  }
  for (const auto& command : COMMANDS)
    std::cerr << "pack " << command.name << ' ' << command.usage << '\n';
  return 2;
}

}  // namespace
}  // namespace ravelo

int main(int count, char** arguments) {
  try {
    return ravelo::run(std::vector<std::string>(arguments + 1, arguments + count));
  } catch (const std::exception& error) {
    std::cerr << "error: " << error.what() << '\n';
    return 1;
  }
}
