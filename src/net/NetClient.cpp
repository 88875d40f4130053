/*
 * Joins outgoing messages into groups that are sent one after another, and hands out received
 * messages in portions, one per `Step`. `SendMsg` fills the last queued group and starts sending
 * if nothing is under way; the end of each send takes the next group. Arrivals are only counted
 * here, as their bytes stay in the base class's buffer. `received` must therefore match the
 * complete frames there, since `Step` relies on it when it calls `DeliverOldest`.
 */
#include "net/NetClient.h"

#include "engine/object/Type.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "net/MessageScrambling.h"

#include <algorithm>
#include <map>

namespace SrpEngine::Modules {

namespace {

// The group being sent is not among them. With full groups of 20, the 201st waiting message begins
// the eleventh group, and listeners are told 200, without the new message.
constexpr size_t manyGroups = 10; // scripts are warned when one more begins

// Calls `visit` with the payload of each frame.
template <class V> void EachFrame(std::span<const std::byte> frames, V&& visit) {
    // Needs whole frames, which queued groups and `Waiting()` both hold; a partial one would take
    // `subspan` past the end.
    while (!frames.empty()) {
        const size_t size = NetFrame::PayloadSize(frames);
        visit(frames.subspan(NetFrame::PrefixSize, size));
        frames = frames.subspan(NetFrame::PrefixSize + size);
    }
}

void Warn(const Sys::Action<int>& event, int count) {
    if (event) Debug::Guard("NetClient", "warning", [&] { event(count); });
}

// Counts messages by id and lists them, the most frequent first.
class MessageCounts {
public:
    void Add(std::span<const std::byte> frames) {
        EachFrame(frames, [this](std::span<const std::byte> payload) { ++counts[NetFrame::MessageId(payload)], ++total; });
    }
    void Log(std::string_view title) const {
        std::vector<std::pair<int, int>> rows(counts.begin(), counts.end());
        // The map gives ids in rising order, and a stable sort keeps that order among equal
        // counts.
        std::ranges::stable_sort(rows, std::greater(), &std::pair<int, int>::second);
        std::string text = Format("{0}{1}\t", title, total);
        for (const auto& [id, count] : rows) text += Format("[{0}] {1}\t", id, count);
        Debug::LogError(text);
    }

private:
    std::map<int, int> counts;
    int total = 0;
};

} // namespace

ENGINE_DESCRIBE(NetClient) {}

void NetClient::Clear() {
    DisconnectEvent = nullptr;
    ReceiveEvent = nullptr;
    OnWriteCountWarningEvent = OnReadCountWarningEvent = nullptr;
    Leave();
    StopReceiving();
}

// Sending.

void NetClient::SendMsg(std::span<const std::byte> data) {
    if (!IsConnected()) return RefuseToSend();
    const bool isNewGroup = queue.empty() || queue.back().count >= sendMsgCountPerFrame;
    // Leaves an empty spare behind, so a second new group before the next send starts with fresh
    // memory.
    if (isNewGroup) queue.push_back(std::exchange(spare, {}));
    NetFrame::Append(queue.back().frames, data);
    ++queue.back().count;
    // Scripts are warned after the message is in the queue, as they may send another one.
    if (isNewGroup && queue.size() > manyGroups) Warn(OnWriteCountWarningEvent, WriteMessageCount() - 1);
    if (!isSending) SendNextGroup();
}

void NetClient::SendNextGroup() {
    // When nothing waits, the flag falls back to false, so that the next `SendMsg` starts the
    // chain again.
    isSending = !queue.empty() && IsConnected();
    if (!isSending) return;
    // `sending` keeps its bytes until the socket has taken them. Only then does this run again, so
    // the finished group can become the spare; clearing it keeps its memory.
    spare = std::exchange(sending, std::move(queue.front()));
    spare.frames.clear();
    spare.count = 0;
    queue.pop_front();

    const size_t first = NetFrame::PayloadSize(sending.frames);
    ReportMessage(EngineEventID::SOCKET_SEND_MESSAGE, std::span(sending.frames).subspan(NetFrame::PrefixSize, first),
                  NetFrame::PrefixSize + first);
    Send(sending.frames, [this] { SendNextGroup(); });
}

NetConnection::Pieces NetClient::Queued() const {
    Pieces pieces;
    for (const Group& group : queue) pieces.push_back(group.frames);
    return pieces;
}

int NetClient::WriteMessageCount() const {
    int count = 0;
    for (const Group& group : queue) count += group.count;
    return count;
}

// Receiving.

void NetClient::Arrived(std::span<const std::byte> payload) {
    ++received;
    ReportMessage(EngineEventID::SOCKET_RECV_MESSAGE, payload, payload.size());
}

std::span<const std::byte> NetClient::Unscrambled(std::span<const std::byte> payload) {
    // The result may lie in `unscrambled`, which the next message overwrites, so it is good for
    // one delivery only.
    return MessageScrambling::Scramble(payload, unscrambled);
}

int NetClient::Budget() const {
    // With the default limits, 7 waiting messages give 7, 40 give 10 (a fifth would be 8), 500
    // give 100 and 5000 give 200.
    const int part = received / 5;
    return part < minReadMsgCountPerFrame ? std::min(minReadMsgCountPerFrame, received) : std::min(maxReadMsgCountPerFrame, part);
}

void NetClient::Step() {
    const Ref<NetClient> self = this; // a listener may drop the client
    const int before = received;
    // The share is fixed before the first delivery. `received` falls after each one, so a listener
    // that asks for `ReadMessageCount` still finds its own message counted.
    for (int left = Budget(); left > 0; --left, --received) DeliverOldest();
    // Judged by the number before delivery, but told with the rest: with the defaults, 2001
    // waiting messages lead to 200 deliveries and a warning with 1801, if none arrive meanwhile.
    if (before > 10 * maxReadMsgCountPerFrame) Warn(OnReadCountWarningEvent, received);
}

// Reports.

void NetClient::Report(EngineEventID id, const std::string& text) {
    if (EngineEvents::broadcastSocketEvent) EngineEvents::Broadcast({id, host, port, text});
}

void NetClient::ReportMessage(EngineEventID id, std::span<const std::byte> payload, size_t size) {
    if (EngineEvents::broadcastSocketEvent) EngineEvents::Broadcast({id, NetFrame::MessageId(payload), static_cast<int>(size)});
}

void NetClient::PrintWriteQueueDebugLog() const {
    MessageCounts counts;
    for (const Group& group : queue) counts.Add(group.frames);
    counts.Log("total write buffer:");
}

void NetClient::PrintReadQueueDebugLog() const {
    MessageCounts counts;
    counts.Add(Waiting());
    counts.Log("total read buffer:");
}

} // namespace SrpEngine::Modules
