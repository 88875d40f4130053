#pragma once

#include "assets/pools/PriorityQueue.h"
#include "core/Stepped.h"
#include "engine/scene/SceneObject.h"

namespace Kestrom {

// Spreads the making of instances over frames. Those that don't fit into this frame wait, the most urgent first.
class InstantiateQueue : public Sys::Object, public Client::Stepped<InstantiateQueue> {
    ENGINE_TYPE(InstantiateQueue, Sys::Object)

public:
    static inline Ref<InstantiateQueue> global; // for shared use, if somebody sets one

    int instantiateCountPerFrame = 1;

    // Calls `complete` at once if there is room. It gets null if the template was destroyed meanwhile.
    void Instantiate(SceneObject* prefab, int priority, std::function<void(SceneObject*)> complete);
    void Step(); // once a frame

private:
    struct Task {
        Ref<SceneObject> prefab;
        std::function<void(SceneObject*)> complete;
        int priority;

        bool operator<(const Task& other) const { return priority < other.priority; }
    };

    PriorityQueue<Task> tasks;
    int made = 0; // since the end of the last step

    void Make(const Task& task);
};

} // namespace Kestrom
