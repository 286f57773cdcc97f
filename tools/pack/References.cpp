/*
 * Looks for gaps between the tables, texts, layouts, levels and packed pictures of the game's
 * content, and reports them in one go. The constructor of References loads the content and gathers
 * the picture names of the packs, then check() runs one check after another over them. The checks
 * of the class use the expect functions, which note a mistake in _missing and carry on, so one run
 * shows many mistakes. At the end check() throws them as a single error.
 */
#include "References.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <set>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

#include "Files.h"
#include "Offers.h"
#include "Tokens.h"
#include "base/Text.h"
#include "board/view/Assets.h"
#include "match3/catalogue/ObjectType.h"
#include "match3/catalogue/StartBoosters.h"
#include "match3/catalogue/Vocabulary.h"
#include "platform/assets/Pack.h"
#include "server/Content.h"

namespace ravelo {
namespace {

// Everything in braces, and how many forms a counted word has.
std::multiset<std::string> marksOf(const std::string& text) {
  std::multiset<std::string> found;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // The closing brace is left out, and without one substr() takes the rest of the text. A
    // multiset keeps repeated marks: "{n} of {n}" gives "{n" twice, so a translation that drops
    // one of them differs.
    if (text[i] == '{') found.insert(text.substr(i, text.find('}', i) - i));
    if (text[i] == '|' || text[i] == '\\') found.insert(text.substr(i, 1));
  }
  return found;
}

class References {
 public:
  // Members are initialized in the order of their declaration, so _folder already holds the path
  // when Content::read() uses it. Declaring _content first would break this.
  References(std::filesystem::path folder, std::span<const std::string> packs)
      : _folder(std::move(folder)), _content(Content::read(_folder)) {
    for (const auto& file : packs) {
      const auto bytes = readFile(file);
      std::string problem;
      const auto pack = Pack::read(bytes, problem);
      // An unreadable pack ends the run at once: without its names, the checks would report its
      // pictures as missing one by one.
      if (!pack) throw std::runtime_error(file + ": " + problem);
      for (const auto& picture : pack->pictures)
        _pictures.insert(picture.name);
    }
  }

  void check() {
    checkTexts();
    for (const auto& file : filesBelow(_folder / "layouts"))
      checkPictures(Content::readJson(file), "layouts/" + file.filename().string());
    checkLevels();
    checkBoosters();
    checkBlockers();
    checkGoals();
    for (const auto& mistake : mistakesInOffers(_content))
      _missing.push_back(_folder.string() + "/" + mistake);
    // The sources are looked for beside the content folder: game/content leads to game/src.
    std::ranges::move(missingTexts(_content.tokens, _folder, _folder.parent_path() / "src"),
                      std::back_inserter(_missing));
    if (!_missing.empty()) throw std::runtime_error(Text::join(_missing, "\nerror: "));
  }

 private:
  // Notes a mistake and returns, so a caller that can't go on without the thing has to leave by
  // itself, as checkText() does. The file is relative to the content folder.
  void expect(bool isThere, const std::string& file, const std::string& what) {
    if (!isThere) _missing.push_back((_folder / file).string() + ": " + what);
  }
  // Looks the token up in capitals but reports it as the caller wrote it: booster_x is found as
  // BOOSTER_X.
  void expectText(const std::string& token) {
    expect(_content.tokens.has(Text::toUpper(token)), "texts/en.json", "\"" + token + "\" is missing");
  }
  void expectPicture(const std::string& name, const std::string& of) {
    expect(_pictures.contains(name), "pictures", of + " needs the picture " + name);
  }
  // An empty name means that the table has no entry. Assets.cpp lies outside the content folder,
  // so the line goes straight into _missing and not through expect(), which would put that folder
  // before it.
  void expectPictureIn(const std::string& table, const std::string& name, const std::string& of) {
    if (name.empty())
      _missing.push_back("src/board/view/Assets.cpp: " + table + " lacks " + of);
    else
      expectPicture(name, of);
  }

