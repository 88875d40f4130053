#pragma once

#include "engine/object/Listeners.h"
#include "render/modules/MainCameraModule.h"
#include "render/modules/SRPEffect.h"
#include "render/modules/SlotList.h"

#include <unordered_map>

namespace SrpEngine::Modules {

// Updates the effects of the game, see `SRPEffect`: some in each frame, as far as the budget goes.
class Effects final : public MainCameraModule<Effects, ProcessStep::CameraRenderBegin> {
    ENGINE_TYPE(Effects, Singleton<Effects>)

public:
    using EffectLiveDelegate = std::function<void(SRPEffect&)>;
    Listeners<EffectLiveDelegate> effectEnableEvent, effectDisableEvent, effectDestroyEvent;

    void SetForceRendereringOff(bool forceRendereringOff, AssetMaskFlag mask); // of all effects with one of these marks
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return softParticleEffect > 0 ? AttributeFlag::DepthMap : AttributeFlag::None;
    }

    // Called by the effects.
    void AddEffect(SRPEffect& effect);
    void RemoveEffect(SRPEffect& effect);
    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void TryUpateRendererOrder(SRPEffect& effect);

    void Dispose() override;

private:
    SlotList<SRPEffect*> effects;
    int softParticleEffect = 0;                          // enabled ones that fade where they touch solid things
    std::unordered_map<std::string, int> offsetOrderDic; // the first sorting order of each template
    int curOrderOffset = 0;

    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
