/*
 * Lets scripts open a connection, send and receive over it, and use the message scrambling that
 * goes with it. Scripts call everything on a NetClient, but several calls are passed on to
 * MessageScrambling. Byte arrays from scripts are turned into views just before they are sent.
 * Connecting and the first start of receiving also call KeepUnderWay for the client.
 */
#include "binding/Table.h"
#include "binding/UnderWay.h"
#include "net/MessageScrambling.h"

namespace Client {

using SrpEngine::Modules::MessageScrambling;
using SrpEngine::Modules::NetClient;
using ByteArray = std::vector<uint8_t>;

// The result is a view, not a copy. It is valid only while data exists and isn't resized.
static std::span<const std::byte> Bytes(const ByteArray& data) { return std::as_bytes(std::span(data)); }

static void Connect(NetClient& client, const std::string& host, int port, const NetClient::ConnectDelegate& done) {
    client.Connect(host, port, done);
    // Comes after the call above, so if Connect throws, the client isn't registered here.
    KeepUnderWay(client);
}

static void Bind(ClassTable<NetClient>& type) {
    // Connect without a delegate uses the function above with an empty one. ClearEncryptKey and
    // SetIsNeedEncryptMsg take a client only because scripts call them on one: it is dropped, so
    // their effect doesn't depend on which client was used.
    type.Function("Clear", &NetClient::Clear)
        .Function("Connect", [](NetClient& client, const std::string& host, int port) { Connect(client, host, port, {}); })
        .Function("Connect", &Connect)
        .Function("Disconnect", &NetClient::Disconnect)
        .Function("SendMsg", [](NetClient& client, const ByteArray& data) { client.SendMsg(Bytes(data)); })
        .Function("StartReceive",
                  [](NetClient& client) {
                      // Has to be read before StartReceive, which may change the answer. A
                      // repeated call while the client is receiving still reaches StartReceive but
                      // skips KeepUnderWay.
                      const bool isFirst = !client.IsReceiving();
                      client.StartReceive();
                      if (isFirst) KeepUnderWay(client);
                  })
        .Function("PrintWriteQueueDebugLog", &NetClient::PrintWriteQueueDebugLog)
        .Function("PrintReadQueueDebugLog", &NetClient::PrintReadQueueDebugLog)
        .Function("TrySendEncryptMsg",
                  [](NetClient& client, const ByteArray& data) { MessageScrambling::TrySendEncryptMsg(client, Bytes(data)); })
        .Function("ClearEncryptKey", [](NetClient&) { MessageScrambling::ClearEncryptKey(); })
        .Function("TrySendEncryptKeyToServer", &MessageScrambling::TrySendEncryptKeyToServer)
        .Function("SetIsNeedEncryptMsg", [](NetClient&, bool isNeeded) { MessageScrambling::SetIsNeedEncryptMsg(isNeeded); })
        .Function("ListenDisconnect", &MessageScrambling::ListenDisconnect)
        .Function("ListenMessage", &MessageScrambling::ListenMessage)
        .Constructor<>()
        .Variable("sendMsgCountPerFrame", &NetClient::sendMsgCountPerFrame)
        .Variable("OnWriteCountWarningEvent", &NetClient::OnWriteCountWarningEvent)
        .Variable("OnReadCountWarningEvent", &NetClient::OnReadCountWarningEvent)
        .Constructs<NetClient::ConnectDelegate>("ConnectDelegate");
}
EXPOSE(ClassTable, NetClient)
EXPOSE_DELEGATE("SrpEngine.Modules.NetClient.ConnectDelegate", NetClient::ConnectDelegate)
EXPOSE_DELEGATE("SrpEngine.Modules.NetClient.DisconnectDelegate", NetClient::DisconnectDelegate)
EXPOSE_DELEGATE("SrpEngine.Modules.NetClient.ReceiveDelegate", NetClient::ReceiveDelegate)
EXPOSE_DELEGATE("NetClientExtensions.ReceiveMessageDelegate", MessageScrambling::ReceiveMessageDelegate)

} // namespace Client
