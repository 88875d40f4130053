#include "core/Scheduler.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/FrameTasks.h"
#include "engine/scene/SceneManager.h"
#include "net/KestromNetClient.h"
#include "net/MessageScrambling.h"
#include "support/LinePeer.h"
#include "support/StepUntil.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <malloc.h>
#include <thread>

using namespace SrpEngine;
using namespace SrpEngine::Modules;

namespace {

std::span<const std::byte> Bytes(std::string_view text) { return std::as_bytes(std::span(text)); }

std::string Frame(std::string_view payload) {
    std::vector<std::byte> frame;
    NetFrame::Append(frame, Bytes(payload));
    return {reinterpret_cast<const char*>(frame.data()), frame.size()};
}

// A client with a line to a peer. Frames are stepped without waiting for their time.
class NetClientTest : public testing::Test {
protected:
    LinePeer peer;
    Ref<NetClient> client = New<NetClient>();
    static inline std::vector<std::string> received;
    static inline int cuts, warned;

    NetClientTest() {
        received.clear();
        cuts = warned = 0;
        client->ReceiveEvent += NetClient::ReceiveDelegate([](std::string_view message, int) { received.emplace_back(message); });
        client->DisconnectEvent += NetClient::DisconnectDelegate([] { ++cuts; });
    }

