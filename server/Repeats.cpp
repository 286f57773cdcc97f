#include "server/Repeats.h"

#include <cstdint>

#include "server/Call.h"
#include "server/Database.h"
#include "server/Secrets.h"

namespace ravelo::Repeats {
namespace {

// Of each player. The game sends one after the other, and a lost one may come again after days: its player
// has left the question open, or has turned the clock.
constexpr int KEPT = 200;

bool hasTime(std::string_view address) {
  return address.find("?t=") != std::string_view::npos || address.find("&t=") != std::string_view::npos;
}

}  // namespace

std::string name(std::string_view address, std::string_view body) {
  // What has waited on the device tells when it was done. Its key and its address may be others by now.
  const auto done = body.substr(0, body.find("&authKey="));
  if (done.find("&queued=true&") != done.npos) return Secrets::digest(done);
  return hasTime(address) ? Secrets::digest(std::string(address) + '\n' + std::string(body)) : "";
}

std::optional<std::string> find(const Call& call, std::string_view request) {
  if (request.empty()) return std::nullopt;
  auto rows = call.database.select("SELECT answer FROM answers WHERE player = ? AND request = ?",
                                   call.player.id, request);
  if (!rows.next()) return std::nullopt;
  return rows.text(0);
}

void remember(const Call& call, std::string_view request, std::string_view answer) {
  if (request.empty()) return;
  call.database.change(
      "INSERT INTO answers (player, request, answer, given) VALUES (?, ?, CAST(? AS BLOB), ?)",
      call.player.id, request, answer, call.now);
  call.database.change(
      "DELETE FROM answers WHERE player = ?1 AND given <"
      " (SELECT given FROM answers WHERE player = ?1 ORDER BY given DESC LIMIT 1 OFFSET ?2)",
      call.player.id, KEPT);
}

}  // namespace ravelo::Repeats
