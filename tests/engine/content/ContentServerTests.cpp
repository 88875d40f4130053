/*
 * Starts a content server over a temporary folder with one file of 100000 letters and fetches it
 * through an HTTP client, as a status and a body. Faults are set on the server first and are used
 * up by the requests that follow, so each test depends on the order of its calls. The tests also
 * cover ranges, a taken port, slowed transfers and what the server counts.
 */
#include "support/ContentServer.h"
#include "support/StepUntil.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <httplib.h>

using namespace Engine;

namespace {

struct ContentServerTest : testing::Test {
    const TemporaryFolder folder;
    const std::string body = std::string(100000, 'a');
    // Needs folder to be declared above it, as members are made in that order. The file is written
    // only afterwards, when the server already exists.
    ContentServer server{folder.path};

    ContentServerTest() {
        std::filesystem::create_directories(folder / "ui");
        std::ofstream(folder / "ui/login") << body;
    }

    // What arrives, and the status; -1 for a broken transfer.
    std::pair<int, std::string> Get(const std::string& path, const httplib::Headers& headers = {}) const {
        httplib::Client client(server.Url());
        client.set_read_timeout(testPatience);
        const auto result = client.Get(path, headers);
        return result ? std::pair{result->status, result->body} : std::pair{-1, std::string()};
    }
};

TEST_F(ContentServerTest, FilesArriveUnlessAskedOtherwise) {
    EXPECT_EQ(Get("/ui/login?v=1"), (std::pair{200, body}));
    for (const char* path : {"/missing", "/ui", "/ui/../../login", "//etc/passwd"}) EXPECT_EQ(Get(path).first, 404) << path;
    EXPECT_EQ(server.Requests().front(), "/ui/login?v=1");

    server.Fail("ui/login", 503, 2);
    server.Cut("", 5000);
    server.Damage("ui/login");
    // The faults are used up one by one: two requests get 503, the third breaks off, the fourth
    // arrives damaged and the fifth is whole again.
    EXPECT_EQ(Get("/ui/login").first, 503);
    EXPECT_EQ(Get("/ui/login").first, 503);
    EXPECT_EQ(Get("/ui/login").first, -1);
    const std::string damaged = Get("/ui/login").second;
    EXPECT_EQ(std::ranges::count(damaged, 'a'), static_cast<ptrdiff_t>(body.size()) - 1);
    EXPECT_EQ(Get("/ui/login"), (std::pair{200, body}));
}

TEST_F(ContentServerTest, TheRestOfAFileComesAlone) {
    const httplib::Headers most{{"Range", "bytes=10000-"}}, none{{"Range", "bytes=100000-"}};
    EXPECT_EQ(Get("/ui/login", most), (std::pair{206, body.substr(10000)}));
    // 100000 - 10000: what lies before the range is not counted as sent.
    EXPECT_EQ(server.SentBytes(), 90000u);
    // The last byte has the index 99999, so a range from 100000 has nothing to give.
    EXPECT_EQ(Get("/ui/login", none).first, 416);
    EXPECT_EQ(Get("/missing", most).first, 404);
    server.Damage("ui/login");
    EXPECT_NE(Get("/ui/login", most).second, body.substr(10000));
    server.Cut("ui/login", 50000);
    EXPECT_EQ(Get("/ui/login", most).first, -1);
    server.IgnoreRange("ui/login");
    EXPECT_EQ(Get("/ui/login", most), (std::pair{200, body}));
}

TEST_F(ContentServerTest, NoTwoShareAPort) {
    const std::string url = server.Url();
    // The last colon stands before the port; the first one belongs to the scheme.
    EXPECT_THROW(ContentServer(folder.path, std::stoi(url.substr(url.rfind(':') + 1))), std::runtime_error);
}

TEST_F(ContentServerTest, TransfersAreSlowedAndCounted) {
    server.Throttle(500000);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Get("/ui/login").second, body);
    // 100000 bytes at 500000 a second take about 200 ms, so 150 leaves some room.
    EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(150));

    server.Throttle(1); // so that all are under way at once
    std::vector<std::thread> clients;
    for (int i = 0; i < 3; ++i) clients.emplace_back([&] { EXPECT_EQ(Get("/ui/login").second, body); });
    EXPECT_TRUE(StepUntil([&] { return server.MostAtOnce() == 3; }, [] {}));
    // Has to come before the joins, which would otherwise wait for transfers at the lowest speed.
    server.Throttle(0);
    for (std::thread& client : clients) client.join();
}

} // namespace
