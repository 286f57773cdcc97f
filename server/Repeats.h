#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ravelo {

struct Call;

// Tells a request that is sent again from a new one, so that nothing is bought, used or won twice.
//
// When an answer gets lost, the game sends the same request once more: the same form to the same address. It
// has no number, but the configuration makes the game put the time into every address ("t="), and a request
// keeps the time at which it was made. So the same address with the same form is the same request. It gets
// the answer that it should have had; the answer is stored together with what the request did, and is still
// there after a crash. A request without a time can't be told apart and counts as new.
namespace Repeats {

// By what the request is known again; "" if it can't be.
std::string name(std::string_view address, std::string_view body);

std::optional<std::string> find(const Call& call, std::string_view request);
void remember(const Call& call, std::string_view request, std::string_view answer);

}  // namespace Repeats
}  // namespace ravelo
