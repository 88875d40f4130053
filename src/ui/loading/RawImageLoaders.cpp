/*
 * Puts pictures into the `RawImage` on the same object, in two ways. `LoadRawImageURL` fetches
 * them itself, a file at once and an address in a routine, and passes the result to `Show`.
 * `LoadRawImage` fetches nothing: it reports to the `EventDispatcher` when it is enabled, disabled
 * or destroyed, and is given its picture through `SetTexture`. Both fit the image to the picture
 * with `ShowIn`.
 */
#include "ui/loading/RawImageLoaders.h"

#include "core/Scheduler.h"
#include "core/host/scripts/EventDispatcher.h"
#include "engine/data/Files.h"
#include "engine/graphics/Picture.h"
#include "engine/platform/Debug.h"
#include "engine/ui/layout/SizeFitters.h"
#include "engine/web/DownloadHandlerTexture.h"
#include "engine/web/WebRequest.h"

// The texture goes in first, as the native size is taken from it. A texture of 200 by 100 gives a
// ratio of 2; with a height of 0 the ratio is left alone, as it would mean dividing by zero.
static void ShowIn(Engine::UI::RawImage& image, Engine::Texture& texture, bool fitsSize, bool keepsRatio) {
    image.SetTexture(&texture);
    if (fitsSize) image.SetNativeSize();
    auto* fitter = keepsRatio ? image.GetComponent<Engine::UI::AspectRatioFitter>() : nullptr;
    if (fitter && texture.height > 0) fitter->SetAspectRatio(static_cast<float>(texture.width) / static_cast<float>(texture.height));
}

namespace Kestrom {

using Networking::DownloadHandlerTexture, Networking::WebRequest;

ENGINE_DESCRIBE(LoadRawImageURL) {
    type.Field("url", &LoadRawImageURL::url)
        .Field("autoFitNativeSize", &LoadRawImageURL::autoFitNativeSize)
        .Field("autoUpdateAspectRatio", &LoadRawImageURL::autoUpdateAspectRatio)
        .Field("autoDisable", &LoadRawImageURL::autoDisable);
}

void LoadRawImageURL::SetURL(const std::string& value) {
    // Setting the same address again loads nothing, even if the last attempt failed.
    if (std::exchange(url, value) != value) Load();
}

void LoadRawImageURL::OnEnable() {
    auto* image = GetComponent<UI::RawImage>();
    if (!image || image->GetTexture()) return;
    if (autoDisable) image->SetEnabled(false);
    // A download begun earlier runs on while this is switched off, and is not started anew.
    if (!loading) Load();
}

void LoadRawImageURL::OnDestroy() {
    loading.Stop();
    if (auto* image = GetComponent<UI::RawImage>()) image->SetTexture(nullptr);
}

// The last address wins. An empty one leaves the picture as it is.
void LoadRawImageURL::Load() {
    loading.Stop();
    if (url.empty()) return;
    if (url.find("://") != url.npos) {
        loading = Scheduler::RunRoutine(Download(this, url)); // goes on while this is switched off
        return;
    }
    std::optional<Picture> picture;
    try {
        picture = Picture::Decode(Files::Read(url));
    } catch (const std::exception&) { // there is no such file
    }
    // The temporary reference keeps the texture alive until `Show` has handed it to the image.
    Show(DownloadHandlerTexture::ToTexture(picture).Get());
}

// The routine has its own copy of the address and holds the loader weakly, since the loader may be
// gone when the answer comes. The addresses are compared because `url` can be written without
// starting a load. A network error is only logged, so the image stays as it was.
Routine LoadRawImageURL::Download(WeakRef<LoadRawImageURL> loader, std::string address) {
    const Ref<WebRequest> request = New<WebRequest>(address);
    const Ref<DownloadHandlerTexture> handler = New<DownloadHandlerTexture>();
    request->downloadHandler = handler;
    co_await request->SendWebRequest();
    if (request->IsNetworkError())
        Debug::LogError("Load image from url failed: " + request->GetError());
    else if (loader && loader->url == address)
        loader->Show(handler->texture.Get());
}

void LoadRawImageURL::Show(Texture* texture) {
    auto* image = GetComponent<UI::RawImage>();
    if (!image) return;
    if (texture)
        ShowIn(*image, *texture, autoFitNativeSize, autoUpdateAspectRatio);
    else
        image->SetTexture(nullptr);
    // Without `autoDisable`, the image is neither switched on nor off here.
    if (autoDisable) image->SetEnabled(texture);
}

} // namespace Kestrom

namespace Game {

using Client::EventDispatcher;

ENGINE_DESCRIBE(LoadRawImage) {
    type.Field("BundleName", &LoadRawImage::BundleName)
        .Field("AssetName", &LoadRawImage::AssetName)
        .Field("AutoFitNativeSize", &LoadRawImage::AutoFitNativeSize)
        .Field("AutoUpdateAspectRatio", &LoadRawImage::AutoUpdateAspectRatio);
}

void LoadRawImage::OnCreate() {
    if (auto* image = GetComponent<UI::RawImage>()) image->SetEnabled(isFilled); // scripts may have done so before it is shown
}

void LoadRawImage::OnEnable() {
    if (auto* dispatcher = EventDispatcher::Instance()) dispatcher->OnLoadRawImageEnable(*this);
}

void LoadRawImage::OnDisable() {
    // The dispatcher is told, and the texture is left as it is here. Without a dispatcher the
    // image lets go of it at once.
    if (auto* dispatcher = EventDispatcher::Instance())
        dispatcher->OnLoadRawImageDisable(*this);
    else
        Drop();
}

void LoadRawImage::OnDestroy() {
    if (auto* dispatcher = EventDispatcher::Instance())
        dispatcher->OnLoadRawImageDestroy(*this);
    else
        Drop();
}

void LoadRawImage::Drop() {
    if (auto* image = GetComponent<UI::RawImage>()) image->SetTexture(nullptr);
}

void LoadRawImage::SetTexture(Texture* texture) {
    auto* image = GetComponent<UI::RawImage>();
    if (!image) return;
    image->SetTexture(nullptr);
    if (texture) ShowIn(*image, *texture, AutoFitNativeSize, AutoUpdateAspectRatio);
    // The flag is also set when this comes before `OnCreate`, which then leaves the image on. A
    // null texture switches the image off.
    image->SetEnabled(isFilled = texture);
}

} // namespace Game