    static void StepFrame() {
        MainThread().Step();
        Sockets::Step();
        NetClient::StepAll();
        EngineEvents::Step();
        SRPScheduler::Instance().Step();
    }
    static bool Until(const std::function<bool()>& condition, void (*step)() = &StepFrame) { return StepUntil(condition, step); }
    void Connect(bool receives = true) {
        static int answer;
        answer = -1;
        client->Connect("127.0.0.1", peer.Port(), NetClient::ConnectDelegate([](bool isConnected) { answer = isConnected; }));
        ASSERT_TRUE(Until([] { return answer != -1; }));
        ASSERT_EQ(answer, 1);
        peer.Accept();
        if (receives) client->StartReceive();
    }
    void Send(std::string_view payload) { client->SendMsg(Bytes(payload)); }
};

TEST_F(NetClientTest, FramesAreCutWhereverTheLineSplitsThem) {
    Connect();
    const std::vector<std::string> messages = {"", "a", "two", std::string(20000, 'x'), "end"};
    std::string bytes;
    for (const auto& message : messages) bytes += Frame(message);
    for (size_t at = 0; at < 40; ++at) { // each byte a piece of its own, then the rest at once
        peer.Send(bytes.substr(at, 1));
        StepFrame();
        if (at == 20) client->SetReadLength(1000); // while it waits for the rest of a frame
    }
    peer.Send(bytes.substr(40));
    EXPECT_TRUE(Until([&] { return received.size() == messages.size(); }));
    EXPECT_EQ(received, messages);
}

TEST_F(NetClientTest, AForgottenStartReceiveIsToldOnce) {
    const Delegate<void(const std::string&, const std::string&, LogType)> note = [](const std::string& text, const std::string&, LogType) {
        received.push_back(text);
    };
    Debug::messageReceived += note;
    Time::captureFramerate = 1;
    const auto waitLong = [] {
        for (int second = 0; second < 10; ++second) Time::NextFrame(), StepFrame();
    };
    Connect(false);
    waitLong();
    ASSERT_EQ(received.size(), 1u);
    EXPECT_EQ(received[0], "[NetClient]there is a line to 127.0.0.1:" + std::to_string(peer.Port()) +
                               ", but its listeners hear nothing before StartReceive is called");
    client = New<NetClient>();
    client->ReceiveEvent += NetClient::ReceiveDelegate([](std::string_view, int) {});
    Connect();
    waitLong();
    EXPECT_EQ(received.size(), 1u);
    Time::captureFramerate = 0;
    Debug::messageReceived -= note;
}

TEST_F(NetClientTest, ABurstIsSpreadOverFramesInOrder) {
    Connect();
    client->OnReadCountWarningEvent = Sys::Action<int>([](int count) { warned = std::max(warned, count); });
    std::string bytes;
    for (int i = 0; i < 2500; ++i) bytes += Frame(std::to_string(i));
    peer.Send(bytes);
    ASSERT_TRUE(Until([&] { return client->ReadMessageCount() == 2500; }, &Sockets::Step));
    NetClient::StepAll();
    EXPECT_EQ(received.size(), 200u) << "in the frame in which they arrived";
    EXPECT_EQ(warned, 2300);
    while (client->ReadMessageCount() >= 1005) StepFrame();
    const size_t before = received.size(), waiting = static_cast<size_t>(client->ReadMessageCount());
    StepFrame();
    EXPECT_EQ(received.size() - before, waiting / 5);
    ASSERT_TRUE(Until([&] { return received.size() == 2500; }));
    for (int i = 0; i < 2500; ++i) ASSERT_EQ(received[i], std::to_string(i));
}

TEST_F(NetClientTest, TheServerWaitsWhileMuchIsNotYetDelivered) {
    Connect();
    constexpr int count = 30;
    std::thread server([this] {
        for (int i = 0; i < count; ++i) peer.Send(Frame(std::to_string(i) + std::string(1 << 20, 'x')));
    });
    int before;
    do {
        before = client->ReadMessageCount();
        for (int i = 0; i < 100; ++i) Sockets::Step(), std::this_thread::sleep_for(std::chrono::milliseconds(1));
    } while (before < 10 || before < client->ReadMessageCount()); // nothing is delivered meanwhile
    EXPECT_LE(before, 17) << "of 1 MB each";
    EXPECT_TRUE(Until([] { return received.size() == count; }));
    server.join();
    for (int i = 0; i < count; ++i) EXPECT_EQ(std::atoi(received[i].c_str()), i);
}

TEST_F(NetClientTest, ALineThatDiesWithoutAWordIsTold) {
    LinePeer idlePeer;
    const Ref<NetClient> idle = New<NetClient>();
    idle->DisconnectEvent += NetClient::DisconnectDelegate([] { ++cuts; });
    idle->Connect("127.0.0.1", idlePeer.Port(), {});
    ASSERT_TRUE(Until([&] { return idle->IsConnected(); }));
    idlePeer.Accept();
    idle->StartReceive();
    Connect();
    peer.FallSilent();
    idlePeer.FallSilent();
    Send("does anybody hear me?");
    EXPECT_TRUE(Until([] { return cuts == 2; })) << "the one that has sent something, and the one that has not";
}

TEST_F(NetClientTest, EveryEndOfTheLineIsToldOnce) {
    const std::pair<const char*, std::function<void(LinePeer&)>> ends[] = {
        {"closed", [](LinePeer& line) { line.Close(); }},
        {"cut inside a frame", [](LinePeer& line) { line.Send(Frame("half").substr(0, 6)), line.Cut(); }},
        {"4 GiB", [](LinePeer& line) { line.Send("\xFF\xFF\xFF\xFFgarbage"); }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        client = New<NetClient>();
        client->DisconnectEvent += NetClient::DisconnectDelegate([] { ++cuts; });
        Send("too early");
        Connect();
        Send("into the void");
        cuts = 0;
        end(peer);
        EXPECT_TRUE(Until([] { return cuts > 0; }));
        for (int i = 0; i < 5; ++i) StepFrame();
        EXPECT_EQ(cuts, 1);
        Send("refused");
        EXPECT_EQ(cuts, 2) << "each refused message tells so";
    }
}

TEST_F(NetClientTest, WhoHearsOfTheEndMayStillSend) {
    static NetClient* sender;
    sender = client.Get();
    client->DisconnectEvent += NetClient::DisconnectDelegate([] { sender->SendMsg(Bytes("goodbye")); });
    Connect();
    peer.Close();
    EXPECT_TRUE(Until([] { return cuts > 0; }));
    EXPECT_EQ(cuts, 1);
    Send("refused");
    EXPECT_EQ(cuts, 2);
}

TEST_F(NetClientTest, AllThatWasSentArrivesAfterDisconnect) {
    Connect();
    std::string expected;
    for (int i = 0; i < 30; ++i) {
        const std::string message = std::to_string(i) + std::string(100000, 'm'); // more than the system takes at once
        expected += Frame(message);
        Send(message);
    }
    peer.Send(std::string(500000, '\0')); // unread input must not cost the answer
    client->Disconnect();
    EXPECT_EQ(cuts, 1);
    std::string arrived;
    std::thread reader([&] { arrived = peer.ReceiveAll(), peer.Close(); });
    Sockets::Finish(5);
    reader.join();
    EXPECT_TRUE(arrived == expected) << arrived.size() << " of " << expected.size();
}

TEST_F(NetClientTest, MessagesGoInGroupsAndABacklogWarns) {
    Connect();
    static NetClient* sender;
    sender = client.Get();
    client->OnWriteCountWarningEvent = Sys::Action<int>([](int count) {
        warned = count;
        sender->SendMsg(Bytes("too many"));
    });
    std::string expected;
    for (int i = 0; i < 1 + 10 * 20 + 1; ++i) {
        expected += Frame(std::to_string(i));
        if (i == 1 + 10 * 20) {
            EXPECT_EQ(warned, 0);
        }
        Send(std::to_string(i));
    }
    expected += Frame("too many");
    EXPECT_EQ(warned, 200);
    EXPECT_EQ(client->WriteMessageCount(), 202);
    StepFrame();
    EXPECT_EQ(client->WriteMessageCount(), 182) << "a group a frame";
    Until([&] { return client->WriteMessageCount() == 0; });
    EXPECT_EQ(peer.Receive(expected.size()), expected);
}

TEST_F(NetClientTest, ScrambledPayloadsReachEveryListenerPlain) {
    Connect();
    static std::vector<std::string> heard;
    heard.clear();
    const MessageScrambling::ReceiveMessageDelegate listener = [](std::string_view message, int) { heard.emplace_back(message); };
    MessageScrambling::ListenMessage(*client, listener);
    MessageScrambling::ListenMessage(*client, listener);

    MessageScrambling::TrySendEncryptKeyToServer(*client); // not wanted: nothing is sent
    MessageScrambling::SetIsNeedEncryptMsg(true);
    MessageScrambling::TrySendEncryptMsg(*client, Bytes("plain"));
    MessageScrambling::TrySendEncryptKeyToServer(*client);
    std::string secret(300, 's');
    MessageScrambling::TrySendEncryptMsg(*client, Bytes(secret));
    EXPECT_EQ(secret, std::string(300, 's')) << "the caller's bytes stay";
    Until([&] { return client->WriteMessageCount() == 0; });

    EXPECT_EQ(peer.Receive(9), Frame("plain"));
    const std::string keyFrame = peer.Receive(264);
    EXPECT_EQ(keyFrame.substr(0, 8), std::string("\x04\x01\0\0\xFF\xFF\0\0", 8));
    const std::string key = keyFrame.substr(8);
    EXPECT_EQ(key.find('\xFF'), std::string::npos);
    std::string scrambled(300, 0);
    for (size_t i = 0; i < 300; ++i) scrambled[i] = static_cast<char>('s' ^ key[i % 256]);
    EXPECT_EQ(peer.Receive(304), Frame(scrambled));

    peer.Send(Frame(scrambled));
    EXPECT_TRUE(Until([] { return heard.size() == 2; }));
    EXPECT_EQ(heard, std::vector(2, secret));
    MessageScrambling::ClearEncryptKey();
    MessageScrambling::SetIsNeedEncryptMsg(false);
}

TEST_F(NetClientTest, OneClientMakesOneConnection) {
    static std::string answers;
    answers.clear();
    const NetClient::ConnectDelegate note = [](bool isConnected) { answers += isConnected ? "yes " : "no "; };
    client->Connect("127.0.0.1", peer.Port(), note);
    client->Connect("127.0.0.1", peer.Port(), note);
    EXPECT_EQ(answers, "no ") << "while the first look-up runs";
    EXPECT_TRUE(Until([] { return answers == "no yes "; }));

    const Ref<NetClient> lost = New<NetClient>();
    lost->Connect("no.such.host.invalid", 1, note);
    EXPECT_TRUE(Until([] { return answers == "no yes no "; }));
}

// Scripts make a client for each try and drop it, but their collector comes late.
TEST_F(NetClientTest, LostAndRefusedLinesLeaveNoMemoryBehind) {
    const auto files = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto memory = [] {
        const auto used = mallinfo2();
        return used.uordblks + used.hblkhd;
    };
    static int answers;
    answers = 0;
    const NetClient::ConnectDelegate count = [](bool) { ++answers; };
    int free; // port, on which nobody listens
    {
        LinePeer gone;
        free = gone.Port();
    }
    std::vector<Ref<NetClient>> clients;
    const auto before = files();
    const size_t memoryBefore = memory();
    for (int i = 0; i < 10; ++i) {
        clients.push_back(New<NetClient>());
        clients.back()->Connect("127.0.0.1", free, count);
        ASSERT_TRUE(Until([&] { return answers == i + 1; }));
        client = New<NetClient>();
        client->DisconnectEvent += NetClient::DisconnectDelegate([] { ++cuts; });
        Connect();
        peer.Send(Frame("last words"));
        peer.Close();
        ASSERT_TRUE(Until([&] { return cuts == i + 1; }));
        clients.push_back(client);
    }
    Sockets::Finish(1);
    EXPECT_LE(files(), before);
    EXPECT_LT(memory(), memoryBefore + (1 << 20));
}

TEST_F(NetClientTest, SocketEventsAreHeardOneAFrame) {
    static std::vector<EngineEventID> heard;
    heard.clear();
    const EngineEventCallback listener = [](const EngineEventData& data) { heard.push_back(data.eventID); };
    for (int id = 0; id < 6; ++id) EngineEvents::AddListener(static_cast<EngineEventID>(id), listener);
    EngineEvents::AddListener(EngineEventID::SOCKET_SEND_MESSAGE, listener); // counts once
    EngineEvents::broadcastSocketEvent = true;
    Connect();
    Send("hello");
    peer.Send(Frame("world"));
    Until([] { return received.size() == 1; });
    client->Disconnect();
    Until([] { return heard.size() == 5; });
    EngineEvents::broadcastSocketEvent = false;
    using enum EngineEventID;
    EXPECT_EQ(heard,
              (std::vector{SOCKET_CONNECT_BEGIN, SOCKET_CONNECT_SUCC, SOCKET_SEND_MESSAGE, SOCKET_RECV_MESSAGE, SOCKET_CONNECT_CLOSE}));
    for (int id = 0; id < 6; ++id) EngineEvents::RemoveListener(static_cast<EngineEventID>(id), listener);
}

TEST_F(NetClientTest, TheOlderClientTellsWhenAMessageHasLeft) {
    const Ref<Kestrom::NetClient> older = New<Kestrom::NetClient>();
    static int sent;
    sent = 0;
    Frame::AddSceneSteps();
    Kestrom::Scheduler::CheckInstance();
    const auto step = [] { Sockets::Step(), Frame::Run(); };
    older->Connect("127.0.0.1", peer.Port(), {});
    while (!older->IsConnected()) step();
    peer.Accept();
    for (int i = 0; i < 10; ++i) older->SendMsg(Bytes("message"), Kestrom::NetClient::SendDelegate([] { ++sent; }));
    StepUntil([] { return sent == 10; }, step);
    EXPECT_EQ(sent, 10);
    EXPECT_EQ(peer.Receive(110).size(), 110u);
    SceneManager::UnloadAll();
    Frame::Clear();
}

} // namespace
