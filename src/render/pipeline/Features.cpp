/*
 * Holds the registered effects and runs them when the pipeline reaches their pass event or a step
 * of the frame. All runs and queries go through `Walk`, which counts itself in `walks`. While that
 * is above 0, additions go to `waitingItems` and removals only set a mark, and `ApplyChanges`
 * carries them out at the end of a monitor's rendering. Camera, quality gate and trigger together
 * decide whether an item runs.
 */
#include "render/pipeline/Features.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/FeaturesSettings.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"
#include "render/pipeline/targets/PicturePasses.h"

#include <algorithm>

namespace SrpEngine {

ENGINE_DESCRIBE(Features) {}

void IFeature::Execute(PassEvent, PipelineContext& pipelineContext) {
    PicturePasses::Draw(pipelineContext, GetType().name, [&](EffectPasses& passes) { AddPasses(passes, pipelineContext); });
}

void Features::AddFeature(IFeature& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, const FeatureOptions& options) {
    Add({&feature,
         passEvent,
         cameraTagFlag,
         {},
         false,
         std::string(options.featureName),
         options.featureTrigger,
         options.ignoreQualityCheck});
}

void Features::AddFeature(IFeature& feature, Camera* camera, PassEvent passEvent, const FeatureOptions& options) {
    if (!ObjectHeader::IsAlive(camera)) return Debug::LogError("[Features] camera 不存在，考虑改用带CameraTagFlag 参数的AddFeature接口");
    // Without a tag, only the camera itself or the main camera's role can match in
    // `IsVisitCamera`.
    Add({&feature, passEvent, CameraTagFlag::None, camera, camera == Cameras::GetMainCamera(), std::string(options.featureName),
         options.featureTrigger, options.ignoreQualityCheck});
}

void Features::Add(FeatureItem item) {
    // A feature may have one item per pass event, whatever its camera or options. Marked items
    // don't count, so a feature that is removed and added again during a walk is accepted: the old
    // item waits for its removal, the new one for its entry.
    const auto isSame = [&](const FeatureItem& other) {
        return other.feature == item.feature && other.passEvent == item.passEvent && !other.isRemoved;
    };
    if (std::ranges::any_of(items, isSame) || std::ranges::any_of(waitingItems, isSame))
        return Debug::LogError("[Features] AddFeature，不允许重复添加Feature到同个pass中");
    (walks ? waitingItems : items).push_back(std::move(item));
}

void Features::RemoveFeature(const IFeature& feature) {
    const auto isIts = [&](const FeatureItem& item) { return item.feature == &feature; };
    // Nothing walks through the waiting items, so these can go at once. Erasing from `items`
    // during a walk would shift the elements that its loop refers to.
    std::erase_if(waitingItems, isIts);
    if (!walks)
        std::erase_if(items, isIts);
    else
        for (FeatureItem& item : items) item.isRemoved |= isIts(item);
}

// During a walk this only marks the items, and a later `ApplyChanges` erases them.
void Features::Dispose() {
    waitingItems.clear();
    for (FeatureItem& item : items) item.isRemoved = true;
    ApplyChanges();
}

void Features::ApplyChanges() {
    if (walks) return;
    std::erase_if(items, [](const FeatureItem& item) { return item.isRemoved; });
    std::ranges::move(waitingItems, std::back_inserter(items));
    waitingItems.clear();
}

// Conditions for running.

bool Features::IsVisitCamera(const FeatureItem& item, const PipelineContext& pipelineContext) {
    // The tag's number becomes a bit: 3 gives 8, which is `MainCamera`.
    const auto tag = static_cast<CameraTagFlag>(1 << static_cast<int>(pipelineContext.cameraTag));
    // An item added by tag has no camera. The test for that keeps it from matching a context
    // without one.
    return item.cameraTagFlag & tag || (item.isMainCamera && pipelineContext.IsMainCamera()) ||
           (item.camera && item.camera == pipelineContext.camera);
}

bool Features::IsQualityOpen(const FeatureItem& item, const PipelineContext& pipelineContext) {
    if (item.ignoreQualityCheck) return true;
    return item.featureName.empty() ? pipelineContext.srpFeaturesSettings->IsQualityEnable(item.feature->GetType())
                                    : pipelineContext.featuresSetting->IsQualityEnable(item.featureName);
}

// The trigger is asked once in a frame, for all cameras.
bool Features::IsTrigger(FeatureItem& item, PipelineContext& pipelineContext) {
    if (!item.featureTrigger) return true;
    // Stores the frame before asking, so a trigger that throws is not asked again in this frame
    // and counts as false. Each item keeps its own answer: a trigger shared by two items is asked
    // for both.
    if (std::exchange(item.triggerFrame, Time::GetFrameCount()) != Time::GetFrameCount()) {
        item.triggerAnswer = false; // also if it fails
        item.triggerAnswer = item.featureTrigger->OnCheckTrigger(pipelineContext);
    }
    return item.triggerAnswer;
}

bool Features::IsExecuteInPass(FeatureItem& item, PipelineContext& pipelineContext) {
    // The trigger comes last, so it is not asked for cameras that the item doesn't visit or while
    // its quality gate is closed.
    return IsVisitCamera(item, pipelineContext) && IsQualityOpen(item, pipelineContext) && IsTrigger(item, pipelineContext);
}

// Running.

template <class F> void Features::Walk(PipelineContext& pipelineContext, std::optional<PassEvent> passEvent, F&& visit) {
    // A counter instead of a flag, because a visited feature may start another walk. The end of
    // the inner one must not permit changes while the outer one still loops.
    ++walks;
    // Without a pass event each item is compared with its own, so all match. The mark is read just
    // before each visit, so a feature removed by an earlier one is skipped.
    for (FeatureItem& item : items)
        if (!item.isRemoved && item.passEvent == passEvent.value_or(item.passEvent))
            pipelineContext.Guard(item.feature->GetType().name, [&] { visit(item); });
    --walks;
}

template <class Moment> void Features::Run(const FeatureItem& item, Moment moment, PipelineContext& pipelineContext) {
    pipelineContext.Run(item.feature->GetType().name, Analyze::ProfilingLevel::Level3,
                        [&] { item.feature->Execute(moment, pipelineContext); });
}

void Features::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    Walk(pipelineContext, passEvent, [&](FeatureItem& item) {
        if (!IsExecuteInPass(item, pipelineContext)) return;
        // Goes by class, not by object: of several such features of one class, only the first that
        // passes the checks runs in this pass event.
        if (item.feature->GetAttributeFlag(pipelineContext) & AttributeFlag::SingleInPassEvent) {
            const Type* type = &item.feature->GetType();
            if (std::ranges::count(ranInPass, type)) return;
            ranInPass.push_back(type);
        }
        Run(item, passEvent, pipelineContext);
    });
    // Lets the same classes run again in the next pass event or for the next camera.
    ranInPass.clear();
}

