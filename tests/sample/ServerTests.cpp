/*
 * Tests how the client logs in, loses its line and comes back. Where the server's answers matter
 * word for word, `HandServer` lets the test speak them itself; elsewhere a `GameServer` answers,
 * in two tests with a limit after which its line breaks. Other players are further copies of the
 * Lua module `game.net` in the same game. Much is learnt from the log, where logins, chat and the
 * scripts' own "[test]" messages are counted. The last test plays half an hour of game time and
 * watches for lost answers and growing memory.
 */
#include "sample/Play.h"

#include "core/SRPScheduler.h"
#include "core/host/GameRoot.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/text/Text.h"
#include "engine/web/Socket.h"
#include "net/NetClient.h"
#include "render/atmosphere/day/DayNightStartup.h"
#include "script/State.h"
#include "support/GameServer.h"
#include "support/LinePeer.h"
#include "world/cameras/CameraFollow.h"

#include <gtest/gtest.h>

#include <chrono>
#include <malloc.h>
#include <thread>

using Client::GameRoot;
using SrpEngine::Modules::NetFrame;

namespace {

// Until the player has logged in so many times.
bool IsHere(Play& play, size_t times) {
    // The count must be exact and the log goes on through reconnects and restarts. A login too
    // many therefore fails the test as surely as one too few: the number is passed and `Until`
    // gives up.
    return play.Until([&] { return play.Log("[login]Li is here").size() == times; });
}
// True once the words have come back as chat. The log is searched by its beginning and must hold
// one such message, so a text may not be used twice in a test, nor begin another: after "one
// more", "one" would be found twice.
bool Says(Play& play, const std::string& text) {
    GameRoot::Instance()->ExecuteGm("/cmd say " + text);
    return play.Until([&] { return play.Log("[chat]Li: " + text).size() == 1; });
}

// Pictures take most of the time.
void DrawNothing(Play& play) {
    // The wait comes first, as a camera that appears later would draw again. Each turn of the loop
    // switches off the camera that `Main` returns, until there is none. A failed `ASSERT_TRUE`
    // leaves only this function, not the test that called it.
    ASSERT_TRUE(play.Until([] { return !Play::Log("[field]entered").empty() && Engine::SceneObject::Find("Li"); }));
    while (Engine::Camera* camera = Engine::Camera::Main()) camera->SetEnabled(false);
}

// A game server that says only what the test wants.
class HandServer {
public:
    static constexpr char login = 1, move = 2, say = 3; // messages

    std::string Address() const { return "127.0.0.1:" + std::to_string(peer.Port()); }
    // The five frames give the client time to notice that it is connected and to send its first
    // messages.
    bool IsCalledBy(Play& play) {
        const bool isCalled = play.Until([this] { return peer.IsCalled(); });
        if (isCalled) peer.Accept();
        play.Frames(5);
        return isCalled;
    }
    // The content of the next message of this kind, or "".
    std::string Hear(char message) {
        // Four bytes tell the size of the payload after them. A payload that begins with two 0xFF
        // bytes brings the key, from its fifth byte on, and is not scrambled; the others are, and
        // hold the kind, one more byte and the content. Messages of another kind are read and
        // dropped, so they cannot be asked for afterwards. Fewer than four bytes end the search.
        for (std::string prefix; prefix = peer.Receive(4), prefix.size() == 4;) {
            const std::string payload = peer.Receive(NetFrame::PayloadSize(std::as_bytes(std::span(prefix))));
            if (payload.starts_with("\xFF\xFF"))
                key = payload.substr(4);
            else if (const std::string plain = Scramble(payload); plain[0] == message)
                return plain.substr(2);
        }
        return "";
    }
    // Needs a key, so `Hear` must have met one before: `Scramble` divides by its length. The
    // braces make a string of two characters, the kind and a zero byte; round brackets would mean
    // a count and a character.
    void Tell(char message, const std::string& content) {
        const std::string payload = Scramble(std::string{message, 0} + content);
        std::vector<std::byte> frame;
        NetFrame::Append(frame, std::as_bytes(std::span(payload)));
        peer.Send({reinterpret_cast<const char*>(frame.data()), frame.size()});
    }
    void Cut() { peer.Cut(); }
    void Close() { peer.Close(); } // what it has told still arrives

private:
    LinePeer peer;
    std::string key;

