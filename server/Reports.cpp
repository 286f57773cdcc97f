#include "server/Reports.h"

#include <string>
#include <string_view>

#include "base/Base64.h"
#include "base/Json.h"
#include "base/Text.h"
#include "base/WithoutKeys.h"
#include "base/Zlib.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Secrets.h"

namespace ravelo::Reports {
namespace {

constexpr std::size_t LONGEST_TITLE = 200;
constexpr int KEPT = 500;                 // of each kind,
constexpr int MOST_LETTERS = 16'000'000;  // as long as they have no more than these
constexpr std::size_t MOST_REPORTS = 1000;
constexpr Json::Limits LARGEST_REPORTS{.size = 4u << 20};
// A letter is one map of texts. The longest is the log, of which the game keeps 8 MB.
constexpr Json::Limits LARGEST_LETTER{.depth = 2, .size = 12u << 20};

void insert(const Call& call, std::string_view kind, std::string_view title, std::string_view content) {
  call.database.change("INSERT INTO reports (received, kind, title, content) VALUES (?, ?, ?, ?)", call.now,
                       kind, withoutKeys(Text::head(title, LONGEST_TITLE)), withoutKeys(content));
}

void keepNewest(const Call& call, std::string_view kind) {
  call.database.change(
      "DELETE FROM reports WHERE id IN (SELECT id FROM"
      " (SELECT id, row_number() OVER newest AS place, sum(length(content)) OVER newest AS letters"
      "  FROM reports WHERE kind = ?1 WINDOW newest AS (ORDER BY id DESC))"
      " WHERE place > ?2 OR (place > 1 AND letters > ?3))",
      kind, KEPT, MOST_LETTERS);
}

// The player's row, since nothing here may show the name by which he logs in.
std::string describePlayer(const Call& call, std::string_view identity) {
  auto rows = call.database.select("SELECT id FROM players WHERE device = ?", Secrets::digest(identity));
  return rows.next() ? "player: " + std::to_string(rows.integer(0)) + "\n" : "";
}

Value store(const Call& call, std::string_view kind, std::string_view title, std::string_view content) {
  insert(call, kind, title, content);
  keepNewest(call, kind);
  return Value::map({{"success", true}});
}

}  // namespace

Value storeCrash(Call& call) {
  const Form& form = call.form;
  return store(call, "crash", form.text("type") + ", " + form.text("version") + " on " + form.text("vendor"),
               form.text("definition") + "\n" + form.text("e") + "\n" +
                   describePlayer(call, form.text("eid")) + form.text("data"));
}

Value storeNetworkError(Call& call) {
  const Form& form = call.form;
  return store(call, "network", form.text("subcode") + " on " + form.text("vendor"),
               Base64::decode(form.text("p")).value_or(""));
}

Value readLetter(const Form& form) {
  const auto packed = Base64::decode(form.text("p"));
  const auto text = packed ? Zlib::uncompress(*packed, LARGEST_LETTER.size) : std::nullopt;
  return text ? Json::parse(*text, nullptr, LARGEST_LETTER) : Value();
}

Value storeLetter(Call& call) {
  const Value& letter = call.content;
  if (letter["message"].text().empty()) return Value::map({{"error", "no message"}});
  std::string content = letter["message"].toText() + "\n\n" + describePlayer(call, letter["eid"].toText());
  for (const auto& [name, value] : letter.entries())
    if (name != "message") content += name + ": " + value.toText() + "\n";
  return store(call, "letter", letter["email"].toText(), content);
}

Value readAnalytics(const Form& form) {
  return Json::parse(form.text("reports"), nullptr, LARGEST_REPORTS);
}

Value storeAnalytics(Call& call) {
  const Value& reports = call.content;
  if (!reports.isList() || reports.size() > MOST_REPORTS) return refusal("reports");
  for (const Value& report : reports.items())
    insert(call, "analytics", report["service"].toText() + " " + report["kind"].toText(),
           Json::write(report["content"]));
  keepNewest(call, "analytics");
  return Value::map({{"success", true}});
}

}  // namespace ravelo::Reports
