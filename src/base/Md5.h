#pragma once

#include <string>
#include <string_view>

namespace ravelo {

// The MD5 digest as 32 lower-case hexadecimal digits. A name for content, no protection.
std::string md5(std::string_view bytes);

}  // namespace ravelo