    // XOR with the key, repeated along the payload and begun anew for each message. Doing it twice
    // restores the text, since x ^ k ^ k is x.
    std::string Scramble(std::string payload) const { // there and back
        for (size_t i = 0; i < payload.size(); ++i) payload[i] = static_cast<char>(payload[i] ^ key[i % key.size()]);
        return payload;
    }
};

} // namespace

// The answer to a login says how many of the player's words the server has heard, ever. From that
// number the client works out which words were lost with the line and says only those again.
TEST(Sample, ASilentServerIsCalledAgainAndLostWordsAreSaidOnceMore) {
    HandServer server;
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(server.IsCalledBy(play));
    const float called = Engine::Time::GetTime();
    DrawNothing(play);
    ASSERT_TRUE(server.IsCalledBy(play)) << "as it has not answered the login";
    // The unanswered login is given up after about 20 seconds of the game's clock, and the client
    // calls anew.
    EXPECT_NEAR(Engine::Time::GetTime() - called, 20, 1);

    // The login must be heard before it is answered, as `Hear` also picks up the key that `Tell`
    // needs.
    const auto logIn = [&](size_t times, int wordsHeard) {
        server.Hear(HandServer::login);
        server.Tell(HandServer::login, R"({"name":"Li","heard":)" + std::to_string(wordsHeard) + "}");
        return IsHere(play, times);
    };
    const auto say = [&](const std::string& text) {
        GameRoot::Instance()->ExecuteGm("/cmd say " + text);
        play.Frames(3);
    };
    ASSERT_TRUE(logIn(1, 7)); // he has played before
    say("heard");
    say("lost");
    server.Tell(HandServer::say, R"({"name":"Li","text":"heard"})");
    ASSERT_TRUE(play.Until([&] { return play.Log("[chat]Li: heard").size() == 1; }));
    server.Cut();
    ASSERT_TRUE(server.IsCalledBy(play));
    // He had 7 before, and 8 means that "heard" arrived but "lost" did not, so "lost" alone is
    // sent again.
    ASSERT_TRUE(logIn(2, 8));
    play.Frames(3);
    EXPECT_EQ(server.Hear(HandServer::say), R"({"text":"lost"})");
    say("heard at last");
    // The line goes before the server has repeated the words to him, so the client cannot know yet
    // whether they arrived.
    server.Cut();
    ASSERT_TRUE(server.IsCalledBy(play));
    // 8, then "lost" and "heard at last" make 10: all has arrived. The client has to show the last
    // words itself, once, without sending them again.
    ASSERT_TRUE(logIn(3, 10));
    EXPECT_EQ(play.Log("[chat]Li: heard at last").size(), 1u) << "the answer was lost";
    say("new");
    // `Hear` returns the first words on this line, so anything said again would turn up here in
    // place of "new".
    EXPECT_EQ(server.Hear(HandServer::say), R"({"text":"new"})") << "nothing is said a third time, or though it was heard";

    // The line ends while much of what it told waits.
    for (int i = 0; i < 40; ++i) server.Tell(HandServer::move, R"({"name":"Mo","x":1,"z":2})");
    // This is the last of 41 messages told before the end. It shows that the client reads what has
    // arrived before it treats the line as lost.
    server.Tell(HandServer::say, R"({"name":"Mo","text":"I must go"})");
    server.Close();
    EXPECT_TRUE(play.Until([&] { return play.Log("[chat]Mo: I must go").size() == 1; }));
    play.Frames(10);
    EXPECT_FALSE(Engine::SceneObject::Find("Mo")) << "nobody would tell that he leaves";
}

TEST(Sample, ThePlayerIsBackAfterTheLineBroke) {
    const GameServer server(6); // a key, the login, the hero's place and looks, two words
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(IsHere(play, 1));
    ASSERT_TRUE(play.Until([] { return Engine::SceneObject::Find("Li"); }));
    play.Frames(2);
    // Two scripts now fail on purpose, one when the connection changes and one in its update. The
    // return must work in spite of them, and the check at the end lets their errors pass.
    play.Run("require 'game.net'.changed:Add(function() error 'a careless listener' end)");
    play.Run("require 'game.layout'.Update = function() error 'a careless part' end");
    EXPECT_TRUE(Says(play, "one"));
    EXPECT_TRUE(Says(play, "two"));
    const float lost = Engine::Time::GetTime();
    ASSERT_TRUE(IsHere(play, 2));
    // The time is the game's, taken from the moment the last words came back.
    EXPECT_GE(Engine::Time::GetTime() - lost, 1.9f) << "the server has a moment's rest";
    EXPECT_TRUE(Says(play, "back"));
    for (const std::string& error : play.Errors())
        EXPECT_TRUE(error.starts_with("Socket receive: ") || error.find("careless") != error.npos) << error;
}