  void checkTexts() {
    for (const auto& [token, texts] : _content.tokens.entries())
      checkText(token, texts);
    // These texts lie one level deeper, by post, field and language, so they are reported under a
    // joined name.
    for (const auto& [post, fields] : _content.viralTokens.entries())
      for (const auto& [field, texts] : fields.entries())
        checkText(post + "." + field, texts);
  }
  // English stands in for languages that lack a text (Content::untranslated), and nothing for English.
  void checkText(const std::string& name, const Value& texts) {
    // Marks must agree in kind and number, but not in order, so a translation may move them within
    // the sentence.
    const auto marks = marksOf(texts["en"].toText());
    for (const auto& [language, text] : texts.entries()) {
      const auto file = "texts/" + language + ".json";
      expect(texts.has("en"), file, "en.json has no \"" + name + "\"");
      // Without English there is nothing to compare with, and the empty marks could add a second,
      // misleading complaint.
      if (!texts.has("en")) continue;
      expect(!text.toText().empty(), file, "\"" + name + "\" is empty");
      expect(marksOf(text.toText()) == marks, file,
             "\"" + name + "\" has other {...}, \\\\n or | than its English text");
    }
  }

  // One that a screen lacks is a magenta square there.
  void checkPictures(const Value& node, const std::string& file) {
    const auto picture = node["picture"].toText();
    const bool isThere =
        _pictures.contains(picture) || _pictures.contains(picture + "_up");  // of four states
    expect(picture.empty() || isThere, file, "no pack has the picture " + picture);
    // Goes down through objects and lists alike, so that pictures of nested elements are found
    // too.
    for (const auto& [key, value] : node.entries())
      checkPictures(value, file);
    for (const Value& item : node.items())
      checkPictures(item, file);
  }

  // Each level of the map has its description, and each description its point on the road of a world. Behind
  // the last one a barrier closes the road.
  void checkLevels() {
    std::set<std::string> onMap;
    const auto locations = _content.gameData["locations"].items();
    // Found before the main loop, because the locations may come in any order and only the highest
    // level needs the barrier behind it.
    int last = 0;
    for (const Value& location : locations)
      last = std::max(last, location["level_to"].toInt());
    for (const Value& location : locations) {
      const std::string world = "world_" + location["idWorlds"].toText();
      const std::string file = "pictures/" + world + "/" + world + ".json";
      const auto elements = elementsOf(_folder / file);
      for (int level = location["level_from"].toInt(); level <= location["level_to"].toInt(); ++level) {
        const auto number = std::to_string(level);
        onMap.insert(number);
        expect(_content.gameData["levels"].has(number), "levels/" + number + ".json",
               "is missing; the map of data/game_data.json has this level");
        // Points are counted from 1 within a world, which may span several locations. If the
        // world's first level is 41, level 45 needs road_point_5 and, if it is the last of the
        // game, also stop_6.
        const int place = level - firstLevelOf(location["idWorlds"]) + 1;
        const auto point = "road_point_" + std::to_string(place),
                   barrier = "stop_" + std::to_string(place + 1);
        expect(elements.contains(point), file, "level " + number + " needs the element " + point);
        if (level == last)
          expect(elements.contains(barrier), file,
                 "behind level " + number + " the road needs its barrier, " + barrier);
      }
    }
    for (const auto& [number, level] : _content.gameData["levels"].entries())
      expect(onMap.contains(number), "data/game_data.json",
             "level " + number + " lies in none of the \"locations\"");
  }
  int firstLevelOf(const Value& world) const {
    // 0 stands for no location found yet, which relies on levels being numbered from 1.
    int first = 0;
    for (const Value& location : _content.gameData["locations"].items())
      if (location["idWorlds"].toInt() == world.toInt() &&
          (first == 0 || location["level_from"].toInt() < first))
        first = location["level_from"].toInt();
    return first;
  }
  static std::set<std::string> elementsOf(const std::filesystem::path& file) {
    std::set<std::string> names;
    const Value document = Content::readJson(file);
    // Only direct children count; an element nested deeper isn't seen.
    for (const Value& element : document["children"].items())
      names.insert(element["name"].toText());
    return names;
  }

