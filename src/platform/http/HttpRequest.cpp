/*
 * Builds the bodies of web forms and judges addresses. HttpRequest::form and
 * HttpRequest::multipart both turn the entries of a Value into text, the first by way of
 * percentEncode, the second with values and file contents unencoded between boundary lines.
 * isWebAddress checks the spelling of an address, and openInBrowser passes nothing to the system
 * without it; isOwnMachine leaves the splitting of the address to libcurl.
 */
#include <SDL_misc.h>
#include <curl/curl.h>

#include <algorithm>
#include <cctype>
#include <memory>

#include "platform/http/HttpClient.h"

namespace ravelo {

// Works byte by byte, so a UTF-8 sign becomes several groups: "é" is C3 A9 and gives "%C3%A9". A
// space gives "%20", not "+".
std::string HttpRequest::percentEncode(std::string_view text) {
  constexpr std::string_view PLAIN = "-._~";
  constexpr char DIGITS[] = "0123456789ABCDEF";
  std::string encoded;
  encoded.reserve(text.size());
  for (const char letter : text) {
    const auto byte = static_cast<unsigned char>(letter);
    // The test for ASCII comes first, since under some locales isalnum accepts bytes above 127 as
    // letters.
    if ((byte < 128 && std::isalnum(byte)) || PLAIN.find(letter) != PLAIN.npos)
      encoded += letter;
    else
      encoded.append({'%', DIGITS[byte >> 4], DIGITS[byte & 15]});
  }
  return encoded;
}

std::string HttpRequest::form(const Value& fields) {
  std::string body;
  for (const auto& [name, value] : fields.entries()) {
    if (!body.empty()) body += '&';
    body += percentEncode(name) + '=' + percentEncode(value.toText());
  }
  return body;
}

std::string HttpRequest::multipart(const Value& fields, const std::vector<HttpFile>& files,
                                   std::string_view boundary) {
  std::string body;
  const auto quote = [&body](std::string_view text) {  // no name may end its line
    body += '"';
    for (const char letter : text)
      body += letter == '"'    ? "%22"
              : letter == '\r' ? "%0D"
              : letter == '\n' ? "%0A"
                               : std::string(1, letter);
    body += '"';
  };
  const auto begin = [&](std::string_view name) {
    // The dashes must begin a line, which holds because each part before this one ends in a line
    // break.
    body.append("--").append(boundary) += "\r\nContent-Disposition: form-data; name=";
    quote(name);
  };
  for (const auto& [name, value] : fields.entries()) {
    begin(name);
    body += "\r\n\r\n" + value.toText() + "\r\n";
  }
  for (const auto& file : files) {
    begin(file.name);
    body += "; filename=";
    quote(file.fileName);
    body += "\r\nContent-Type: " + file.mimeType + "\r\n\r\n" + file.byteArray + "\r\n";
  }
  // Two more dashes after the boundary mark the end of the form; without fields and files this
  // line is the whole body.
  return body.append("--").append(boundary) + "--\r\n";
}

bool isWebAddress(std::string_view url) {
  std::string start(url.substr(0, 8));
  std::transform(start.begin(), start.end(), start.begin(),
                 [](unsigned char letter) { return std::tolower(letter); });
  const std::size_t host = start == "https://" ? 8 : start.starts_with("http://") ? 7 : url.size();
  return host < url.size() && url[host] != '/' &&
         std::all_of(url.begin(), url.end(),
                     [](unsigned char letter) { return letter > ' ' && letter != 127; });
}

bool isOwnMachine(const std::string& url) {
  // Read by the library that will follow it, so that no trick in an address means two hosts.
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* found = nullptr;
  if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
      curl_url_get(parts.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK)
    return false;
  // The string belongs to libcurl and must go back through curl_free; the view below points into
  // it.
  const std::unique_ptr<char, decltype(&curl_free)> host(found, curl_free);
  const std::string_view name = host.get();
  return name == "127.0.0.1" || name == "localhost" || name == "[::1]";
}

bool openInBrowser(const std::string& url) {
  return isWebAddress(url) && SDL_OpenURL(url.c_str()) == 0;
}

}  // namespace ravelo