// Whatever the clock of his device says, and wherever they have turned while he was away.
TEST(Sample, WhoLogsInSeesTheHourAndTheOthersAsAllDo) {
    const GameServer server;
    Play play("", server.Address());
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    // Puts the device's clock 200 seconds ahead. A client that trusted it would be wrong by 200
    // seconds of a day of 480, far beyond the 10 allowed below.
    Play::Run("local time = os.time function os.time() return time() + 200 end");
    play.Enter("Li");
    ASSERT_TRUE(IsHere(play, 1));
    play.Frames(2);
    const auto day = Engine::FindObjectOfType<SrpEngine::Lightmap::DayNightStartup>();
    // The day is a circle of 480 seconds, and `remainder` gives the shorter way round: 478 against
    // 3 differs by 475, which becomes -5.
    EXPECT_NEAR(std::remainder(day->dayNightTime - static_cast<double>(std::time(nullptr) % 480), 480), 0, 10);

    // With its entry in `package.loaded` removed, `require` runs the module again and returns a
    // second client with a state of its own. The first is put back at once, so that the game's
    // scripts go on finding theirs.
    Play::Run(R"(
        local own = require "game.net"
        package.loaded["game.net"] = nil
        mo = require "game.net" -- another client
        package.loaded["game.net"] = own
        Engine.PlayerPrefs.SetString("secret", "of Mo")
        mo.changed:Add(function() mo.Send("move", {x = 3, z = -3, toX = 2, toZ = -3}) end)
        mo.Login("127.0.0.1", )" +
              server.Port() + R"(, "Mo"))");
    const auto isSeen = [] { return Engine::SceneObject::Find("Mo") != nullptr; };
    for (const int time : {1, 2}) {
        ASSERT_TRUE(play.Until(isSeen));
        const Engine::Transform& figure = *Engine::SceneObject::Find("Mo")->transform;
        // Mo goes from x = 3 to x = 2 at the same z, so he has to look along -x. In the second
        // round Li has just reconnected, and must be shown the same.
        EXPECT_TRUE(play.Until([&] { return Engine::Maths::Angle(figure.GetForward(), {-1, 0, 0}) < 5; })) << time;
        if (time == 1) Play::Run("require('game.net').Reconnect()");
        play.Frames(2);
    }
}

