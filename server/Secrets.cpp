#include "server/Secrets.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <array>
#include <span>
#include <stdexcept>

namespace ravelo::Secrets {
namespace {

void fillRandomly(std::span<unsigned char> bytes) {
  if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1)
    throw std::runtime_error("no secure randomness");
}

std::string toHex(std::span<const unsigned char> bytes) {
  constexpr std::string_view DIGITS = "0123456789abcdef";
  std::string text;
  for (const unsigned char byte : bytes) {
    text += DIGITS[byte >> 4];
    text += DIGITS[byte & 15];
  }
  return text;
}

}  // namespace

std::string randomHex(std::size_t bytes) {
  std::basic_string<unsigned char> content(bytes, 0);
  fillRandomly(content);
  return toHex(content);
}

std::uint64_t randomBelow(std::uint64_t limit) {
  std::array<unsigned char, 8> bytes;
  fillRandomly(bytes);
  std::uint64_t number = 0;
  for (const unsigned char byte : bytes)
    number = number << 8 | byte;
  return number % limit;
}

std::string digest(std::string_view text) {
  std::array<unsigned char, SHA256_DIGEST_LENGTH> hash;
  SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(), hash.data());
  return toHex(hash);
}

std::string sign(std::string_view key, std::string_view text) {
  std::array<unsigned char, SHA256_DIGEST_LENGTH> signature;
  if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
            reinterpret_cast<const unsigned char*>(text.data()), text.size(), signature.data(), nullptr))
    throw std::runtime_error("can't sign");
  return toHex(signature);
}

bool equal(std::string_view left, std::string_view right) {
  return left.size() == right.size() && CRYPTO_memcmp(left.data(), right.data(), left.size()) == 0;
}

}  // namespace ravelo::Secrets
