#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/jobs/Jobs.h"
#include "engine/web/DownloadHandler.h"

namespace Engine::Networking {

// Makes a texture of a PNG or JPEG file.
class DownloadHandlerTexture : public DownloadHandler {
    ENGINE_TYPE(DownloadHandlerTexture, DownloadHandler)

public:
    Ref<Texture2D> texture; // null before the request is done

    DownloadHandlerTexture() { longest = enoughForMemory; }
    void Dispose() override { file = {}; }
    static Ref<Texture2D> ToTexture(const std::optional<Picture>& picture); // for the screen: without mip levels, clamped

private:
    std::string file;
    std::shared_ptr<std::optional<Picture>> picture;
    JobHandle decoding;

    bool ReceiveData(std::string_view bytes) override {
        file += bytes;
        return true;
    }
    void CompleteContent() override;
    bool IsReady() override { return decoding.IsCompleted(); }
    void Finish() override;
};

} // namespace Engine::Networking
