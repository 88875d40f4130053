/*
 * Gathers shaders and texts first and then works through them over several frames, so that the
 * loading screen can move in between. WarmupShader and WarmupText only fill the two lists;
 * StartWarmUp starts the routine that goes through the shaders, then the texts. The callbacks and
 * both lists should be in place before that. At the end the component gives up its place as the
 * instance, reports and destroys itself.
 */
#include "render/quality/WarmupMgr.h"

#include "core/host/GameRoot.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(ShaderWarmupConfig) { type.Field("variantCollections", &ShaderWarmupConfig::variantCollections); }
ENGINE_DESCRIBE(WarmupMgr) {}

WarmupMgr* WarmupMgr::Instance() {
    if (!instance && GameRoot::Instance()) instance = GameRoot::Instance()->sceneObject->AddComponent<WarmupMgr>();
    return instance.Get();
}

void WarmupMgr::Initilize(Sys::Action<float> progress, Sys::Action<> complete) {
    progressCB = std::move(progress);
    completeCB = std::move(complete);
}

void WarmupMgr::WarmupShader(AssetBundle* bundle) {
    if (collections) return;
    // Set before anything can fail, so that a call without a bundle or config counts as the first
    // one, too.
    collections.emplace();
    const Ref<ShaderWarmupConfig> config = bundle ? bundle->LoadAsset<ShaderWarmupConfig>("warmupconfig.asset") : nullptr;
    if (!config)
        return Debug::LogError("[WarmupMgr]WarmupShader, there is no warmupconfig.asset in " + (bundle ? bundle->name : "no bundle"));
    for (const std::string& name : config->variantCollections)
        if (const auto collection = bundle->LoadAsset<ShaderVariantCollection>(name))
            collections->push_back(collection);
        else
            Debug::LogError("[WarmupMgr]WarmupShader, there is no collection " + name + " in " + bundle->name);
}

// Draws the shortest texts first, so that the bar soon moves.
void WarmupMgr::WarmupText(const TextWarmupSetting* setting) {
    if (texts) return;
    texts.emplace();
    if (!setting) return Debug::LogError("[WarmupMgr]WarmupText, there is no setting");
    for (const auto& [fontName, fontSize, content] : setting->textList) texts->push_back({setting->FindFont(fontName), fontSize, content});
    std::ranges::stable_sort(*texts, {}, [](const Text& text) { return text.content.size(); });
}

void WarmupMgr::StartWarmUp() {
    if (!running) running = StartRoutine(WarmUp());
}

// Shaders and texts each count for half of the progress.
Routine WarmupMgr::WarmUp() {
    float progress = 0;
    // Of 4 collections, each adds 0.125, up to 0.5. Without collections the texts start at 0 and
    // end at 0.5, so completeCB marks the end, not a progress of 1. The loops call this only for
    // lists that aren't empty, which keeps the division from meeting 0.
    const auto tell = [this, &progress](float before, size_t done, size_t all) {
        progress = before + 0.5f * static_cast<float>(done) / static_cast<float>(all);
        Raise(progressCB, progress);
    };
    for (size_t done = 0; collections && done < collections->size();) {
        if (const auto& collection = (*collections)[done++]) collection->WarmUp();
        co_await NextFrame();
        tell(0, done, collections->size());
    }
    const float before = progress;
    for (size_t done = 0; texts && done < texts->size();) {
        WarmTexts(done);
        co_await NextFrame();
        tell(before, done, texts->size());
    }
    if (instance == this) instance = nullptr; // listeners to the end may begin with the next one
    Raise(std::exchange(completeCB, {}));
    Destroy(this);
}

// Moves the caller's position on, past texts without a font as well. It needs at least one text
// left and draws one before it looks at the clock, so even a slow text can't stall the routine.
// With 0.15 seconds per text, two are drawn in a frame.
void WarmupMgr::WarmTexts(size_t& done) const {
    constexpr float seconds = 0.2f; // then the loading screen must move again
    const float start = Time::GetRealtimeSinceStartup();
    do {
        const auto& [font, size, content] = (*texts)[done++];
        if (font) font->RequestCharactersInTexture(content, size);
    } while (done < texts->size() && Time::GetRealtimeSinceStartup() - start < seconds);
}

} // namespace Client
