/*
 * Gathers the body in a temporary file, made with the first piece, then has it opened as a bundle
 * asynchronously and takes the result in Finish.
 */
#include "engine/web/DownloadHandlerAssetBundle.h"

namespace Engine::Networking {

ENGINE_DESCRIBE(DownloadHandlerAssetBundle) {}

bool DownloadHandlerAssetBundle::ReceiveData(std::string_view bytes) {
    if (!file) file = std::make_unique<TemporaryFile>();
    file->Write(bytes);
    return true;
}

void DownloadHandlerAssetBundle::CompleteContent() {
    if (!file) throw std::runtime_error("The answer is empty");
    opening = AssetBundle::LoadFromFileAsync(file->GetPath());
}

void DownloadHandlerAssetBundle::Finish() {
    assetBundle = opening->GetAssetBundle();
    // Let go only now, as the opening needed the path.
    file = nullptr;
    opening = nullptr;
    if (!assetBundle) throw std::runtime_error("The answer is not an asset bundle");
}

} // namespace Engine::Networking