// A name belongs to whoever holds its secret. Another secret is refused, while the same one takes
// the name over from the line that had it.
TEST(Sample, ANameHasOnePlayer) {
    const GameServer server;
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(IsHere(play, 1));
    ASSERT_TRUE(play.Until([] { return Engine::SceneObject::Find("Li") && !Play::Log("[field]entered").empty(); }));
    // Each `Call` is another client of the same server.
    Play::Run(Engine::Format(R"(
        local own = require "game.net"
        own.on.leave:Add(function(message) print_log("[test]" .. message.name .. " leaves") end)
        function Call(name, secret)
            package.loaded["game.net"] = nil
            local net = require "game.net"
            package.loaded["game.net"] = own
            net.on.login:Add(function(message)
                local hero = require("game.hero").GetFigure()
                if not hero then return end
                local x, z = hero:GetPlace()
                local isApart = math.abs(message.x - x) + math.abs(message.z - z) > 0.5 and NavMeshFindWay.FindWay(x, z, message.x, message.z, 0)
                print_log("[test]" .. name .. (isApart and " begins beside Li" or " begins inside Li"))
            end)
            net.on.refuse:Add(function()
                net.Leave()
                print_log("[test]" .. name .. " is refused")
            end)
            Engine.PlayerPrefs.SetString("secret", secret)
            net.Login("127.0.0.1", {0}, name)
            return net
        end)",
                             server.Address().substr(10)));
    // Waits for an exact number of such messages. Where one has been printed before, `times` must
    // include it.
    const auto logs = [&](const std::string& text, size_t times = 1) {
        return play.Until([&] { return play.Log("[test]" + text).size() == times; });
    };
    // `Call` overwrites the stored secret, so Li's own is kept in `lis` for the end of the test.
    Play::Run("lis = Engine.PlayerPrefs.GetString('secret', '') Call('Li', 'of somebody else')");
    EXPECT_TRUE(logs("Li is refused"));
    EXPECT_TRUE(Says(play, "I am still here"));

    // "Beside" needs more than 0.5 between the two, as the sum of the distances in x and z, and a
    // way from one to the other.
    Play::Run("first = Call('Mo', 'of Mo')");
    EXPECT_TRUE(logs("Mo begins beside Li"));
    Play::Run("second = Call('Mo', 'of Mo')");
    EXPECT_TRUE(logs("Mo is refused")) << "his first line";
    EXPECT_TRUE(logs("Mo begins beside Li", 2));
    Play::Run("second.Send('say', {text = 'by the second line'})");
    EXPECT_TRUE(play.Until([&] { return play.Log("[chat]Mo: by the second line").size() == 1; }));
    // The first line is gone but Mo is not, so the others must not be told that he leaves until
    // his second line does.
    EXPECT_EQ(play.Log("[test]Mo leaves").size(), 0u);
    Play::Run("second.Leave()");
    EXPECT_TRUE(logs("Mo leaves"));

    // Now a second client comes with Li's own secret. It takes the name, and the player is sent
    // back to the login screen with the reason.
    Play::Run("Call('Li', lis)");
    EXPECT_TRUE(play.Until([] { return Play::At("Login/Window").IsActiveInHierarchy(); }));
    EXPECT_EQ(Play::At("Login/Window/Trouble").GetComponent<Engine::UI::Text>()->GetText(), "已经有人用这个名字在村里了");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WhoCannotBeHadAtFirstComesLater) {
    const GameServer server;
    Play play("", server.Address());
    Engine::Screen::SetResolution(320, 180); // which is quicker
    for (const char* figure : {"1201001", "231000"})
        play.contentServer->Fail(Engine::Format("actors/role/{0}_prefab", figure), 503, 6); // longer than scripts are patient with a bundle
    play.Enter("Mo");
    Play::Run("hud = require 'game.hud' hud.Leave() hud.Open 'Li' require('game.net').Login('127.0.0.1', " + server.Port() +
              ", 'Li')"); // he takes another name before his figure is there
    // Keeps the latest message about Ada in the global `told`, to be compared with her figure once
    // that has been loaded.
    Play::Run("require('game.net').on.move:Add(function(message) if message.name == 'Ada' then told = message end end)");
    // Makes a condition for a name: given to `Until` as it is, or called at once with a second
    // pair of brackets.
    const auto isThere = [](const char* name) { return [name] { return Engine::SceneObject::Find(name) != nullptr; }; };
    ASSERT_TRUE(play.Until(isThere("Ada")));
    Play::Run("local x, z = Engine.SceneObject.Find('Ada').transform.position.x, Engine.SceneObject.Find('Ada').transform.position.z "
              "print_log('[test]' .. math.abs(x - told.x) + math.abs(z - told.z))");
    // `substr(6)` cuts off "[test]" and leaves the distance, again the sum of x and z.
    EXPECT_LT(std::stof(play.Log("[test]").at(0).substr(6)), 1) << "where she was when her figure was asked for";
    ASSERT_TRUE(play.Until([&] { return isThere("Li")() && Play::IsFieldThere(); }));
    play.Frames(2);
    // Mo's figure was still being loaded when the name changed. It must not appear late, nor keep
    // the camera that belongs to Li.
    EXPECT_FALSE(isThere("Mo")());
    EXPECT_EQ(Engine::FindObjectOfType<Client::CameraFollow>()->GetTarget(), Engine::SceneObject::Find("Li")->transform);
}

