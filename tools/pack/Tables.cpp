#include "Tables.h"

#include <stdexcept>

#include "Files.h"
#include "base/Amf3.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "server/Content.h"

namespace ravelo {
namespace {

std::string amf(const Value& value) {
  const auto bytes = Amf3::write(value);
  if (!bytes) throw std::runtime_error("a table is too large for its format");
  return *bytes;
}

}  // namespace

void makeTables(std::span<const std::string> arguments) {
  const std::filesystem::path out = arguments[0], folder = arguments[1];
  const auto content = Content::read(folder);
  writeFile(out / "game_data_json", Json::write(content.gameData));
  writeFile(out / "gamedata_amf", Zlib::compress(amf(content.gameData)));
  writeFile(out / "tokens_amf", Zlib::compress(amf(content.tokens)));
  writeFile(out / "viral_tokens_fb_amf", Zlib::compress(amf(content.viralTokens)));
  writeFile(out / "deposits_android", Json::write(content.products));
  writeFile(out / "user.vo", amf(Content::readJson(folder / "data/user.json")));
}

}  // namespace ravelo
