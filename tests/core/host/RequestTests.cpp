/*
 * Runs small Lua scripts in a started game against web servers and a line peer in the same
 * process, and judges requests and downloads by what the scripts note, which files lie in the data
 * folder and which errors are told. A test sets up its server first, hands its scripts to `Begin`,
 * often starts the work with `Run`, and then waits with `Until` for certain words. `Notes()` and
 * `Errors()` hand out only what has come since they were last asked, so the fixture gathers the
 * notes in `notes`, where answers may come in any order.
 */
#include "core/host/GameTest.h"

#include "assets/downloads/RuntimeAssetHelper.h"
#include "core/files/MD5.h"
#include "core/host/scripts/FixQuery.h"
#include "core/host/services/ClientRequests.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/profiling/MemoryFigures.h"
#include "engine/web/WebRequest.h"
#include "support/ContentServer.h"
#include "support/LinePeer.h"
#include "support/WebServer.h"

#include <atomic>

using namespace Engine;
using Client::GameRoot;

namespace {

struct RequestTest : GameTest {
    std::string notes;

    // Builds and starts a game with these scripts.
    void Begin(const std::string& scripts) {
        // The two empty functions come first, so a script that defines `GameUpdate` itself
        // replaces the empty one.
        WriteStartUp("function GameUpdate() end function GameLateUpdate() end " + scripts);
        Start();
        Frames(1); // the scripts begin
    }

