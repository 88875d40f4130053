#include "core/EngineEvents.h"

#include "core/SRPScheduler.h"

#include <deque>
#include <map>
#include <mutex>

namespace SrpEngine::Modules {

namespace {

std::mutex lock; // of these two
std::map<EngineEventID, EngineEventCallback> listeners;
std::deque<EngineEventData> waiting;

SRPScheduler::Handle steps; // main thread only

void Dispatch() {
    std::unique_lock guard(lock);
    if (waiting.empty()) return;
    const EngineEventData data = std::move(waiting.front());
    waiting.pop_front();
    const EngineEventCallback called = listeners[data.eventID];
    guard.unlock();
    if (called) called(data);
}

// The engine's restart drops all frame listeners, so this is asked for each event.
void JoinScheduler() {
    if (!steps) steps = SRPScheduler::Instance().AddFrameListener(&Dispatch);
}

} // namespace

void EngineEvents::Broadcast(const EngineEventData& data) {
    const std::lock_guard guard(lock);
    if (!listeners.contains(data.eventID)) return;
    waiting.push_back(data);
    SRPScheduler::Instance().PostTask(&JoinScheduler);
}

void EngineEvents::AddListener(EngineEventID eventID, const EngineEventCallback& listener) {
    const std::lock_guard guard(lock);
    EngineEventCallback& present = listeners[eventID];
    present = present - listener + listener;
}

void EngineEvents::RemoveListener(EngineEventID eventID, const EngineEventCallback& listener) {
    const std::lock_guard guard(lock);
    const auto found = listeners.find(eventID);
    if (found != listeners.end()) found->second -= listener;
}

} // namespace SrpEngine::Modules
