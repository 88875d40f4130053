#pragma once

#include "engine/scene/Routine.h"

namespace Engine {

// Work that the content loader does over several frames. Reading the result early finishes the work at once, but `isDone` changes only at
// the beginning of a frame.
class ContentOperation : public AsyncOperation {
    ENGINE_TYPE(ContentOperation, AsyncOperation)

protected:
    // Makes objects from what has been read, until their records have used up `bytes`. True when nothing is left to do.
    virtual bool Advance(int64_t& bytes) = 0;

private:
    friend struct ContentLoader;
};

// What loads content while the game runs.
struct ContentLoader {
    static inline int backgroundLoadingPriority = 2; // 0, 1, 2, 4: from 2 to 32 MB of records a frame

    // From now on scenes come from bundles. Without threads everything is read inside `Step`.
    static void Start(bool withThreads = true);
    static void Stop(); // closes all bundles with their objects, built-in resources, too
    static void Step(); // first in every frame

    static void Begin(const Ref<ContentOperation>& operation);
};

} // namespace Engine
