#pragma once

#include "engine/scene/Routine.h"

#include <functional>

namespace Client {

// Unpacks the bundles that the package brings as archives, when it has not been done for this version yet. Players see how far it is.
// "zip_list.txt" of the packaged files has a line for each file in an archive: "first.zip AssetBundle/audio/steps-1a2b".
class UnzipAssetBundle {
public:
    ~UnzipAssetBundle() { Dispose(); }

    // The callback comes in any case, at once if there is nothing to do: what a damaged archive lacks can be downloaded.
    void Start(std::function<void()> finishCallback);
    void Dispose() { unpacking.Stop(); }

private:
    RoutineHandle unpacking;
};

} // namespace Client
