#include "engine/web/WWW.h"

#include "engine/data/TemporaryFile.h"
#include "engine/graphics/Picture.h"
#include "engine/web/DownloadHandlerTexture.h"

namespace Engine {

ENGINE_DESCRIBE(WWW) {}

Ref<Texture2D> WWW::GetTexture() {
    if (IsDone() && !texture) texture = Networking::DownloadHandlerTexture::ToTexture(Picture::Decode(GetBytes()));
    return texture;
}

Ref<AssetBundle> WWW::GetAssetBundle() {
    if (!IsDone() || assetBundle) return assetBundle;
    TemporaryFile file;
    file.Write(GetBytes());
    return assetBundle = AssetBundle::LoadFromFile(file.GetPath());
}

Ref<AudioClip> WWW::GetAudioClip() {
    if (IsDone() && !audioClip) audioClip = AudioClip::FromBytes(GetBytes());
    return audioClip;
}

} // namespace Engine
