/*
 * Loads pictures in the background for images that may be gone, or want something else, by the
 * time the picture arrives. Both loaders hold the image weakly and check it again on arrival.
 * Outdated sprites are told by their request number, while for files and web pictures the routine
 * of an outdated path is stopped.
 */
#include "ui/graphics/ImageExtensions.h"

#include "assets/pools/SpritePool.h"
#include "core/Scheduler.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"
#include "engine/web/WWW.h"

#include <algorithm>

namespace Client {

void ImageExtensions::LoadSprite(UI::Image& image, const std::string& bundleName, const std::string& spriteName,
                                 const Sys::Action<>& complete) {
    static std::vector<std::pair<WeakRef<UI::Image>, int>> newest; // request for each image
    static int requests = 0;
    std::erase_if(newest, [&](const auto& entry) { return !entry.first || entry.first == &image; });
    newest.emplace_back(&image, ++requests);
    const auto show = [shown = newest.back(), complete](Sprite* sprite) {
        // Without a sprite there is nothing to show or free, and `complete` is not called.
        if (!sprite) return;
        Kestrom::SpritePool& pool = Kestrom::SpritePool::Instance();
        // A later call for the same image has replaced the entry, so the older number is not
        // found. If requests 4 and 5 are for one image, only 5 is shown, even if 4 arrives last.
        const bool isSeen = shown.first && std::ranges::count(newest, shown.second, [](const auto& entry) { return entry.second; }) > 0;
        if (isSeen) pool.SetImageSprite(*shown.first, sprite);
        // Given back in either case, as an outdated sprite was loaded, too.
        pool.Free(sprite);
        if (isSeen && complete) complete();
    };
    Kestrom::SpritePool::Instance().Load({bundleName, spriteName}, show);
}

static Ref<WWW> Request(const std::string& path) {
    const bool hasScheme = path.starts_with("file://") || path.starts_with("http://") || path.starts_with("https://");
    return New<WWW>(hasScheme ? path : "file://" + path);
}

// Takes its arguments by value, as the routine goes on after its caller has returned.
static Routine Load(WeakRef<UI::RawImage> image, std::string path, Ref<WWW> request, Sys::Action<> complete) {
    static const Kestrom::Logger& logger = Kestrom::LogSystem::GetLogger("RawImageExtensions");
    co_await request;
    if (!image) co_return;
    if (!request->GetError().empty()) {
        logger.LogError("LoadSprite {0} for RawIamge failed: {1}", path, request->GetError());
        co_return;
    }
    const Ref<Texture2D> texture = request->GetTexture();
    if (!texture) {
        logger.LogError("LoadSprite {0} for RawIamge is not a image.", path);
        co_return;
    }
    image->SetTexture(texture.Get());
    if (complete) complete();
}

void RawImageExtensions::LoadSprite(UI::RawImage& image, const std::string& path, const Sys::Action<>& complete) {
    struct Running {
        WeakRef<UI::RawImage> image;
        std::string path;
        WeakRef<WWW> request;
        RoutineHandle routine;
    };
    static std::vector<Running> loads;
    std::erase_if(loads, [&](const Running& load) {
        // What is left for this image afterwards has the same path, so the search below need not
        // compare paths.
        if (load.image == &image && load.path != path) load.routine.Stop();
        return !load.routine;
    });
    const auto same = std::ranges::find_if(loads, [&](const Running& load) { return load.image == &image && !load.request->IsDone(); });
    // A repeated path shares the request but gets its own routine, so that each caller's
    // `complete` is called on success.
    const Ref<WWW> request = same == loads.end() ? Request(path) : Ref<WWW>(same->request.Get());
    loads.push_back({&image, path, request.Get(), Kestrom::Scheduler::RunRoutine(Load(&image, path, request, complete))});
}

void RawImageExtensions::LoadSprite(UI::RawImage& image, const std::string&, const std::string& asset, const Sys::Action<>&) {
    Debug::LogError("Please do not use Rawimage:LoadSprite again, you can use UIVariableBindRawImage. " + asset, &image);
}

} // namespace Client
