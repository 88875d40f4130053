#pragma once

#include "engine/object/Delegate.h"

#include <string>

namespace Kestrom {

// Where bundles come from, and how many at once. It holds for the whole run: neither a client restart nor a disposal changes it.
struct BundleSettings {
    std::string downloadingURL;   // the content server's address
    std::string assetVersion;     // of the content there; asked for with what has no hash
    bool ignoreHashCheck = false; // any local file will do, and nothing is downloaded

    int workerCount = 4;     // downloads at once
    int namedPerFrame = 5;   // downloaded files that get their names, which may have to wait for the disk
    int maxLoadingCount = 5; // bundles that are opened at once; one more for each ten that wait

    // Called with the address at each attempt. Each start has its end.
    Engine::Delegate<void(std::string)> downloadStarted, downloadFinished;
};

} // namespace Kestrom
