#include "core/logging/secrets.h"

#include <gtest/gtest.h>

namespace Qorvel::Core::Net {
namespace {

TEST(Secrets, AreMaskedWhereverTheyStand) {
  const std::pair<std::string, std::string> cases[] = {
      {R"({"token": "a\"b", "name":"x"})", R"({"token": "***", "name":"x"})"},
      {R"({"accessToken":"a","pin":1234,"spin":5})",
       R"({"accessToken":"***","pin":"***","spin":5})"},
      {R"({"data":"{\"refresh_token\":\"a\\\"b\",\"n\":1}"})",
       R"({"data":"{\"refresh_token\":\"***\",\"n\":1}"})"},
      {"https://a.b/c?access_token=xyz&d=e", "https://a.b/c?access_token=***&d=e"},
      {"password=a+b&user=c", "password=***&user=c"},
      {R"({"data":"{\"x\":\"{\\\"token\\\":[\\\"a\\\"],\\\"n\\\":1}\"}"})",
       R"({"data":"{\"x\":\"{\\\"token\\\":\\\"***\\\",\\\"n\\\":1}\"}"})"},
      {R"({"tokens":["a]b",{"c":["d"]}],"x":[1]})", R"({"tokens":"***","x":[1]})"},
      {"{\"password\":\"a\xff\nb\"}", R"({"password":"***"})"},
      {R"({"s":"{\"token\":1","x":2})", R"({"s":"{\"token\":\"***\"","x":2})"},
      {R"({"token":"cut of)", R"({"token":"***")"},
      {R"({"upload":"https://a.b/c?X-Amz-Signature=d","x":1})",
       R"({"upload":"https://a.b/c?X-Amz-Signature=***","x":1})"},
      {"Authorization: Bearer a.b\r\nHost: c", "Authorization: ***\r\nHost: c"},
      {"https://user:a@b.c:80/d@e", "https://***@b.c:80/d@e"},
      {"api_key=a&apiKey=b&key=c", "api_key=***&apiKey=***&key=c"},
      {"https://a.b/?next=%2Fc%3Ftoken%3Dd%26e%3Df&token=g%26h",
       "https://a.b/?next=%2Fc%3Ftoken%3D***%26e%3Df&token=***"},
      {"no secrets = here", "no secrets = here"},
  };
  for (const auto& [text, masked] : cases) EXPECT_EQ(MaskSecrets(text), masked);
  for (const auto* name :
       {"Authorization", "auth-code", "Set-Cookie", "sso_token", "signed_request", "PIN"}) {
    EXPECT_TRUE(IsSecretName(name)) << name;
  }
  for (const auto* name : {"Content-Type", "network-id", "pings"}) {
    EXPECT_FALSE(IsSecretName(name)) << name;
  }
}

}  // namespace
}  // namespace Qorvel::Core::Net
