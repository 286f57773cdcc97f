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

}  // namespace

std::optional<std::string> find(const Call& call, std::string_view mark) {
  if (mark.empty()) return std::nullopt;
  auto rows = call.database.select("SELECT answer FROM answers WHERE player = ? AND request = ?",
                                   call.player.id, Secrets::digest(mark));
  if (!rows.next()) return std::nullopt;
  return rows.text(0);
}

void remember(const Call& call, std::string_view mark, std::string_view answer) {
  if (mark.empty()) return;
  call.database.change(
      "INSERT INTO answers (player, request, answer, given) VALUES (?, ?, CAST(? AS BLOB), ?)",
      call.player.id, Secrets::digest(mark), answer, call.now);
  call.database.change(
      "DELETE FROM answers WHERE player = ?1 AND given <"
      " (SELECT given FROM answers WHERE player = ?1 ORDER BY given DESC LIMIT 1 OFFSET ?2)",
      call.player.id, KEPT);
}

}  // namespace ravelo::Repeats
