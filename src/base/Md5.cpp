#include "base/Md5.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace ravelo {

std::string md5(std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr))
    throw std::runtime_error("The cryptography library offers no MD5");
  constexpr std::string_view DIGITS = "0123456789abcdef";
  std::string text;
  for (unsigned place = 0; place < size; ++place) {
    text += DIGITS[digest[place] >> 4];
    text += DIGITS[digest[place] & 15];
  }
  return text;
}

}  // namespace ravelo
