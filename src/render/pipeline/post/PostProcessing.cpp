/*
 * Runs the effects over a camera's finished picture. The constructor creates one object per type
 * derived from `PostEffect` and sorts them into drawing order. Each frame `Execute` draws them
 * between two feature events, if `IsOpen` finds both allowed flags and an enabled volume on the
 * camera. `Draw` and `GetAttributeFlag` share `ForEachOpening`, so both go by the same choice of
 * effects. An effect adds passes of its own, joins the shared uber pass, or both; that pass is
 * drawn last.
 */
#include "render/pipeline/post/PostProcessing.h"

#include "render/pipeline/Features.h"
#include "render/pipeline/targets/PicturePasses.h"

#include <algorithm>

namespace SrpEngine {

ENGINE_DESCRIBE(PostEffect) {}

// The material is shared through the pipeline, so values and keywords set on it stay until
// something changes them. A shader without a material throws here, so callers get a reference that
// needs no null check.
Material& PostEffect::MaterialOf(PipelineContext& pipelineContext, const Ref<Shader>& shader) {
    Material* material = pipelineContext.TryGetSharedMaterial(shader);
    if (!material) throw std::runtime_error("the pipeline's resources name no shader for it in `postShaders`");
    return *material;
}

static size_t IndexOf(const Ref<PostEffect>& effect) {
    using enum PostProcessingFlag;
    // An effect's place in this list is its place in the frame: `DepthOfField` gives 0,
    // `RadiaBlur` 5, `MotionBlur` 6. A flag that isn't listed gives 7, the list's size, and so
    // runs after all listed ones.
    constexpr std::array order = {DepthOfField, Bloom, AmbientOcclusion, ColorLut, Distortion, RadiaBlur, MotionBlur};
    return static_cast<size_t>(std::ranges::find(order, effect->flag) - order.begin());
}

PostProcessing::PostProcessing() {
    // A new effect needs no entry here, as deriving from `PostEffect` and being registered is
    // enough. Its flag belongs in `IndexOf` if its order matters.
    for (const Type* type : PostEffect::StaticType().Derived()) effects.emplace_back(static_cast<PostEffect*>(type->Create().Get()));
    std::ranges::sort(effects, {}, IndexOf);
}

bool PostProcessing::IsOpen(const PipelineContext& pipelineContext) {
    // The flags are tested first, which spares the component lookup when the pipeline allows no
    // effect.
    if (pipelineContext.postProcessing->GetFlags(pipelineContext) == PostProcessingFlag::None) return false;
    const auto* volume = pipelineContext.camera->GetComponent<Volume>();
    return volume && volume->IsActiveAndEnabled();
}

// Visits the open effects while the volumes on the context camera's layer are in force.
template <class F> void PostProcessing::ForEachOpening(PipelineContext& pipelineContext, F&& visit) {
    const Camera& camera = *pipelineContext.camera;
    const PostProcessingFlag allowed = pipelineContext.postProcessing->GetFlags(pipelineContext);
    // Must come before the loop: `IsOpening` and the visitor read volume values, which would
    // otherwise be those of the camera handled before.
    VolumeManager::Update(camera.transform, LayerMask::Bit(camera.sceneObject->layer));
    for (const Ref<PostEffect>& effect : effects)
        if (allowed & effect->flag && effect->IsOpening()) visit(*effect);
}

AttributeFlag PostProcessing::GetAttributeFlag(PipelineContext& pipelineContext) {
    AttributeFlag joined = AttributeFlag::None;
    // Without an open volume the result is `None`, so the camera asks for nothing on behalf of
    // effects.
    if (IsOpen(pipelineContext)) ForEachOpening(pipelineContext, [&](const PostEffect& effect) { joined |= effect.GetAttributeFlag(); });
    return joined;
}

void PostProcessing::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step != ProcessStep::CamerRender) return;
    // Both events run even when the camera has no volume, so features hooked to them don't depend
    // on effects.
    Features::Instance().Execute(PassEvent::BeforeRenderingPostProcessing, pipelineContext);
    if (IsOpen(pipelineContext)) Draw(pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingPostProcessing, pipelineContext);
}

void PostProcessing::Draw(PipelineContext& pipelineContext) {
    // Fetches the uber material before any effect can call `Join`, which throws without it.
    uber.Begin(pipelineContext);
    ForEachOpening(pipelineContext, [&](PostEffect& effect) {
        const std::string_view name = effect.GetType().name;
        pipelineContext.Run(name, Analyze::ProfilingLevel::Level3, [&] {
            PicturePasses::Draw(pipelineContext, name, [&](EffectPasses& passes) { effect.AddPasses(passes, pipelineContext, uber); });
        });
    });
    // Has to follow the loop, because only then are all keywords and values of the joined effects
    // on the material. It also clears the material for the next camera.
    uber.Draw(pipelineContext);
}

} // namespace SrpEngine