// If a restart left the old client alive, its login would be one too many, which the exact count
// in this round or the next would not accept.
TEST(Sample, EachRestartLogsInOnce) {
    const GameServer server;
    Play play("", server.Address());
    for (size_t times = 1; times <= 3; ++times) {
        play.Enter("Li");
        ASSERT_TRUE(IsHere(play, times));
        GameRoot::Instance()->ExecuteGm("/cmd restart");
        play.Frames(12);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// 100 messages a second on a line that breaks every few seconds.
TEST(Sample, HalfAnHourOfPlayOnABadLine) {
    const GameServer server(500);
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(IsHere(play, 1));
    DrawNothing(play); // the field is there: what is loaded later would count as a leak
    constexpr int framesPerSecond = 10;
    Engine::Time::captureFramerate = framesPerSecond;
    Script::State& scripts = *GameRoot::Instance()->GetLuaState();
    // Each step carries its number as x, so an answer must be one more than the last. After a
    // reconnect `last` jumps to `sent`, as answers lost with the old line are no gap. `Send` can
    // fail while there is no line, and such a step is not counted and its number is used again.
    scripts.Run(R"(
        local net = require "game.net"
        require "game.hero".Update = function() end -- the test walks for him
        local last = 0
        sent, heard, lines, gaps = 0, 0, 1, 0
        net.changed:Add(function()
            if net.isHere then last, lines = sent, lines + 1 end
        end)
        net.on.move:Add(function(message)
            if message.name ~= "Li" or message.toX then return end -- his own last word of his place may still come
            if message.x ~= last + 1 then gaps = gaps + 1 end
            last, heard = message.x, heard + 1
        end)
        function walk()
            for _ = 1, 10 do
                if net.Send("move", {x = sent + 1, z = 0}) then sent = sent + 1 end
            end
        end
        function isSettled() return not net.isHere or last == sent end)",
                "walk");
    const auto walk = scripts.Find("walk"), isSettled = scripts.Find("isSettled");

    // The server lives in real time: the game's clock stands still until all answers are there, or the line is lost.
    const auto settle = [&] {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
        // Steps the sockets, the client and the scheduler without a frame, so the game's clock
        // does not move meanwhile. Three minutes of real time are the limit, after which the last
        // state is returned.
        while (!isSettled.Call<bool>() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::microseconds(50));
            Engine::Sockets::Step();
            SrpEngine::Modules::NetClient::StepAll();
            SrpEngine::Modules::SRPScheduler::Instance().Step();
        }
        return isSettled.Call<bool>();
    };
    // In KB. Frames let go of the native objects that scripts have dropped.
    const auto memory = [&] {
        // The order matters: the collection drops the script objects, the two frames release what
        // is native behind them, and only then is it measured. Lua counts in KB, `mallinfo2` in
        // bytes.
        GameRoot::Instance()->Collectgarbage("collect");
        play.Frames(2);
        const auto used = mallinfo2(); // large blocks move from the one count to the other
        return GameRoot::Instance()->Collectgarbage("count") + static_cast<double>(used.uordblks + used.hblkhd) / 1024;
    };

    double early = 0;
    for (int second = 0; second < 30 * 60; ++second) {
        // The first reading is taken at half time, so that what grows once and then stays does not
        // count as a leak.
        if (second == 15 * 60) early = memory();
        for (int frame = 0; frame < framesPerSecond; ++frame) {
            walk.Call();
            play.Frames(1);
        }
        // Settling after each second's 100 steps keeps the client from running ahead of a server
        // that lives in real time.
        ASSERT_TRUE(settle()) << "in second " << second;
    }
    const auto count = [&](const char* name) {
        // The function is defined again for each name. It reaches globals only, so `sent` can be
        // read this way but the local `last` cannot.
        scripts.Run(Engine::Format("function result() return {0} end", name), "count");
        return scripts.Find("result").Call<int>();
    };
    const int sent = count("sent"), heard = count("heard"), lines = count("lines");
    const double growth = memory() - early;
    std::printf("[Play]%d lines, %d messages sent, %d answered, %.0f KB more in the second half\n", lines, sent, heard, growth);
    EXPECT_EQ(count("gaps"), 0);
    EXPECT_GT(lines, 50); // fewer if a slow server takes him back late
    // Each line but the last has been used up, at 500 messages. Ten of them may be something other
    // than answered steps, so 51 lines need at least 50 * 490 = 24500 answers.
    EXPECT_GE(heard, (lines - 1) * 490) << "what the server had answered before the cut";
    EXPECT_LT(growth, 4096) << "a line has 2 MB, and one may be there that wasn't before";
}
