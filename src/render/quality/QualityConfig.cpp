/*
 * Puts a quality level and the choice for or against shadows into force. The chosen level and the
 * listeners are static, while the list of levels and useShadow belong to an asset, so an asset
 * that is enabled becomes the instance and applies the number already chosen. Shadow changes are
 * written straight into pipeline assets. Therefore AuthoredOf has to note a pipeline's shadow
 * before the first write, and ReturnToAuthored puts it back from those notes.
 */
#include "render/quality/QualityConfig.h"

#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/object/text/Format.h"

#include <algorithm>

namespace Kestrom {

using namespace SrpEngine;

void QualityLevel::Describe(TypeBuilder<QualityLevel>& type) {
    type.Field("name", &QualityLevel::name)
        .Field("renderPipeline", &QualityLevel::renderPipeline)
        .Field("anisotropicFiltering", &QualityLevel::anisotropicFiltering)
        .Field("antiAliasing", &QualityLevel::antiAliasing)
        .Field("billboardsFaceCameraPosition", &QualityLevel::billboardsFaceCameraPosition)
        .Field("blendWeights", &QualityLevel::blendWeights)
        .Field("vSyncCount", &QualityLevel::vSyncCount)
        .Field("lodBias", &QualityLevel::lodBias)
        .Field("maximumLODLevel", &QualityLevel::maximumLODLevel)
        .Field("particleRaycastBudget", &QualityLevel::particleRaycastBudget)
        .Field("maxQueuedFrames", &QualityLevel::maxQueuedFrames)
        .Field("asyncUploadTimeSlice", &QualityLevel::asyncUploadTimeSlice)
        .Field("asyncUploadBufferSize", &QualityLevel::asyncUploadBufferSize);
}

ENGINE_DESCRIBE(QualityConfig) { type.Field("levels", &QualityConfig::levels); }
ENGINE_DESCRIBE(QualityConfig::Listener) {}

// Copies everything but the name into the current settings. The pipeline goes to the quality and
// the graphics settings, so that both hold the same one.
void QualityLevel::Active() const {
    QualitySettings::SetRenderPipeline(renderPipeline.Get());
    GraphicsSettings::SetRenderPipelineAsset(renderPipeline.Get());
    Engine::QualityLevel& current = QualitySettings::Current();
    current.anisotropicFiltering = anisotropicFiltering;
    current.antiAliasing = antiAliasing;
    current.billboardsFaceCameraPosition = billboardsFaceCameraPosition;
    current.skinWeights = blendWeights;
    current.vSyncCount = vSyncCount;
    current.lodBias = lodBias;
    current.maximumLODLevel = maximumLODLevel;
    current.particleRaycastBudget = particleRaycastBudget;
    current.maxQueuedFrames = maxQueuedFrames;
    current.asyncUploadBufferSize = asyncUploadBufferSize;
    current.asyncUploadTimeSlice = asyncUploadTimeSlice;
}

// The authors' shadow settings of pipelines that have been changed since. Those pipelines are built in and outlive the game.
struct AuthoredShadow {
    WeakRef<VukRenderPipelineAsset> pipeline;
    PipelineShadowSetting shadow;
};
static std::vector<AuthoredShadow> authoredShadows;

// Takes the note on the first call for a pipeline and finds it again later, so the first call must
// come before any write to that shadow. The reference points into the vector and holds only until
// another pipeline is noted or the notes are cleared.
static const PipelineShadowSetting& AuthoredOf(VukRenderPipelineAsset& pipeline) {
    const auto known = std::ranges::find(authoredShadows, &pipeline, [](const AuthoredShadow& note) { return note.pipeline.Get(); });
    return (known == authoredShadows.end() ? authoredShadows.emplace_back(AuthoredShadow{&pipeline, pipeline.shadow}) : *known).shadow;
}

static void ReturnToAuthored() {
    for (const auto& [pipeline, shadow] : authoredShadows)
        if (pipeline) pipeline->shadow = shadow;
}

void QualityConfig::OnEnable() {
    instance = this;
    Apply();
}

void QualityConfig::OnDisable() {
    // A later asset may have taken over by now, and its place must not be cleared.
    if (instance.Address() == this) instance = nullptr;
}

void QualityConfig::SetQualityLevel(int level) {
    // The number is kept even without an instance; the next asset to be enabled applies it.
    if (std::exchange(qualityLevel, level) == level) return;
    if (instance) instance->Apply();
    const auto now = listeners; // they may come and go meanwhile
    for (const Ref<Listener>& listener : now) Raise(listener->action);
}

void QualityConfig::Apply() const {
    // A number outside the list, such as 3 with three levels, leaves the engine settings alone.
    // The shadow comes second, as the level may have put another pipeline in place.
    if (qualityLevel >= 0 && qualityLevel < GetLevelCount()) GetLevel(qualityLevel).Active();
    RefreshShadow();
}

void QualityConfig::RefreshShadow() const {
    VukRenderPipelineAsset* pipeline = SRPEngine::GetPipelineAsset();
    if (!pipeline) return;
    const PipelineShadowSetting& authored = AuthoredOf(*pipeline);
    // Starts from the authored flags, not the current ones: once useShadow had made those false,
    // they could not become true again. What the authors switched off stays off.
    pipeline->shadow.isSupportShadow = authored.isSupportShadow && useShadow;
    pipeline->shadow.useScreenShadow = authored.useScreenShadow && useShadow;
}

void QualityConfig::SetEnableShadow(bool isEnable) {
    if (instance) instance->EnableShadow(isEnable);
}

void QualityConfig::EnableShadow(bool isEnable) {
    if (std::exchange(useShadow, isEnable) != isEnable) RefreshShadow();
}

void QualityConfig::ModifyShadowDistance(float shadowDistance, bool isUseCascadesShadow) const {
    VukRenderPipelineAsset* pipeline = SRPEngine::GetPipelineAsset();
    if (!pipeline || !pipeline->shadow.isSupportShadow) return;
    // Called only for its note, which must exist before the lines below overwrite the shadow.
    AuthoredOf(*pipeline);
    PipelineShadowSetting& shadow = pipeline->shadow;
    shadow.shadowDistance = shadowDistance;
    shadow.isSupportSoftShadow = isUseCascadesShadow;
    shadow.shadowCascades = isUseCascadesShadow ? ShadowCascadesOption::FourCascades : ShadowCascadesOption::NoCascades;
    shadow.shadowResolution = isUseCascadesShadow ? ShadowResolution::Size2048 : ShadowResolution::Size1024;
    if (isUseCascadesShadow) shadow.csSplit1 = 1, shadow.csSplit2 = 18, shadow.csSplit3 = 36;
}

void QualityConfig::ResetShadowDistance() const {
    // This brings back the authored shadow flags as well, so RefreshShadow must follow to apply
    // useShadow again.
    ReturnToAuthored();
    RefreshShadow();
}

Ref<QualityConfig::Listener> QualityConfig::ListenQualityChanged(Sys::Action<> action) {
    return listeners.emplace_back(New<Listener>(std::move(action)));
}

void QualityConfig::UnlistenQualtiy(Listener* listener) {
    // The copy of the list that SetQualityLevel walks through shares this listener, so emptying it
    // also reaches a round of calls under way.
    if (listener) listener->action = {}; // it may hold the listener
    std::erase_if(listeners, [&](const Ref<Listener>& known) { return known.Get() == listener; });
}

void QualityConfig::ClearInstance() {
    ReturnToAuthored();
    authoredShadows.clear();
    Resources::UnloadAsset(Instance());
}

void QualityConfig::OnGameStop() {
    // Only the number changes: no settings are applied until an asset is enabled or another level
    // is set.
    qualityLevel = 2;
    listeners.clear();
}

const QualityLevel& QualityConfig::GetLevel(int index) const {
    if (index < 0 || index >= GetLevelCount()) throw std::out_of_range(Format("[QualityConfig]GetLevel, there is no level {0}", index));
    return levels[static_cast<size_t>(index)];
}

const QualityLevel* QualityConfig::GetLevel(std::string_view name) const {
    const auto level = std::ranges::find(levels, name, &QualityLevel::name);
    return level == levels.end() ? nullptr : &*level;
}

} // namespace Kestrom