    // Waits until `end` stands anywhere in what has been noted since the test began. Words that
    // came during an earlier wait count too, so a test may list its answers in another order than
    // that in which they arrive. The assertion leaves only this helper: after a failure the test
    // goes on with its next line, and what it resets at its end is still reset.
    void Until(const std::string& end) {
        const auto isNoted = [&] {
            notes += Notes() + " ";
            return notes.find(end) != notes.npos;
        };
        // The name needs its class, as this `Until` hides the one of the base.
        ASSERT_TRUE(GameTest::Until(isNoted)) << notes;
    }
};

TEST_F(RequestTest, ScriptsAskServersAndGetTextsOrErrors) {
    const WebServer server([](const httplib::Request& request, httplib::Response& response) {
        const std::string piece(1 << 20, 'x');
        // Both providers hold a copy of `piece`, because the server calls them after the handler
        // has returned and its locals are gone.
        const auto endless = [piece](size_t, httplib::DataSink& sink) { return sink.write(piece.data(), piece.size()); };
        // `left` is what is still to be sent. For 70,000,000 bytes that makes 66 pieces of
        // 1,048,576 and a last one of 793,984; without the minimum the answer would grow longer
        // than its header says.
        const auto give = [piece](size_t, size_t left, httplib::DataSink& sink) {
            return sink.write(piece.data(), std::min(left, piece.size()));
        };
        // A chunked answer announces no length, so that it is too long shows only while it
        // arrives. `/long` names its length in the header. The limits below are tried on both.
        if (request.path == "/endless") return response.set_chunked_content_provider("text/plain", endless);
        if (request.path == "/long") return response.set_content_provider(70'000'000, "text/plain", give); // begins at once
        WebServer::Echo(request, response);
        // The status is set after the echo, so the refused answer does have a body. The script for
        // `lost` checks that its text is not that body.
        if (request.path == "/lost") response.status = 404;
    });
    // Two downloads go to `new/file.txt`, and the refused one must leave the file of the other
    // alone. The limits for `/long` lie on both sides of its size: 70000000 still fits, 69999999
    // is one too few. `right` gives its sum in capitals, which must count as the same sum.
    // `Upload` of a file that isn't there returns false at once, and its callback `never` isn't
    // waited for.
    Begin("server = '" + server.Url("") + R"('
        folder = Engine.Application.persistentDataPath
        local function told(name) return function(isGood, text) note(name, tostring(isGood), text) end end
        function ask()
            UtilClient.RequestGet(server .. "/a?b=1", told("get"))
            UtilClient.RequestGet(server .. "/lost", function(isGood, text) note("lost", tostring(isGood), tostring(text:find("body") == nil)) end)
            UtilClient.RequestPost(server .. "/p", "name=a b&x=1", told("post"))
            UtilClient.RequestPostJson(server .. "/j", '{"a":1}', told("json"))
            UtilClient.Download(server .. "/d", folder .. "/new/file.txt", told("download"))
            UtilClient.Download(server .. "/lost", folder .. "/new/file.txt", function(isGood) note("kept", tostring(isGood)) end)
            UtilClient.Download(server .. "/d", "/tmp/elsewhere.txt", told("outside"))
            UtilClient.Download(server .. "/long", folder .. "/new/long", told("long"))
            UtilClient.Download(server .. "/long", folder .. "/least/fits", told("fits"), 70000000)
            UtilClient.Download(server .. "/long", folder .. "/least/announced", told("announced"), 69999999)
            UtilClient.Download(server .. "/endless", folder .. "/least/endless", told("endless"), 70000000)
            UtilClient.Download(server .. "/d", folder .. "/least/right", told("right"), nil, MD52.GetMD5("GET /d body="):upper())
            UtilClient.Download(server .. "/d", folder .. "/least/wrong", told("wrong"), nil, MD52.GetMD5 "GET /e body=")
            note(tostring(UtilClient.Upload(server .. "/u", folder .. "/none", told("never"))))
        end)");
    Run("ask()");
    // The form is escaped as a whole, with its `=` and `&`: four of the 12 characters become three
    // each, which makes the length 20. The JSON goes out as it is, with 7.
    for (const char* answer : {"get true GET /a?b=1 body=", "lost false true",
                               "post true POST /p type=application/x-www-form-urlencoded length=20 body=name%3da%20b%26x%3d1",
                               "json true POST /j type=application/json length=7 body={\"a\":1}", "download true", "kept false",
                               "outside false Exception", "long true", "fits true", "announced false The answer is too long",
                               "endless false The answer is too long", "right true", "wrong false Exception", "false"})
        Until(answer);
    EXPECT_EQ(Files::List(data / "least"), (std::vector{data / "least/fits", data / "least/right"}))
        << "nothing stays of what isn't as it should be";
    EXPECT_EQ(std::filesystem::file_size(data / "new/long"), 70'000'000u) << "too much for an answer, not for a file";
    // The text is that of `/d`, so the 404 for the same path has written nothing here.
    EXPECT_EQ(Files::Read(data / "new/file.txt"), "GET /d body=");
    EXPECT_EQ(Errors().size(), 3u) << "one for the folder, one for the missing file, one for the wrong file";
}

// Lua's collector may come in any frame, and takes what no variable names.
TEST_F(RequestTest, WhatScriptsHaveStartedGoesOnUntilTheGameEnds) {
    // Declared before the server, whose handler refers to it, so that it is destroyed after the
    // server.
    HeldAnswers answers;
    const WebServer server([&](const httplib::Request&, httplib::Response& response) {
        answers.Give(response, std::string(10 << 20, 'x'), "text/plain"); // more than waits in a line that nobody reads
    });
    LinePeer peer;
    // This `GameUpdate` collects garbage in each frame. Neither the two requests nor the line is
    // kept in a variable that outlives its function, so they go on only if the client itself holds
    // them.
    Begin("server, port = '" + server.Url() + "', " + std::to_string(peer.Port()) + R"(
        function ask()
            Engine.WWW.New(server)
            Engine.Networking.WebRequest.Get(server):SendWebRequest()
        end
        function listen()
            local line = NetClient.New()
            line:ListenMessage(function(text) note("heard", text) end)
            line:ListenDisconnect(function() note "cut" end)
            line:Connect("127.0.0.1", port, function() line:StartReceive() end)
        end
        function GameUpdate() collectgarbage() end)");
    Run("ask() listen()");
    ASSERT_TRUE(GameTest::Until([&] { return answers.asked == 2 && peer.IsCalled(); }));
    peer.Accept();
    // Five collections pass while both answers are held back and the line is open. Whatever could
    // be collected is gone before the first byte comes.
    Frames(5);
    answers.LetGo();
    ASSERT_TRUE(GameTest::Until([&] { return answers.sent == 2; }));
    // An answer of 10 MiB gets through whole only if somebody reads it, so this shows that both
    // requests were still alive.
    EXPECT_EQ(answers.whole, 2);
    // A message is its length in four bytes, lowest first, and then its text. The 6 is needed
    // because a string made from the bare literal would end at the first zero, after one byte.
    peer.Send(std::string("\2\0\0\0hi", 6));
    Until("heard hi");
    peer.Close();
    Until("cut");

    // The second line is still open when the game restarts. The restart has to end it, as no
    // script is left that could.
    Run("listen()");
    ASSERT_TRUE(GameTest::Until([&] { return peer.IsCalled(); }));
    peer.Accept();
    Frames(5);
    GameRoot::Instance()->Restart();
    Frames(3);
    EXPECT_EQ(peer.ReceiveAll(), "") << "the line has ended";
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// Servers name the files in the caches. What lies elsewhere is the player's own.
TEST_F(RequestTest, FilesTakeThePlacesOfFoldersInTheCachesAlone) {
    const WebServer server(&WebServer::Echo);
    const std::string folders[] = {"BundleCache", "AssetCache", "Pictures"};
    // Puts a folder where each later step wants a file (`new`, `list`, `old`, and one named like
    // an unfinished piece), and a file, `season`, where the first download needs a folder.
    for (const std::string& parent : folders)
        for (const char* name : {"/new/x", "/new.1.part/x", "/list/x", "/old/x", "/season"}) Write("data/" + parent + name, "");
    // The steps are nested so that they run one after the other: a download below `season`, one
    // onto `new`, then `new` replaces `list`, and `old` is deleted. `pcall` turns a thrown error
    // into false, so one note tells the result of all four.
    Begin("server = '" + server.Url("/d") + R"('
        local function try(act, ...) return tostring((pcall(act, ...))) end
        function load(folder)
            local path = Engine.Application.persistentDataPath .. '/' .. folder
            UtilClient.Download(server, path .. '/season/1/new', function(isBelow)
                UtilClient.Download(server, path .. '/new', function(isGood)
                    note(folder, tostring(isBelow), tostring(isGood), try(Sys.IO.File.Replace, path .. '/new', path .. '/list', ''),
                        try(Sys.IO.File.Delete, path .. '/old'))
                end)
            end)
        end)");
    for (const std::string& parent : folders) Run("load '" + parent + "'");
    for (const char* end : {"BundleCache true true true true", "AssetCache true true true true", "Pictures false false false false"})
        Until(end);
    // `list` was a folder and now holds what was downloaded as `new`.
    EXPECT_EQ(Files::Read(data / "BundleCache/list"), "GET /d body=");
    EXPECT_EQ(Files::List(data / "BundleCache", "*", true).size(), 3u);
    // The five files written above are all still there. Folders aren't counted, or the four of
    // them would make it nine.
    EXPECT_EQ(Files::List(data / "Pictures", "*", true).size(), 5u);
}

TEST_F(RequestTest, ScriptsSendAndGetBytes) {
    const WebServer server(&WebServer::Echo);
    // In Lua `"1\0002"` is three bytes: 1, a zero and 2. The first answer has 54 bytes, fewer than
    // 100, so it is sent once more as it is. The second has 106: 51 before the first body, one
    // more for the second digit of the length, and the 54. That ends the loop, and `request`
    // becomes false, so later frames return at once. `other` asks a port where nobody should
    // answer, to show that a handler given to `New` is kept and that its error is told.
    Begin("server = '" + server.Url("/b") + R"('
        local WebRequest = Engine.Networking.WebRequest
        local request, handler = WebRequest.Put(server, "1\0002"), Engine.Networking.DownloadHandlerScript.New()
        local other = WebRequest.New("http://127.0.0.1:1/", WebRequest.kHttpVerbGET, handler, nil)
        request:SendWebRequest()
        other:SendWebRequest()
        UpdateBeat:Add(function()
            if not request or not request.isDone or not other.isDone then return end
            local data = request.downloadHandler.data
            note(data.Length, tostring(request.error), tostring(other.downloadHandler == handler and other.error ~= nil))
            request = #data < 100 and WebRequest.Put(server, data)
            if request then request:SendWebRequest() else note(data:ToText()) end
        end))");
    // The second answer repeats the first, which began with PUT, so these words come only after
    // both rounds.
    Until("body=PUT");
    EXPECT_NE(notes.find("54 nil true"), notes.npos) << notes;
}

TEST_F(RequestTest, ScriptsKeepWhatARequestHasBrought) {
    const WebServer server(&WebServer::Echo);
    // Nothing can be written before the request is done. Afterwards a plain path works, while one
    // below the file `now`, one outside the data folder and a missing request give false.
    // `isAsked` keeps the later frames from doing it all again. `stopped` is ended as soon as it
    // has begun and must leave no file.
    Begin("server = '" + server.Url("/b") + R"('
        local folder = Engine.Application.persistentDataPath
        local request = Engine.Networking.WebRequest.Get(server)
        local function try(path, from) return tostring(RuntimeAssetHelper.TryWriteWebRequestData(path, from)) end
        local function slowly(name, slice)
            return RuntimeAssetHelper.TryWriteWebRequestDataByStream(folder .. "/kept/" .. name, request,
                function(isGood) note(name, tostring(isGood)) end, slice)
        end
        note("early", try(folder .. "/kept/early", request))
        request:SendWebRequest()
        UpdateBeat:Add(function()
            if not request.isDone or isAsked then return end
            isAsked = true
            note("now", try(folder .. "/kept/now", request), try(folder .. "/kept/now/below", request),
                try("/tmp/elsewhere.txt", request), try(folder .. "/kept/none", nil))
            slowly("stopped", 1):Stop()
            slowly("now/below", 4)
            slowly("slow", 4)
        end))");
    Until("slow true");
    EXPECT_NE(notes.find("early false"), notes.npos) << notes;
    EXPECT_NE(notes.find("now true false false false"), notes.npos) << notes;
    EXPECT_NE(notes.find("now/below false"), notes.npos) << notes;
    EXPECT_EQ(Files::List(data / "kept"), (std::vector{data / "kept/now", data / "kept/slow"}));
    for (const char* name : {"now", "slow"}) EXPECT_EQ(Files::Read(data / "kept" / name), "GET /b body=");
    EXPECT_EQ(Errors().size(), 1u) << "the slow one tells why";

    using Client::RuntimeAssetHelper;
    // Unlike the `Try` form, which returns false for this path, this one throws.
    EXPECT_THROW(RuntimeAssetHelper::WriteWebRequestData(data / "kept/now/below", nullptr), std::exception);
    // Without a request the file is still written, only empty, so what it held before is lost.
    RuntimeAssetHelper::WriteWebRequestData(data / "kept/now", nullptr);
    EXPECT_EQ(Files::Read(data / "kept/now"), "");
    // The second `now` is already gone, and deleting it again must neither throw nor be told as an
    // error.
    for (const char* name : {"now", "now", ""}) RuntimeAssetHelper::DeleteFile(data / "kept" / name);
    EXPECT_EQ(Files::List(data / "kept"), std::vector{data / "kept/slow"});
    Run("RuntimeAssetHelper.DeleteDirectory(Engine.Application.persistentDataPath .. '/kept')");
    EXPECT_FALSE(std::filesystem::exists(data / "kept"));
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// The server cuts two files, damages one and refuses one; scripts try again until each has the sum that it is named after.
TEST_F(RequestTest, ScriptsDownloadIntoFilesThatAppearComplete) {
    const std::filesystem::path source = folder / "files";
    std::vector<std::string> names;
    for (int i = 0; i < 5; ++i) {
        // The files differ in size and in letter, from 100,000 times a to 104,000 times e, so each
        // has its own sum and its own size to be noted by.
        const std::string bytes(100000 + 1000 * static_cast<size_t>(i), static_cast<char>('a' + i));
        names.push_back(std::to_string(Client::MD5::GetMD5FromString(bytes)));
        FileWriter::Write(source / names.back(), bytes);
    }
    ContentServer server(source);
    server.Throttle(2'000'000);
    // Both cuts lie before the end: 30,000 of 100,000 bytes and 99,999 of 101,000. The faults must
    // not last, as the tries that follow are expected to succeed.
    server.Cut(names[0], 30000);
    server.Cut(names[1], 99999);
    server.Damage(names[2]);
    server.Fail(names[3], 500);
    // Four downloads share the buffers made here. When one ends, its callback compares the file's
    // sum with its name, and on a mismatch deletes the file and loads it again. `active` holds the
    // requests until they are done, and is walked from its end because `table.remove` moves up
    // what comes after. The size is also given as the number that the callback receives, which
    // tells the notes apart.
    Begin("server = '" + server.Url() + R"('
        DownloadBufferMgr.CreateBuffer(65536)
        DownloadBufferMgr.CreateBuffer(4096)
        DownloadBufferMgr.MinWriteSize = 16384
        local folder, active = Engine.Application.persistentDataPath .. "/loads/", {}
        function load(name, size)
            local request = Engine.Networking.WebRequest.Get(server .. "/" .. name)
            request.downloadHandler = DownloadHandlerBundle.New(folder .. name, size, function(isGood, number)
                if isGood and tostring(MD5.GetMD5FromFile(folder .. name)) == name then return note("done" .. number) end
                Sys.IO.File.Delete(folder .. name)
                note("again" .. number)
                load(name, size)
            end, size)
            request:SendWebRequest()
            active[#active + 1] = request
        end
        UpdateBeat:Add(function()
            for i = #active, 1, -1 do
                local request = active[i]
                if request.isDone then
                    table.remove(active, i)
                    request.downloadHandler:OnDestroy()
                    request:Dispose()
                end
            end
        end))");
    const int64_t before = MemoryFigures::TotalReserved();
    // The largest size that fits in 32 signed bits. Reserved at once it would go far beyond the
    // 100 MiB allowed below.
    Run("DownloadBufferMgr.CreateBuffer(2147483647)");
    EXPECT_LT(MemoryFigures::TotalReserved(), before + (100 << 20)) << "a buffer takes its memory as data come";
    for (size_t i = 0; i < 4; ++i) Run("load('" + names[i] + "', " + std::to_string(100000 + 1000 * i) + ")");
    for (const char* number : {"100000", "101000", "102000", "103000"}) Until(std::string("done") + number);
    // Each of the four had a fault, so each must have been tried again at least once before it was
    // done.
    for (const char* number : {"100000", "101000", "102000", "103000"}) EXPECT_NE(notes.find(std::string("again") + number), notes.npos);
    EXPECT_EQ(Files::List(data / "loads").size(), 4u);

    // Slower, so that the fifth file can be seen while it is still incomplete.
    server.Throttle(20'000);
    Run("load('" + names[4] + "', 104000)");
    EXPECT_TRUE(GameTest::Until([&] { return Files::List(data / "loads").size() == 5; })) << "a part of the fifth";
    End(); // as if it was killed
    EXPECT_EQ(Files::List(data / "loads").size(), 4u);
}

TEST_F(RequestTest, ADownloadGoesOnAfterARestart) {
    // Random bytes, so that a piece joined at the wrong place can't look like the right one.
    const std::string file = Digest::RandomBytes(2'000'000), md5 = Hex(Digest::Md5(file));
    FileWriter::Write(folder / "files/map", file);
    ContentServer server(folder / "files");
    server.Throttle(1'000'000);
    // The download stands in the start-up script, so the restarted game asks for the same file
    // with the same sum again. The piece bears that sum in its name, by which the new game can
    // find it.
    Begin("UtilClient.Download('" + server.Url() + "/map', Engine.Application.persistentDataPath .. '/map', function(isGood) " +
          "note('loaded', tostring(isGood)) end, nil, '" + md5 + "')");
    const std::filesystem::path piece = data / ("map." + md5 + ".part");
    // More than a quarter has to be on disk before the restart, or line for line there would be
    // little to go on from. `file_size` throws for a missing file, so the piece must be there from
    // the first look on.
    EXPECT_TRUE(GameTest::Until([&] { return std::filesystem::file_size(piece) > 500'000; }));
    Client::GameRoot::Instance()->Restart();
    Until("loaded true");
    // Compared as a truth, so that a mismatch doesn't print two million bytes.
    EXPECT_TRUE(Files::Read(data / "map") == file);
    // At most 2,200,000 bytes may be sent. Beginning anew after the first 500,000 would take at
    // least 2,500,000.
    EXPECT_LT(server.SentBytes(), file.size() + 200'000) << "no more twice than what was on the way";
}

TEST_F(RequestTest, AnswersWithoutEndAreGivenUp) {
    const WebServer server([](const httplib::Request& request, httplib::Response& response) {
        const bool trickles = request.path == "/trickle";
        if (request.path == "/lost") response.status = 404;
        // `/trickle` gives one byte each tenth of a second and so never falls silent, but is far
        // too slow. The other paths give 100,000 bytes at a time. None of them ends by itself, not
        // even the 404.
        response.set_chunked_content_provider("text/plain", [trickles](size_t, httplib::DataSink& sink) {
            if (trickles) std::this_thread::sleep_for(std::chrono::milliseconds(100));
            const std::string piece(trickles ? 1 : 100'000, 'x');
            return sink.write(piece.data(), piece.size());
        });
    });
    // Shared by the whole process, so it is put back to 60 at the end; later tests would otherwise
    // give up after 2.
    Networking::Transfer::patience = 2;
    // `patient` and `flood` are globals, as they are asked for their state after the others have
    // ended. `flood` expects 1,000,000 bytes from an answer without end and has to stop by itself.
    Begin("server, folder = '" + server.Url("") + R"(', Engine.Application.persistentDataPath
        local function told(name) return function(isGood, text) note(name, tostring(isGood), text) end end
        patient = Engine.Networking.WebRequest.Get(server .. "/trickle")
        patient:SendWebRequest()
        UtilClient.RequestGet(server .. "/trickle", told "get")
        UtilClient.Download(server .. "/trickle", folder .. "/download", told "download")
        UtilClient.Download(server .. "/lost", folder .. "/lost", told "lost")
        flood = Engine.Networking.WebRequest.Get(server .. "/flood")
        flood.downloadHandler = DownloadHandlerBundle.New(folder .. "/flood", 1000000, told "flood", 7)
        flood:SendWebRequest()
        UpdateBeat:Add(function() if flood.isDone then flood.downloadHandler:OnDestroy() end end))");
    for (const char* end :
         {"get false Operation too slow", "download false Operation too slow", "lost false HTTP/1.1 404 Not Found", "flood false 7"})
        Until(end);
    // The plain request to `/trickle` still runs, although those made through `UtilClient` have
    // given up on the same path. The flood was stopped before three times its expected size had
    // come.
    Run("note(tostring(patient.isDone), tostring(flood.downloadedBytes < 3000000))");
    EXPECT_EQ(Notes(), "false true");
    Networking::Transfer::patience = 60;
}

// The first server fails, the next one answers like the login page of a foreign network, the third knows of a fix.
TEST_F(RequestTest, TheFixQueryGoesOnUntilAServerAnswersAndRunsOnlySignedFixes) {
    const std::string code = "note('fixed', QueryData ~= nil and 'knowing why')", key = Digest::RandomBytes(32);
    // The signature stands in a first line that Lua takes for a comment, so the whole still runs
    // as a script. It covers only the code after the line break.
    const std::string fix = "--" + Base64::Encode(Digest::Sign(key, code)) + "\n" + code;
    // The port is known only once the server runs. The handler refers to this variable, which is
    // filled before the first request.
    std::string url;
    const WebServer server([&](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/first") response.status = 503;
        if (request.path == "/second") response.set_content("<html>Please log in</html>", "text/html");
        if (request.path == "/third") {
            EXPECT_EQ(request.get_param_value("os"), "android");
            response.set_content(R"({"param_list": {"update_url": ")" + url + R"(", "switch_list": {"open_fix": true}}})",
                                 "application/json");
        }
        if (request.path == "/fixcode.lua") response.set_content(fix, "text/plain");
    });
    url = server.Url("");
    const std::string publicKey = Digest::PublicKey(key);
    // Has to be set before `Begin`, which starts the game with these settings.
    settings = {"fixQueryUrl=" + url + "/first", "fixKey=" + Hex(std::as_bytes(std::span(publicKey)))};
    Begin("");
    PlayerPrefs::SetString("client_save_init_urls", url + "/second|" + url + "/third");
    using Client::FixQuery;
    // `FixQuery::Send` does so once a process, which other tests may have used up.
    Client::ClientRequests::Get(FixQuery::GetFixQueryUrl(), &FixQuery::OnFixRequestCallback);
    Until("fixed knowing why");
    // Servers that fail or answer with something else are no errors as long as a later one
    // answers.
    EXPECT_EQ(Errors(), std::vector<std::string>());

    // The last bracket becomes a blank, so the signature no longer fits the code. The call after
    // it passes the code without a signature line. Neither may run, and each is told as one error.
    std::string altered = fix;
    altered.back() = ' ';
    FixQuery::OnFixCodeCallback(true, altered, "");
    FixQuery::OnFixCodeCallback(true, code, "");
    EXPECT_EQ(Notes(), "");
    EXPECT_EQ(Errors().size(), 2u);
}

} // namespace
