/*
 * Makes an instance at once while the frame has room, and otherwise queues the request until a
 * later Step has room for it.
 */
#include "assets/pools/InstantiateQueue.h"

#include "assets/pools/PrefabPool.h"

namespace Kestrom {

ENGINE_DESCRIBE(InstantiateQueue) {}

void InstantiateQueue::Instantiate(SceneObject* prefab, int priority, std::function<void(SceneObject*)> complete) {
    Task task{prefab, std::move(complete), priority};
    if (made < instantiateCountPerFrame)
        Make(task);
    else
        tasks.Push(std::move(task));
}

void InstantiateQueue::Make(const Task& task) {
    // Counts before the call, so that a receiver that asks for another instance finds this place
    // taken.
    ++made;
    task.complete(PrefabPool::Instance().Instantiate(task.prefab.Get()).Get());
}

void InstantiateQueue::Step() {
    const Ref<InstantiateQueue> self = this; // the receiver of an instance may drop the queue
    // Runs on every way out, even if a receiver throws, and before `self` lets go of the queue
    // that owns `made`.
    const struct Reset {
        int& made;
        ~Reset() { made = 0; }
    } reset{made};
    while (tasks.GetCount() > 0 && made < instantiateCountPerFrame) Make(tasks.Pop());
}

} // namespace Kestrom
