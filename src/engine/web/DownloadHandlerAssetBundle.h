#pragma once

#include "engine/content/AssetBundle.h"
#include "engine/data/TemporaryFile.h"
#include "engine/web/DownloadHandler.h"

namespace Engine::Networking {

// Opens the body as a bundle. No file remains, as the bundle goes on reading the deleted one.
class DownloadHandlerAssetBundle : public DownloadHandler {
    ENGINE_TYPE(DownloadHandlerAssetBundle, DownloadHandler)

public:
    Ref<AssetBundle> assetBundle; // null before the request is done

    DownloadHandlerAssetBundle() { longest = enoughForABundle; }

private:
    std::unique_ptr<TemporaryFile> file;
    Ref<AssetBundleCreateRequest> opening;

    bool ReceiveData(std::string_view bytes) override;
    void CompleteContent() override;
    bool IsReady() override { return opening->isDone; }
    void Finish() override;
};

} // namespace Engine::Networking
