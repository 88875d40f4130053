/*
 * Queues engine events from any thread under one lock and hands them to their listeners later, one
 * event for each call of `Step`.
 */
#include "core/EngineEvents.h"

#include <deque>
#include <map>
#include <mutex>

namespace SrpEngine::Modules {

namespace {

std::mutex lock; // for the next two
std::map<EngineEventID, EngineEventCallback> listeners;
std::deque<EngineEventData> waiting;

} // namespace

void EngineEvents::Step() {
    std::unique_lock guard(lock);
    if (waiting.empty()) return;
    const EngineEventData data = std::move(waiting.front());
    waiting.pop_front();
    const EngineEventCallback called = listeners[data.eventID];
    // Listeners run without the lock, as they may broadcast or change the listeners themselves,
    // and the mutex can't be locked twice by one thread.
    guard.unlock();
    if (called) called(data);
}

void EngineEvents::Broadcast(const EngineEventData& data) {
    const std::lock_guard guard(lock);
    if (listeners.contains(data.eventID)) waiting.push_back(data);
}

void EngineEvents::AddListener(EngineEventID eventID, const EngineEventCallback& listener) {
    const std::lock_guard guard(lock);
    EngineEventCallback& present = listeners[eventID];
    present = present - listener + listener;
}

void EngineEvents::RemoveListener(EngineEventID eventID, const EngineEventCallback& listener) {
    const std::lock_guard guard(lock);
    const auto found = listeners.find(eventID);
    // The id's entry stays when its last listener goes, so `Broadcast` still queues such events
    // and `Step` drops them.
    if (found != listeners.end()) found->second -= listener;
}

} // namespace SrpEngine::Modules
