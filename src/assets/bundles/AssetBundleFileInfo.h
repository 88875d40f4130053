#pragma once

#include "engine/web/WebRequest.h"

#include <map>

namespace Kestrom {

class WaitLoadFileInfo;

// The content server's list of bundles and their sizes.
class AssetBundleFileInfo : public Sys::Object {
    ENGINE_TYPE(AssetBundleFileInfo, Sys::Object)

public:
    // Once. All who ask while it is on its way share one wait; a failed list can be asked for again.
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
    std::string error; // none on success

    explicit WaitLoadFileInfo(AssetBundleFileInfo& fileInfo) : fileInfo(&fileInfo) {}
    bool KeepWaiting() override;

private:
    friend class AssetBundleFileInfo;
    Ref<Networking::WebRequest> request; // until its answer has been read
};

} // namespace Kestrom
