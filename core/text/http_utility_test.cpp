/*
 * Compares escaped texts letter by letter with what is expected and reads them back, then does the
 * same for queries and checks which addresses a browser may open. Broken escapes and unknown
 * references are among the inputs, because the decoders must pass them on as written.
 */
#include "core/text/http_utility.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Qorvel::Core::Util {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(HttpUtility, WritesAddressesAndReadsThemBack) {
  const std::string text = "a b&c=é/😀~!";
  EXPECT_EQ(HttpUtility::UrlEncode(text), "a+b%26c%3d%c3%a9%2f%f0%9f%98%80%7e!");
  // The face is U+1F600. Less 0x10000 that is 0xF600, whose upper ten bits, 0x3D, give d83d and
  // whose lower ten, 0x200, give de00.
  EXPECT_EQ(HttpUtility::UrlEncodeUnicode(text), "a+b%26c%3d%u00e9%2f%ud83d%ude00%7e!");
  EXPECT_EQ(HttpUtility::UrlPathEncode("/a b/é?c d"), "/a%20b/%c3%a9?c d");
  EXPECT_EQ(HttpUtility::UrlSegmentEncode("a/b?+c@d.e"), "a%2fb%3f+c@d.e");
  EXPECT_EQ(HttpUtility::UrlDecode(HttpUtility::UrlEncode(text)), text);
  EXPECT_EQ(HttpUtility::UrlDecode(HttpUtility::UrlEncodeUnicode(text)), text);
  EXPECT_EQ(HttpUtility::UrlDecode("100%, %4, %u12, %"), "100%, %4, %u12, %");
}

TEST(HttpUtility, WritesPagesAndReadsThemBack) {
  EXPECT_EQ(HttpUtility::HtmlEncode("<a b=\"c\">&'é"), "&lt;a b=&quot;c&quot;&gt;&amp;&#39;é");
  EXPECT_EQ(HttpUtility::HtmlAttributeEncode("a>\"b\""), "a>&quot;b&quot;");
  EXPECT_EQ(HttpUtility::HtmlDecode("&lt;&eacute;&thetasym;&#39;&#x1F600;&nobody;&;&#1114112;& &"),
            "<éϑ'😀&nobody;&;&#1114112;& &");
  EXPECT_EQ(HttpUtility::JavaScriptStringEncode("it", true), "\"it\"");
  EXPECT_EQ(HttpUtility::JavaScriptStringEncode("</script>\"it's\"\n"),
            R"(\u003c/script\u003e\"it\u0027s\"\n)");
}

TEST(HttpUtility, ReadsQueries) {
  // "&amp;" turns into "&" before the split and separates; "%26" does so after it and stays in the
  // value.
  const auto query = HttpUtility::ParseQueryString("?a+b=1%262&amp;c==x&alone");
  EXPECT_THAT(query, ElementsAre(Pair("a b", "1&2"), Pair("c", "=x"), Pair("", "alone")));
  EXPECT_EQ(HttpUtility::ToQueryString(query), "a+b=1%262&c=%3dx&=alone");
}

TEST(UriUtils, ReadsAndExtendsQueriesAsTheyAre) {
  // Here ";" separates as well, the empty part between "&&" is dropped, "%20" stays encoded and
  // the fragment is cut off.
  EXPECT_THAT(*UriUtils::GetQueryInfoList("https://host/path?a=1;b&&c=x=y%20#d=2"),
              ElementsAre(Pair("a", "1"), Pair("b", ""), Pair("c", "x=y%20")));
  EXPECT_THAT(*UriUtils::GetQueryInfoList("https://host"), ElementsAre());
  // An address without a host gives no list at all, unlike one that merely has no query.
  EXPECT_EQ(UriUtils::GetQueryInfoList("/path?a=1"), std::nullopt);

  // The query has to go before the fragment.
  EXPECT_EQ(UriUtils::AddQueryInfoList("https://host/#top", {{"a", "1"}, {"b", ""}}),
            "https://host/?a=1&b=#top");
  EXPECT_EQ(UriUtils::AddQueryInfoList("https://host/?x=0", {{"a", "1"}}), "https://host/?x=0&a=1");
  EXPECT_EQ(UriUtils::AddQueryInfoList("https://host/", {}), "https://host/");
}

TEST(UriUtils, KnowsWhatABrowserMayOpen) {
  for (const char* address : {"https://host", "HTTP://host:80/terms?page=1#top", "http://h"}) {
    EXPECT_TRUE(UriUtils::IsWebAddress(address)) << address;
  }
  // Refused for a missing host, a different or missing scheme, or a space or line break.
  for (const char* other :
       {"", "https://", "https:///terms", "file:///etc/passwd", "host/terms", "javascript:alert(1)",
        "--help", "https://host/a b", "https://host\n"}) {
    EXPECT_FALSE(UriUtils::IsWebAddress(other)) << other;
  }
}

}  // namespace
}  // namespace Qorvel::Core::Util
