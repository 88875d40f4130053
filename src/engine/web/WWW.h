#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Texture2D.h"
#include "engine/web/WebRequest.h"

namespace Engine {

// The older form of a web request: a GET, sent by the constructor. Text or texture are made of the bytes at first use.
class WWW : public WaitObject {
    ENGINE_TYPE(WWW, WaitObject)

public:
    explicit WWW(const std::string& url) : request(Networking::WebRequest::Get(url)) { request->SendWebRequest(); }
    void Dispose() { request->Abort(); }

    bool IsDone() const { return request->IsDone(); }
    bool KeepWaiting() override { return !IsDone(); }
    float GetProgress() const { return request->GetDownloadProgress(); }
    const std::string& GetUrl() const { return request->url; }
    const std::string& GetError() const { return request->GetError(); }
    std::string_view GetBytes() const { return request->downloadHandler->GetData(); }
    std::string GetText() const { return request->downloadHandler->GetText(); }
    Ref<Texture2D> GetTexture(); // null if they are no picture
    Ref<AssetBundle> GetAssetBundle();
    Ref<AudioClip> GetAudioClip();

private:
    Ref<Networking::WebRequest> request;
    Ref<Texture2D> texture;
    Ref<AssetBundle> assetBundle;
    Ref<AudioClip> audioClip;
};

} // namespace Engine
