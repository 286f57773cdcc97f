#include "engine/setup/GameData.h"

#include <string_view>
#include <utility>

#include "base/Amf3.h"
#include "base/Zlib.h"
#include "embedded/gamedata_amf.h"
#include "embedded/tokens_amf.h"
#include "embedded/viral_tokens_fb_amf.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

// They let a setup server send only what is newer. Ours doesn't look at them.
constexpr std::string_view GAME_DATA_VERSION = "gdv005", TOKENS_VERSION = "tv017";

Value unpack(std::string_view table) {
  return Amf3::read(Zlib::uncompress(table).value_or("")).value;
}

}  // namespace

void GameData::init() {
  if (std::exchange(Run::get<GameData>()._initialized, true)) return;
  viralTokens() = unpack(embedded::viral_tokens_fb_amf);
  Settings::setSetting("VERSION_GAME_DATA_CLIENT", GAME_DATA_VERSION);
  Settings::setSetting("VERSION_TOKENS_CLIENT", TOKENS_VERSION);
  Settings::GAME_DATA() = unpack(embedded::gamedata_amf);
  Settings::GAME_TOKENS() = unpack(embedded::tokens_amf);
}

Value& GameData::viralTokens() {
  return Run::get<GameData>()._viralTokens;
}

}  // namespace ravelo
