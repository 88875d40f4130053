/*
 * Tests downloads that outlive interruptions: unfinished bytes wait in a piece beside the target,
 * named after the expected MD5, and a later request goes on from there. The tests plant such
 * pieces or make a local server misbehave, then look at the result, the files left and the number
 * of bytes sent. A request that goes on asks for the last byte of the piece again, which is why
 * many of the counts are one higher than the missing part.
 */
#include "core/files/DownloadHandlerFile.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/web/WebTest.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

using namespace Client;
using Networking::WebRequest;

namespace {

struct DownloadTest : Networking::WebTest {
    // Members are initialised in this order and later ones are made from earlier ones, so the
    // order must stay.
    const TemporaryFolder folder;
    const std::filesystem::path data = folder / "data";
    // The sizes in the tests rest on these 300,000 bytes. Being random, they make a misplaced part
    // show.
    const std::string file = Digest::RandomBytes(300'000), md5 = Hex(Digest::Md5(file));
    const std::filesystem::path piece = data / ("new/map." + md5 + ".part");
    ContentServer server{folder / "server"};

    DownloadTest() {
        Application::Start({.package = folder.path, .data = data});
        FileWriter::Write(folder / "server/map", file);
    }
    // Returns while the request is still under way, so that a test can step, abort or run several
    // at once. Fetch is the one that waits.
    Ref<WebRequest> Start(const std::string& url, int64_t mostBytes = INT64_MAX) const {
        const Ref<WebRequest> request = New<WebRequest>(url);
        request->downloadHandler = New<DownloadHandlerFile>(data / "new/map", md5, mostBytes);
        request->SendWebRequest();
        return request;
    }
    Result Fetch(int64_t mostBytes = INT64_MAX) const {
        const Ref<WebRequest> request = Start(server.Url() + "/map", mostBytes);
        Finish({request});
        return request->GetResult();
    }
    // The whole file is there, and nothing beside it.
    void ExpectFile() {
        // Comparing the whole list also finds a piece left behind. The file is removed at the end
        // so that the next download of the same test starts without it.
        EXPECT_EQ(Files::List(data / "new"), std::vector{data / "new/map"});
        EXPECT_TRUE(Files::Read(data / "new/map") == file);
        std::filesystem::remove(data / "new/map");
    }
};

TEST_F(DownloadTest, ABrokenOneGoesOnWhereItWas) {
    server.Cut("map", 100'000, 2);
    // The first try leaves 100,000 bytes. The second starts at byte 99,999 and gets another
    // 100,000, which makes 199,999.
    for (const size_t size : {100'000, 199'999}) { // the last byte comes again
        EXPECT_EQ(Fetch(), Result::ConnectionError);
        EXPECT_EQ(Files::List(data / "new"), std::vector{piece});
        EXPECT_TRUE(Files::Read(piece) == file.substr(0, size));
    }
    // Neither error pages nor the login page of a network cost anything.
    server.Fail("map", 404, 2);
    // One fetch can take two requests, one for the rest and then one for the whole file, so the
    // server has to fail twice for the fetch to fail.
    EXPECT_EQ(Fetch(), Result::ProtocolError);
    server.Intercept("map", 2);
    EXPECT_EQ(Fetch(), Result::DataProcessingError);

    const Ref<WebRequest> last = Start(server.Url() + "/map");
    Finish({last});
    // The piece survived both failures: 300,000 - 199,999 + 1 = 100,002 bytes are still to come.
    // With the two cut tries that is 300,002 in all, within the bound below.
    EXPECT_LT(last->GetDownloadedBytes(), 100'010u);
    EXPECT_LT(server.SentBytes(), file.size() + 10);
    ExpectFile();
}

TEST_F(DownloadTest, AnAbortedOneTellsHowMuchOfAllIsThere) {
    // Given the hash, FileWriter writes the piece and not the target.
    FileWriter(data / "new/map", md5).Write(file.substr(0, 150'000));
    server.Throttle(300'000);
    Ref<WebRequest> request = Start(server.Url() + "/map");
    ASSERT_TRUE(StepUntil([&] { return request->GetDownloadedBytes() > 0; }, &Web::Step));
    // Progress counts the bytes on disk too, so it is past one half as soon as anything arrives.
    EXPECT_GT(request->GetDownloadProgress(), 0.5f);
    EXPECT_LT(request->GetDownloadProgress(), 1);
    request->Abort();
    const uint64_t size = std::filesystem::file_size(piece);
    // The planted 150,000 bytes count as 149,999, since the last of them was downloaded again.
    EXPECT_EQ(size, 149'999 + request->GetDownloadedBytes());

    // Both want the same target at once. Only one can go on with the piece; the other loads
    // everything, and still a single file remains.
    const Ref<WebRequest> next = Start(server.Url() + "/map"), another = Start(server.Url() + "/map");
    Finish({next, another});
    EXPECT_EQ(next->GetDownloadedBytes(), file.size() - size + 1);
    EXPECT_EQ(another->GetDownloadedBytes(), file.size()) << "the first one has the piece";
    ExpectFile();
}

TEST_F(DownloadTest, PiecesOfAllKindsBecomeTheFile) {
    std::string damaged = file.substr(0, 200'000);
    // One flipped bit far from the end, which only the hash of the finished file can reveal.
    damaged[1000] ^= 1;
    const struct {
        const char* what;
        std::string piece;
        // Bytes the server sends. The damaged piece costs the missing 100,001 and, once the hash
        // fails, the whole file. A complete piece costs just its repeated last byte. One that is
        // too long asks for a range beyond the end and so costs the whole file.
        size_t sent;
        int64_t mostBytes = INT64_MAX;
    } cases[] = {
        {"damaged", damaged, 100'001 + file.size()},
        {"whole", file, 1},
        {"too long", file + "x", file.size()},
        {"longer than allowed", file + "x", file.size(), static_cast<int64_t>(file.size())},
        {"as long as allowed", file, 1, static_cast<int64_t>(file.size())},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        FileWriter(data / "new/map", md5).Write(one.piece);
        // The server's count runs on through all cases, so only the difference tells about this
        // one.
        const size_t before = server.SentBytes();
        EXPECT_EQ(Fetch(one.mostBytes), Result::Success);
        EXPECT_EQ(server.SentBytes() - before, one.sent);
        ExpectFile();
    }
    FileWriter(data / "new/map", Hex(Digest::Md5("another"))).Write("another");
    EXPECT_EQ(Fetch(), Result::Success);
    EXPECT_EQ(Files::List(data / "new").size(), 2u) << "that of another file is left alone";
}

TEST_F(DownloadTest, ServersAnswerRangesAsTheyLike) {
    const WebServer other([&](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/moved") return response.set_redirect(server.Url() + "/map");
        // The header stays and tells below whether a range was asked for.
        const_cast<httplib::Request&>(request).ranges.clear(); // else the library answers as asked
        const bool isRange = request.has_header("Range");
        if (isRange && request.path == "/refused") response.status = 403;
        if (isRange && request.path == "/another") {
            // The piece has 10 bytes, so the request asks from byte 9, and an answer that claims
            // to start at 5 does not fit it.
            response.status = 206;
            response.set_header("Content-Range", "bytes 5-299999/300000");
        }
        // The rest is sent whatever the status says. On the last path of this server that is used
        // without a special case, it comes with 200 as if it was the whole file.
        response.set_content(isRange ? file.substr(9) : file, "application/octet-stream");
    });
    server.IgnoreRange("map");
    for (const std::string& url : {server.Url() + "/map", other.Url("/refused"), other.Url("/another"), other.Url("/rest as if it was all"),
                                   other.Url("/moved"), "file://" + (folder / "server/map").string()}) {
        FileWriter(data / "new/map", md5).Write(file.substr(0, 10));
        const Ref<WebRequest> request = Start(url);
        Finish({request});
        EXPECT_EQ(request->GetResult(), Result::Success) << url << request->GetError();
        ExpectFile();
    }
}

TEST_F(DownloadTest, WhatTheDeviceHasNoRoomForIsNotDownloaded) {
    const WebServer server([](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/all of it") const_cast<httplib::Request&>(request).ranges.clear();
        // Announces 2^60 bytes but hands them out one by one, so the download has to be given up
        // by its announced length.
        response.set_content_provider(size_t{1} << 60, "application/octet-stream", [](size_t, size_t, httplib::DataSink& sink) {
            return sink.write("x", 1); //
        });
    });
    for (const char* path : {"/the rest", "/all of it"}) {
        FileWriter(data / "new/map", md5).Write(file.substr(0, 10));
        const Ref<WebRequest> request = Start(server.Url(path));
        Finish({request});
        EXPECT_EQ(request->GetResult(), Result::DataProcessingError) << path;
        EXPECT_EQ(request->GetDownloadedBytes(), 0u) << path;
        EXPECT_EQ(Files::List(data / "new").size(), 0u) << path << ": others need the room";
    }
}

TEST_F(DownloadTest, NothingStaysOfAnotherFile) {
    FileWriter(data / "new/map", md5).Write("another");
    // Both the request that goes on and the one that starts anew get damaged bytes, hence the two
    // requests counted below.
    server.Damage("map", 2);
    EXPECT_EQ(Fetch(), Result::DataProcessingError);
    EXPECT_EQ(server.Requests().size(), 2u);
    // The damage is used up by now, so it is the limit of 1000 bytes that ends this one.
    EXPECT_EQ(Fetch(1000), Result::ConnectionError) << "too long";
    EXPECT_EQ(Files::List(data / "new").size(), 0u);
}

} // namespace
