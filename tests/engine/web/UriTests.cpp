#include "engine/web/Uri.h"

#include <gtest/gtest.h>

TEST(Uri, KnowsItsParts) {
    const struct {
        const char *text, *host, *query, *fragment;
    } cases[] = {
        {"http://me:pass@play.example:8080/a/b?x=1&y=/#top?", "play.example", "?x=1&y=/", "#top?"},
        {"https://[::1]:80", "[::1]", "", ""},
        {"https://[::1]?q", "[::1]", "?q", ""},
        {"file:///tmp/a", "", "", ""},
        {"a/b?next=http://x", "", "?next=http://x", ""},
    };
    for (const auto& expected : cases) {
        const auto uri = Engine::New<Sys::Uri>(expected.text);
        EXPECT_EQ(uri->GetHost(), expected.host) << expected.text;
        EXPECT_EQ(uri->GetQuery(), expected.query) << expected.text;
        EXPECT_EQ(uri->GetFragment(), expected.fragment) << expected.text;
        EXPECT_TRUE(uri->Equals(*Engine::New<Sys::Uri>(expected.text)));
    }
    EXPECT_EQ(Sys::Uri::EscapeUriString("http://a/\u53F7 1?x=[a]&y=50%"), "http://a/%E5%8F%B7%201?x=[a]&y=50%25");
}
