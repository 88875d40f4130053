#pragma once

#include "engine/object/Delegate.h"

#include <string>

namespace SrpEngine::Modules {

enum class EngineEventID {
    SOCKET_CONNECT_BEGIN,
    SOCKET_CONNECT_SUCC,
    SOCKET_CONNECT_CLOSE,
    SOCKET_CONNECT_ERROR,
    SOCKET_SEND_MESSAGE,
    SOCKET_RECV_MESSAGE,
};

// Connection events carry host, text and port; message events carry id and size.
struct EngineEventData {
    EngineEventID eventID;
    std::string sParam1, sParam2;
    int iParam1 = 0, iParam2 = 0;

    EngineEventData(EngineEventID id, std::string sp1, int ip1, std::string sp2)
        : eventID(id), sParam1(std::move(sp1)), sParam2(std::move(sp2)), iParam1(ip1) {}
    EngineEventData(EngineEventID id, int ip1, int ip2) : eventID(id), iParam1(ip1), iParam2(ip2) {}
};

using EngineEventCallback = Delegate<void(const EngineEventData&)>;

// Events may come from any thread. Listeners are called on the main thread, with one event a frame while the engine runs, in order.
struct EngineEvents {
    static inline bool broadcastSocketEvent = false; // the network client reports only while this is on

    static void Broadcast(const EngineEventData& data); // any thread; dropped when nobody ever listened to its id
    static void AddListener(EngineEventID eventID, const EngineEventCallback& listener); // a listener that is added twice is called once
    static void RemoveListener(EngineEventID eventID, const EngineEventCallback& listener);

    static void Step(); // once a frame
};

} // namespace SrpEngine::Modules