void Features::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    const bool isOfCamera =
        step == ProcessStep::CameraRenderBegin || step == ProcessStep::CamerRender || step == ProcessStep::CamerRenderEnd;
    // Steps outside a camera's rendering check only the quality gate, neither camera nor trigger.
    // A feature with two pass events has two items and gets the step for each.
    Walk(pipelineContext, {}, [&](FeatureItem& item) {
        if (isOfCamera ? IsExecuteInPass(item, pipelineContext) : IsQualityOpen(item, pipelineContext)) Run(item, step, pipelineContext);
    });
    // Comes after the walk, since `ApplyChanges` does nothing during one.
    if (step == ProcessStep::MonitorRenderEnd) ApplyChanges();
}

bool Features::IsAnyRunning(PassEvent passEvent, PipelineContext& pipelineContext) {
    bool isAny = false;
    // Asks the triggers too. Their answers are kept, so `Execute` finds the same ones later in the
    // frame.
    Walk(pipelineContext, passEvent, [&](FeatureItem& item) { isAny |= IsExecuteInPass(item, pipelineContext); });
    return isAny;
}

AttributeFlag Features::GetAttributeFlag(PipelineContext& pipelineContext) {
    AttributeFlag joined = AttributeFlag::None;
    Walk(pipelineContext, {}, [&](FeatureItem& item) {
        if (IsExecuteInPass(item, pipelineContext)) joined |= item.feature->GetAttributeFlag(pipelineContext);
    });
    return joined;
}

} // namespace SrpEngine
