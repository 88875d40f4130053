/*
 * Holds two sets of quality levels: the authored ones and a working copy that callers read and
 * change. Use stores the authored set and then calls Reset, which copies it over the working one,
 * so later changes can be undone. The pipeline assets of a level and of GraphicsSettings are set
 * through one helper, which tells RenderPipelineManager when the asset becomes another one.
 */
#include "engine/graphics/pipeline/QualitySettings.h"

#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/object/ForGood.h"

#include <algorithm>

namespace Engine {

void QualityLevel::Describe(TypeBuilder<QualityLevel>& type) {
    type.Field("name", &QualityLevel::name)
        .Field("renderPipeline", &QualityLevel::renderPipeline)
        .Field("vSyncCount", &QualityLevel::vSyncCount)
        .Field("lodBias", &QualityLevel::lodBias)
        .Field("maximumLODLevel", &QualityLevel::maximumLODLevel)
        .Field("skinWeights", &QualityLevel::skinWeights)
        .Field("pixelLightCount", &QualityLevel::pixelLightCount)
        .Field("anisotropicFiltering", &QualityLevel::anisotropicFiltering)
        .Field("antiAliasing", &QualityLevel::antiAliasing)
        .Field("billboardsFaceCameraPosition", &QualityLevel::billboardsFaceCameraPosition)
        .Field("particleRaycastBudget", &QualityLevel::particleRaycastBudget)
        .Field("maxQueuedFrames", &QualityLevel::maxQueuedFrames)
        .Field("asyncUploadBufferSize", &QualityLevel::asyncUploadBufferSize)
        .Field("asyncUploadTimeSlice", &QualityLevel::asyncUploadTimeSlice);
}

ENGINE_DESCRIBE(QualityLevels) { type.Field("levels", &QualityLevels::levels).Field("level", &QualityLevels::level); }

namespace {

// One default level exists from the start, so Current() has something to index even before Use has
// run.
struct Choice {
    std::vector<QualityLevel> levels{1};
    int level = 0;
};
// The base part is the working choice; `authored` changes only in Use.
struct State : Choice {
    Choice authored;
    Ref<RenderPipelineAsset> pipelineAsset; // of `GraphicsSettings`
};
State& Current() {
    static auto& state = ForGood<State>();
    return state;
}

} // namespace

void QualitySettings::Use(const Ref<QualityLevels>& authored) {
    Choice& choice = Engine::Current().authored;
    // There is at least one level after this, which the clamping below needs. With three levels,
    // an authored level of 5 becomes 2.
    choice.levels = authored && !authored->levels.empty() ? authored->levels : std::vector<QualityLevel>(1);
    choice.level = authored ? std::clamp(authored->level, 0, static_cast<int>(choice.levels.size()) - 1) : 0;
    Reset();
}

void QualitySettings::Reset() {
    State& state = Engine::Current();
    // The cast assigns only the base part, so `authored` and `pipelineAsset` stay. The next line
    // then makes the starting level's pipeline the general one too, so levels without their own
    // fall back to it.
    static_cast<Choice&>(state) = state.authored;
    GraphicsSettings::SetRenderPipelineAsset(GetRenderPipeline());
}

QualityLevel& QualitySettings::Current() {
    State& state = Engine::Current();
    return state.levels[static_cast<size_t>(state.level)];
}

std::vector<std::string> QualitySettings::GetNames() {
    std::vector<std::string> names;
    for (const QualityLevel& level : Engine::Current().levels) names.push_back(level.name);
    return names;
}

int QualitySettings::GetQualityLevel() { return Engine::Current().level; }

void QualitySettings::SetQualityLevel(int level) {
    State& state = Engine::Current();
    // The pipeline is not told here. RenderPipelineManager::Render compares the wanted asset with
    // the one it used last and so notices a level with another pipeline.
    state.level = std::clamp(level, 0, static_cast<int>(state.levels.size()) - 1);
}

static void Set(Ref<RenderPipelineAsset>& slot, RenderPipelineAsset* asset) {
    // Compared before the assignment, as the old asset is gone afterwards. Setting the same asset
    // again keeps the running pipeline.
    const bool isOther = slot.Address() != asset;
    slot = asset;
    if (isOther) RenderPipelineManager::SettingsChanged();
}

// Changes only the working copy of the current level, so Reset brings the authored asset back.
void QualitySettings::SetRenderPipeline(RenderPipelineAsset* asset) { Set(Current().renderPipeline, asset); }

bool QualitySettings::HasShadows() {
    const RenderPipelineAsset* asset = RenderPipelineManager::WantedAsset();
    return asset && asset->HasShadows();
}

RenderPipelineAsset* GraphicsSettings::GetRenderPipelineAsset() { return Current().pipelineAsset.Get(); }
void GraphicsSettings::SetRenderPipelineAsset(RenderPipelineAsset* asset) { Set(Current().pipelineAsset, asset); }

} // namespace Engine
