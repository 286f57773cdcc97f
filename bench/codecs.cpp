// How fast the game reads and writes its data. The nlohmann library is the yardstick: it is no part of the
// game.

#include <benchmark/benchmark.h>

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <nlohmann/json.hpp>

#include "base/Amf3.h"
#include "base/Json.h"

namespace {

using ravelo::Value;

// Data like the game's own: levels with tile maps, the token table, accounts of friends.
class Document {
 public:
  static const Document& get() {
    static const Document document;
    return document;
  }

  std::string json;
  std::string amf3;
  Value value;  // as read

 private:
  static constexpr std::size_t SIZE = 5'000'000;

  Document() {
#ifdef __GLIBC__
    // A running game has touched its memory before. Without this, every round would begin with a bare heap.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
#endif
    Value made = Value::map();
    Value levels = Value::list();
    Value tokens = Value::map();
    Value accounts = Value::list();
    made.set("levels", levels);
    made.set("tokens", tokens);
    made.set("accounts", accounts);
    for (std::size_t written = 0, number = 1; written < SIZE; ++number) {
      const Value level = makeLevel(number);
      levels.push(level);
      written += ravelo::Json::write(level).size();
      for (int part = 0; part < 12; ++part) {
        const std::string key = "LEVEL_" + std::to_string(number) + "_TEXT_" + std::to_string(part);
        const Value token = makeToken();
        tokens.set(key, token);
        written += key.size() + 4 + ravelo::Json::write(token).size();
      }
      for (int friends = 0; friends < 4; ++friends) {
        const Value account = makeAccount();
        accounts.push(account);
        written += ravelo::Json::write(account).size() + 1;
      }
    }
    json = ravelo::Json::write(made);
    amf3 = *ravelo::Amf3::write(made);
    value = ravelo::Json::parse(json);
  }

  Value makeLevel(std::size_t number) {
    Value tileMap = Value::list();
    for (int y = 0; y < 9; ++y) {
      Value row = Value::list();
      for (int x = 0; x < 9; ++x) {
        Value cell = Value::list({20000 + draw(12)});
        if (draw(4) == 0) cell.push(40000 + draw(30) * 100);
        row.push(cell);
      }
      tileMap.push(row);
    }
    return Value::map({{"protocolVersion", "1.2"},
                       {"randomSeed", draw(1 << 30)},
                       {"number", number},
                       {"numberOfColors", 4 + draw(3)},
                       {"levelType", "collect_items"},
                       {"movesLimit", 20 + draw(20)},
                       {"chances", Value::list({draw(1000) / 1000.0, draw(1000) / 1000.0})},
                       {"stars", Value::list({10000 + draw(9000), 25000, 40000})},
                       {"tileMap", tileMap}});
  }

  Value makeToken() {
    constexpr const char* WORDS[] = {"собери",   "все", "шарики", "и",      "получи",
                                     "\"приз\"", "за",  "{0}",    "ходов\n"};
    std::string text;
    for (int words = 3 + draw(9); words > 0; --words)
      text += std::string(WORDS[draw(9)]) + " ";
    return text;
  }

  Value makeAccount() {
    return Value::map(
        {{"uid", std::to_string(100000000 + draw(900000000))},
         {"firstName", "Player" + std::to_string(draw(1000))},
         {"lastName", nullptr},
         {"Level", draw(900)},
         {"Life", 5},
         {"LifeTime", 1700000000 + draw(10000000)},
         {"isActivePayer", draw(2) == 0},
         {"photo", "https://pictures.example/avatars/" + std::to_string(draw(1 << 30)) + ".jpg"},
         {"UserLevels", Value::list()},
         {"score", draw(1 << 30) / 7.0}});
  }

  int draw(int limit) {
    _state = _state * 6364136223846793005 + 1442695040888963407;
    return static_cast<int>((_state >> 33) % static_cast<std::uint64_t>(limit));
  }

  std::uint64_t _state = 1;
};

void count(benchmark::State& state, std::size_t bytes) {
  state.SetBytesProcessed(static_cast<std::int64_t>(bytes) * state.iterations());
}

void readJson(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(ravelo::Json::parse(document.json));
  count(state, document.json.size());
}

void readJsonNlohmann(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(nlohmann::ordered_json::parse(document.json));
  count(state, document.json.size());
}

void readJsonNlohmannSorted(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(nlohmann::json::parse(document.json));
  count(state, document.json.size());
}

void readAmf3(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(ravelo::Amf3::read(document.amf3));
  count(state, document.amf3.size());
}

void writeJson(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(ravelo::Json::write(document.value));
  count(state, document.json.size());
}

void writeJsonNlohmann(benchmark::State& state) {
  const Document& document = Document::get();
  const auto value = nlohmann::ordered_json::parse(document.json);
  for (auto _ : state)
    benchmark::DoNotOptimize(value.dump());
  count(state, document.json.size());
}

void writeAmf3(benchmark::State& state) {
  const Document& document = Document::get();
  for (auto _ : state)
    benchmark::DoNotOptimize(ravelo::Amf3::write(document.value));
  count(state, document.amf3.size());
}

BENCHMARK(readJson)->Unit(benchmark::kMillisecond);
BENCHMARK(readJsonNlohmann)->Unit(benchmark::kMillisecond);
BENCHMARK(readJsonNlohmannSorted)->Unit(benchmark::kMillisecond);
BENCHMARK(readAmf3)->Unit(benchmark::kMillisecond);
BENCHMARK(writeJson)->Unit(benchmark::kMillisecond);
BENCHMARK(writeJsonNlohmann)->Unit(benchmark::kMillisecond);
BENCHMARK(writeAmf3)->Unit(benchmark::kMillisecond);

}  // namespace
