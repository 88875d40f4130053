#include "core/host/services/UtilClient.h"
#include "binding/LayerArgument.h"
#include "binding/Table.h"
#include "core/host/services/ClientCache.h"
#include "core/host/services/ClientRequests.h"
#include "core/host/services/Screenshots.h"
#include "device/audio/AudioController.h"
#include "engine/object/Actions.h"
#include "engine/platform/Debug.h"
#include "engine/tween/TweenSystem.h"

namespace Client {

using Answer = Sys::Action<bool, std::string>;
using Take = Sys::Action<Texture2D*>;
using Text = const std::string&;

// Scripts may pass no callback, or may have ended when the answer comes.
template <class... A> static auto AsFunction(const Sys::Action<A...>& answer) {
    return [answer](const A&... values) { Raise(answer, values...); };
}

static void Bind(LibraryTable<UtilClient>& type) {
    using Setter = Tweening::Core::DOSetter<float>;
    type.Function<Ref<Tweening::FloatTweener>(Setter, float, float, float)>("TweenTo", &Tweening::TweenSystem::To)
        .Function("CacheData", &ClientCache::CacheData)
        .Function("GetCacheData", &ClientCache::GetCacheData)
        .Function("SetFilterLogType", [](int logType) { Debug::filterLogType = static_cast<LogType>(logType); })
        .Function("RequestGet", [](Text url) { ClientRequests::Get(url); })
        .Function("RequestGet", [](Text url, const Answer& answer) { ClientRequests::Get(url, AsFunction(answer)); })
        .Function("RequestPost", [](Text url, Text data) { ClientRequests::Post(url, data); })
        .Function("RequestPost", [](Text url, Text data, const Answer& answer) { ClientRequests::Post(url, data, AsFunction(answer)); })
        .Function("RequestPostJson",
                  [](Text url, Text json, const Answer& answer) { ClientRequests::PostJson(url, json, AsFunction(answer)); })
        .Function("Download",
                  [](Text url, Text path, const Answer& answer) { return ClientRequests::Download(url, path, AsFunction(answer)); })
        .Function("Download",
                  [](Text url, Text path, const Answer& answer, std::optional<int64_t> mostBytes) {
                      return ClientRequests::Download(url, path, AsFunction(answer), mostBytes.value_or(INT64_MAX));
                  })
        .Function("Download",
                  [](Text url, Text path, const Answer& answer, std::optional<int64_t> mostBytes, Text md5) {
                      return ClientRequests::Download(url, path, AsFunction(answer), mostBytes.value_or(INT64_MAX), md5);
                  })
        .Function("Upload", [](Text url, Text path, const Answer& answer) { return ClientRequests::Upload(url, path, AsFunction(answer)); })
        .Function("AudioPlayerIsPlaying", [](Kestrom::IAudioPlayer* player) { return player && player->IsPlaying(); })
        .Function("Screenshot",
                  [](const Take& take, int size, bool convertJPG) { Screenshots::Capture(AsFunction(take), size, convertJPG); })
        .Function("Screenshot", [](Text path, const Answer& answer, int size) { Screenshots::Capture(path, AsFunction(answer), size); })
        .Function("Screenshot", [](Text path, const Answer& answer) { Screenshots::Capture(path, AsFunction(answer), 1); })
        .Function("ScreenshotByJpg", [](const Take& take) { Screenshots::Capture(AsFunction(take), 1, true); })
        .Function("SaveScreenshot", [](Texture2D& source, Text path) { return Screenshots::SaveScreenshot(source, path, nullptr); })
        .Function("SaveScreenshot", &Screenshots::SaveScreenshot)
        .Function("SetLayer", [](SceneObject* object, int layer) { UtilClient::SetLayer(object, CheckLayer(layer)); });
}
EXPOSE(LibraryTable, UtilClient, "UtilClient")

} // namespace Client
