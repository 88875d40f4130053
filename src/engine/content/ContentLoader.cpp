/*
 * Spreads loading over frames by giving the running operations a shared budget of record bytes in
 * each `Step`. An operation enters through `Begin`, is advanced in order of priority and leaves
 * the list once it reports that it is done.
 */
#include "engine/content/ContentLoader.h"

#include "engine/content/ContentScenes.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(ContentOperation) {}

static std::vector<Ref<ContentOperation>> operations;

void ContentLoader::Start(bool withThreads) {
    static ContentScenes scenes;
    SceneManager::SetSource(&scenes);
    if (withThreads) ReadTask::StartThreads();
}

// The threads end first, so they read nothing while bundles close. The loop relies on `Unload`
// taking the bundle off the list.
void ContentLoader::Stop() {
    ReadTask::StopThreads();
    SceneManager::SetSource(nullptr);
    operations.clear();
    while (!AssetBundle::AllOpen().empty()) AssetBundle::AllOpen().back()->Unload(true);
}

void ContentLoader::Begin(const Ref<ContentOperation>& operation) { operations.push_back(operation); }

void ContentLoader::Step() {
    auto current = std::exchange(operations, {}); // what begins meanwhile waits for the next frame
    std::stable_sort(current.begin(), current.end(), [](const auto& a, const auto& b) { return a->priority > b->priority; });
    constexpr int64_t megabytes[] = {2, 4, 8, 16, 32};
    // Priority 2 gives 8 << 20 = 8388608 bytes, on which the operations draw in turn.
    int64_t bytes = megabytes[std::clamp(backgroundLoadingPriority, 0, 4)] << 20;
    std::vector<Ref<ContentOperation>> left;
    for (const Ref<ContentOperation>& operation : current) {
        operation->isDone = operation->Advance(bytes);
        if (operation->isDone)
            operation->progress = 1;
        else
            left.push_back(operation);
    }
    // Older ones go before what began during the loop, which keeps their order among equal
    // priorities.
    operations.insert(operations.begin(), left.begin(), left.end());
}

} // namespace Engine
