/*
 * Turns test commands into faults and keeps them by path until a request takes them. There is one
 * fault at most for each path.
 */
#include "backend/services/faults.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <span>
#include <utility>

namespace Glintara::Servers {

using Engine::HttpResponse;

namespace {

/// Reads an answer from its status, headers as NAME=VALUE, and body.
HttpResponse ReadResponse(std::span<const std::string> words) {
  // A header of the same name in the command replaces this default.
  HttpResponse response{.headers = {{"Content-Type", "application/json"}}};
  std::from_chars(words[0].data(), words[0].data() + words[0].size(), response.status);
  words = words.subspan(1);
  // A word that starts with a letter and holds a '=' is a header; the first other word begins the
  // body. In "500 X-Id=7 {} x" the header X-Id is 7 and the body "{} x".
  for (; !words.empty() && std::isalpha(static_cast<unsigned char>(words[0][0]));
       words = words.subspan(1)) {
    const auto end = words[0].find('=');
    if (end == std::string::npos) break;
    response.headers[words[0].substr(0, end)] = words[0].substr(end + 1);
  }
  for (const std::string& word : words) {
    if (!response.body.empty()) response.body += ' ';
    response.body += word;
  }
  return response;
}

}  // namespace

HttpResponse LostAnswer() {
  return {.error = "The network connection was lost."};
}

bool Faults::Steer(const std::vector<std::string>& words) {
  if (words.size() < 3 || !words[1].starts_with('/')) return false;
  const std::string& what = words[0];
  Fault fault;
  if (what == "cut" && words[2] == "before") {
    fault.instead = LostAnswer();
  } else if (what == "cut" && words[2] == "after") {
    fault.loses_answer = true;
  } else if (what == "answer") {
    fault.instead = ReadResponse(std::span(words).subspan(2));
  } else if (what == "delay") {
    int milliseconds = 0;
    std::from_chars(words[2].data(), words[2].data() + words[2].size(), milliseconds);
    fault.delay = std::chrono::milliseconds(milliseconds);
  } else {
    return false;
  }
  // A second command for the same path replaces the fault that is still waiting.
  _waiting[words[1]] = std::move(fault);
  return true;
}

Faults::Fault Faults::Take(const std::string& path) {
  // Taking the node out of the map is what makes a fault happen only once.
  auto found = _waiting.extract(path);
  return found ? std::move(found.mapped()) : Fault();
}

}  // namespace Glintara::Servers
