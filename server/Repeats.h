#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ravelo {

struct Call;

// Tells a request that is sent again from a new one, so that nothing is bought, used or won twice.
//
// When an answer gets lost, the game sends the same request once more, with the same mark in its header
// "Idempotency-Key". It then gets the answer that it should have had; the answer is stored together with what
// the request did, and is still there after a crash. A request without a mark counts as new.
namespace Repeats {

inline constexpr const char* HEADER = "Idempotency-Key";

std::optional<std::string> find(const Call& call, std::string_view mark);
void remember(const Call& call, std::string_view mark, std::string_view answer);

}  // namespace Repeats
}  // namespace ravelo