  // A booster that the player can hold has a place to stand, a look, words, an effect and a price.
  void checkBoosters() {
    // Slots are numbered by the order in powerUps, separately for the two types. Start, in_game,
    // start gives booster_1, booster_1 and booster_2, so moving a booster in the table can change
    // the slot it needs.
    int beside = 0, before = 0;
    for (const Value& booster : _content.gameData["powerUps"].items()) {
      const auto code = booster["code"].toText(), type = booster["type"].toText();
      expectPictureIn("BOOSTER_ICONS", Assets::getBoosterIcon(code), code);
      if (type != "in_game" && type != "start") continue;
      expectPictureIn("BOOSTER_BUTTONS", Assets::getBoosterButton(code), code);
      expectText("booster_" + code);
      expectText("booster_description_" + code);
      for (int pack = 0; pack < PACKS; ++pack)
        expectProduct(code + "_pack_" + std::to_string(pack));
      if (type == "in_game") {
        expectSlot("ingame_h", ++beside, code);
        expect(boosterTypeByName(code) != BoosterType::NONE, "data/game_data.json",
               code + " does nothing yet: BOOSTER_TYPE_NAMES in src/match3/catalogue/Vocabulary.h lacks it");
      } else {
        expectSlot("dialog_start_level", ++before, code);
        // Not counted up again: both dialogs use the same number for the same booster.
        expectSlot("dialog_level_fail", before, code);
        expect(startBoosterByCode(code) != nullptr, "data/game_data.json",
               code + " does nothing yet: src/match3/catalogue/StartBoosters.h lacks it");
      }
    }
  }

  // A blocker has a picture for each hit that it takes.
  void checkBlockers() {
    for (const ObjectTraits& kind : OBJECT_TRAITS)
      if (kind.isBlocker) expectPicture(Assets::getBlockerPicture(kind), std::string(kind.name));
  }

  // Nobody is sent to reach a score alone.
  void checkGoals() {
    // The set merges the two icons if they have the same name, so a missing picture is reported
    // once for a goal.
    for (const auto kind : LevelTypes::ALL)
      for (const auto& icon :
           std::set{Assets::getLevelIconNameByType(kind), Assets::getLevelTargetIconName(kind)})
        expectPicture(icon, "the goal " + std::string(kind));
  }

  void expectProduct(const std::string& code) {
    for (const auto& [id, product] : _content.products.entries())
      if (product["code"].toText() == code) return;
    expect(false, "data/products.json", "the product " + code + " is missing");
  }
  // A slot counts only as a direct child of an element named booster_panel, which itself stands at
  // the top level of the layout.
  void expectSlot(const std::string& layout, int number, const std::string& booster) {
    const auto slot = "booster_" + std::to_string(number), file = "layouts/" + layout + ".json";
    const Value document = Content::readJson(_folder / file);
    for (const Value& element : document["children"].items()) {
      if (element["name"].toText() != "booster_panel") continue;
      for (const Value& child : element["children"].items())
        if (child["name"].toText() == slot) return;
    }
    expect(false, file, booster + " needs the slot " + slot + " in booster_panel");
  }

  // Numbered from 0, so a booster needs the products _pack_0 to _pack_3.
  static constexpr int PACKS = 4;  // that the shop offers of each

  const std::filesystem::path _folder;
  const Content _content;
  std::set<std::string> _pictures;
  std::vector<std::string> _missing;
};

}  // namespace

// Needs at least OUT and CONTENT. OUT is written, empty, only after check() has returned without
// throwing, so a run with mistakes leaves it as it was.
void checkReferences(std::span<const std::string> arguments) {
  References(arguments[1], arguments.subspan(2)).check();
  writeFile(arguments[0], "");
}

}  // namespace ravelo
