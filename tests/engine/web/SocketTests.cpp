/*
 * Connects a Socket to peers on this machine and checks that it goes through its addresses until
 * one takes the connection, or reports the error when all refuse.
 */
#include "engine/web/Socket.h"
#include "support/LinePeer.h"
#include "support/StepUntil.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <optional>

namespace Engine::Sockets {

namespace {

Address At(const char* text) {
    Address address;
    address.size = sizeof(sockaddr_in);
    address.bytes.ss_family = AF_INET;
    inet_pton(AF_INET, text, &reinterpret_cast<sockaddr_in&>(address.bytes).sin_addr);
    return address;
}

// What the socket says when it is done with connecting.
std::string Connect(Socket& socket) {
    // An empty text means success, so only the optional can tell that from no answer yet.
    std::optional<std::string> answer;
    socket.Connect([&](const std::string& error, size_t) { answer = error; });
    StepUntil([&] { return answer.has_value(); }, &Step);
    return answer.value_or("no answer");
}

} // namespace

TEST(Socket, EachAddressIsTried) {
    LinePeer peer;
    LinePeer silent("127.0.0.2", peer.Port());
    silent.FallSilent();
    const Address refused = At("127.0.0.3");
    // A refusal and a silent peer both have to be passed over before the third address connects,
    // all on one port.
    Socket socket({refused, At("127.0.0.2"), At("127.0.0.1")}, peer.Port());
    EXPECT_EQ(Connect(socket), "");
    EXPECT_TRUE(socket.IsConnected());
    peer.Accept();
    peer.Send("x");
    EXPECT_EQ(peer.Receive(0), "");

    Socket lost({refused, refused}, peer.Port());
    EXPECT_EQ(Connect(lost), "Connection refused");
    EXPECT_FALSE(lost.IsConnected());
}

} // namespace Engine::Sockets
