#pragma once

#include "core/SRPScheduler.h"
#include "core/Stepped.h"
#include "engine/object/Actions.h"
#include "net/NetConnection.h"

#include <deque>

namespace SrpEngine::Modules {

// The scripts' connection to the game server. It sends messages in groups, one group at a time. Received messages wait, so that no frame
// handles more than its share.
class NetClient final : public NetConnection, public Client::Stepped<NetClient> {
    ENGINE_TYPE(NetClient, NetConnection)

public:
    int sendMsgCountPerFrame = 20; // the most messages of one group
    int minReadMsgCountPerFrame = 10, maxReadMsgCountPerFrame = 200;
    Sys::Action<int> OnWriteCountWarningEvent, OnReadCountWarningEvent; // with the number that waits

    NetClient() : NetConnection(1 << 20, true) {}

    void Step();                                   // once a frame: delivers its share of what has arrived
    void SendMsg(std::span<const std::byte> data); // copied
    void Clear();                                  // for the end of its life: removes listeners, and stops receiving and delivering
    int WriteMessageCount() const;                 // without the group under way
    int ReadMessageCount() const { return received; }
    void PrintWriteQueueDebugLog() const;
    void PrintReadQueueDebugLog() const;

private:
    struct Group {
        std::vector<std::byte> frames; // one behind the other
        int count = 0;
    };

    std::deque<Group> queue;
    Group sending;
    Group spare; // its memory serves the next group
    bool isSending = false;
    int received = 0; // and not yet delivered
    std::vector<std::byte> unscrambled;

    void PostTask(Task task) override { SRPScheduler::Instance().PostTask(std::move(task)); }
    void Arrived(std::span<const std::byte> payload) override;
    std::span<const std::byte> Unscrambled(std::span<const std::byte> payload) override;
    Pieces Queued() const override;
    void DropQueue() override { queue.clear(); }
    void Report(EngineEventID id, const std::string& text) override;

    static void ReportMessage(EngineEventID id, std::span<const std::byte> payload, size_t size);
    void SendNextGroup();
    int Budget() const;
};

} // namespace SrpEngine::Modules
