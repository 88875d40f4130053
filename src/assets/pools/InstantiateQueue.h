#pragma once

#include "assets/pools/PriorityQueue.h"
#include "core/Stepped.h"
#include "engine/scene/SceneObject.h"

namespace Kestrom {

// Spreads the making of instances over frames. What has no room in this one waits, the most urgent first.
class InstantiateQueue : public Sys::Object, public Client::Stepped<InstantiateQueue> {
    ENGINE_TYPE(InstantiateQueue, Sys::Object)

public:
    static inline Ref<InstantiateQueue> global; // for shared use, if somebody sets one

    int instantiateCountPerFrame = 1;

    // Within the call, if there is room. Gives none for a template that is gone by then.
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
