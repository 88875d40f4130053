#pragma once

#include "engine/web/WebRequest.h"

#include <map>

namespace Kestrom {

class WaitLoadFileInfo;

// The content server's list of bundles and their sizes.
class AssetBundleFileInfo : public Sys::Object {
    ENGINE_TYPE(AssetBundleFileInfo, Sys::Object)

public:
    // Loads the list once. All callers share one wait while it is on its way; after a failure it can be requested again.
    Ref<WaitLoadFileInfo> Load(const std::string& url);
    bool Parse(std::string_view text); // names and sizes in turn, between blanks or line ends; false, and a log line, if that is wrong
    bool IsLoaded() const { return isLoaded; }
    int GetSize(const std::string& name) const; // 0 if it is not listed

private:
    bool isLoaded = false;
    std::map<std::string, int, std::less<>> sizes;
    WeakRef<WaitLoadFileInfo> wait;
};

class WaitLoadFileInfo : public WaitObject {
    ENGINE_TYPE(WaitLoadFileInfo, WaitObject)

public:
    const Ref<AssetBundleFileInfo> fileInfo;
    std::string error; // empty on success

    explicit WaitLoadFileInfo(AssetBundleFileInfo& fileInfo) : fileInfo(&fileInfo) {}
    bool KeepWaiting() override;

private:
    friend class AssetBundleFileInfo;
    Ref<Networking::WebRequest> request; // until its answer has been read
};

} // namespace Kestrom
