#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

#include "base/Value.h"
#include "server/Content.h"

namespace ravelo {

// The rules and goods by which the server judges: what stands in content/, and a few questions about it.
struct Tables : Content {
  Value wheel;      // prices and prizes
  Value newPlayer;  // what everybody starts with

  // The configuration comes back with this server's own host ("127.0.0.1:40123") and path in its addresses.
  static Tables read(const std::filesystem::path& folder, const std::string& host, const std::string& path);

  int maxLives() const;
  std::int64_t secondsPerLife() const;

  int lastPlayableLevel() const;  // nobody gets past the first locked location
  int locationOf(int level) const;

  // Missing if there is none.
  Value product(std::string_view code) const;
  Value booster(std::string_view code) const;  // an entry of the power-up list that players can own
};

}  // namespace ravelo
