/*
 * Collects an encoded picture, decodes it in a job and makes the texture afterwards in Finish.
 */
#include "engine/web/DownloadHandlerTexture.h"

#include "engine/graphics/Picture.h"

namespace Engine::Networking {

ENGINE_DESCRIBE(DownloadHandlerTexture) {}

void DownloadHandlerTexture::CompleteContent() {
    picture = std::make_shared<std::optional<Picture>>();
    // The job owns the bytes and shares the result, so neither depends on the handler's fields
    // while it runs.
    decoding = Jobs::ParallelFor(1, 1, [file = std::exchange(file, {}), picture = picture](int) { *picture = Picture::Decode(file); });
}

void DownloadHandlerTexture::Finish() {
    // Must come before the result is read, as the job writes to it.
    decoding.Complete();
    texture = ToTexture(*picture);
    picture = nullptr;
    if (!texture) throw std::runtime_error("The answer is not a picture");
}

Ref<Texture2D> DownloadHandlerTexture::ToTexture(const std::optional<Picture>& picture) {
    if (!picture) return nullptr;
    Ref<Texture2D> texture = New<Texture2D>(picture->width, picture->height, TextureFormat::RGBA32, false);
    texture->wrapMode = TextureWrapMode::Clamp;
    texture->SetRawTextureData(picture->pixels);
    texture->Apply(false);
    return texture;
}

} // namespace Engine::Networking
