#pragma once

#include "engine/graphics/scene/ViewChoices.h"
#include "render/modules/BoundsCullings.h"
#include "render/pipeline/settings/ModulesSetting.h"

namespace SrpEngine::Modules {

// Sits on the root of an effect. Switches off those renderers that are too much for the player's quality. The main camera also leaves out
// what is too small or too far away. `Effects` updates it now and then.
class SRPEffect final : public Behaviour, public IBoundsCullingObserver {
    ENGINE_TYPE(SRPEffect, Behaviour)

public:
    enum class CullingFlag { ScreenSize = 1, QualityLod = 2, Distance = 4, ParticleAvageSize = 8, DynamicSort = 16 };

    // Reasons for which a renderer may be off, one bit each.
    enum CalcRenderingFlag {
        Quality = 1,
        ScreenSize = 2,
        QualityLod = 4, // of a lower quality, farther away
        ForceRenderingOff = 8,
        Distance = 16,
        AvageParticleSize = 32,
    };

    struct RenderCullingItem {
        Ref<Renderer> renderer;
        float size = 0; // edge of a cube around it, in its own units

        static void Describe(TypeBuilder<RenderCullingItem>& type);

    private:
        friend class SRPEffect;
        int failed = 0;     // criteria that it does not meet, whether they are in force or not
        int cullingId = -1; // its box
        bool isOff = false, isLeftOut = false, wasPlaying = false;
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Default;       // effects of screens are not updated, those of the scene keep their order
    CullingFlag cullingFlag = static_cast<CullingFlag>(31); // what the author allows
    float cullingNear = 0, screenSizeCulling = 0, cullingDistance = 0; // its own limits; 0: those of the settings
    std::string prefabName;                                            // effects of one name share their sorting orders
    std::vector<RenderCullingItem> cullingRendererList;

    void SetQualityLevelBias(int bias) { qualityLevelBias = bias; } // how many levels better than others it is, from the next update on
    static void SetAllEffectQualityBias(const SceneObject& object, int bias) { // of the active ones at and below it
        for (SRPEffect* effect : object.GetComponentsInChildren<SRPEffect>()) effect->SetQualityLevelBias(bias);
    }
    void SetForceRendereringOff(bool forceRendereringOff);
    void SetOverrideQualityLevel(int level);         // -1: the player's
    void SetOverrideCalcRenderingFlag(int criteria); // the ones in force; -1: as the settings say
    void DisableOptimizeInUI();                      // all of it shows
    void ResumeOptimizeInUI();

    // Called by `Effects`. Costs are in units of its budget.
    void TakeSettings(const EffectSetting& setting); // after a change
    int Update(const EffectSetting& setting, int level, const Vector3& eye);
    void Choose(ViewChoices& choices) const;
    void ForgetView();                  // all of it shows until the next update
    int UpdateRendererOrder(int start); // has an effect once; returns the number of its renderers

    int OnCullingInvoke(bool active, int param) override;

private:
    friend class Effects;
    int slot = -1; // in the list of `Effects`

    bool isActive = false, isDirtyCulling = false, isRenderOrdered = false;
    Vector3 oldPositionWS, oldScaleWS; // of its boxes
    int qualityLevel = 0, overrideQualityLevel = -1, qualityLevelBias = 0, qualityLodLevel = 0;
    int usingCalcRenderingFlag = 0, overrideCalcRenderingFlag = -1;

    template <class F> int Judge(CalcRenderingFlag criterion, F passes);
    int JudgeQuality(CalcRenderingFlag criterion, int level);
    int Withdraw(int criteria);
    int UpdateRendererActive(RenderCullingItem& item);
    int UpdateAll();

    int SetQualityLevel(int level);
    int UpdateBoxes(const EffectSetting& setting);
    void RemoveBoxes();
    int UpdateCullingDistance(const EffectSetting& setting, float distance);
    int UpdatePartilceAvageSize(const EffectSetting& setting, float distance);
    int UpdateQualityLod(const EffectSetting& setting, float distance, int level);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
};
ENGINE_ENUM(SRPEffect::CullingFlag, ScreenSize, QualityLod, Distance, ParticleAvageSize, DynamicSort)

} // namespace SrpEngine::Modules

namespace SrpEngine {
template <> inline constexpr bool isFlags<Modules::SRPEffect::CullingFlag> = true;
}
