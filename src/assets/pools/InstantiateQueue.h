#pragma once

#include "assets/pools/PriorityQueue.h"
#include "core/Scheduler.h"

namespace Kestrom {

// Spreads the making of instances over frames. What has no room in this one waits, the most urgent first.
class InstantiateQueue : public Sys::Object {
    ENGINE_TYPE(InstantiateQueue, Sys::Object)

public:
    static inline Ref<InstantiateQueue> global; // for shared use, if somebody sets one

    int instantiateCountPerFrame = 1;

    ~InstantiateQueue() override { frames.Remove(); }
    // Within the call, if there is room. Gives none for a template that is gone by then.
    void Instantiate(SceneObject* prefab, int priority, std::function<void(SceneObject*)> complete);

private:
    struct Task {
        Ref<SceneObject> prefab;
        std::function<void(SceneObject*)> complete;
        int priority;

        bool operator<(const Task& other) const { return priority < other.priority; }
    };

    PriorityQueue<Task> tasks;
    int made = 0; // since the end of the last step
    Scheduler::Handle frames;

    void Make(const Task& task);
    void Step();
};

} // namespace Kestrom
