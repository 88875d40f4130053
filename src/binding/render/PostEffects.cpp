/*
 * Exposes the switches and settings of the post effects to scripts. PostEffectHelper offers
 * functions that turn single effects on or override them, while PostEffects holds the motion blur
 * settings. The materials of PostEffectBase and GaussianBlur can be read but not replaced.
 */
#include "render/builtin/PostEffects.h"
#include "binding/Table.h"
#include "render/builtin/PostEffectBase.h"
#include "render/pipeline/post/PostEffectHelper.h"

namespace Client {

static void Bind(ClassTable<PostEffectHelper>& type) {
    type.Function("OpenDepthOfField", &PostEffectHelper::OpenDepthOfField)
        .Function("SetBloomActive", &PostEffectHelper::SetBloomActive)
        .Function("SetColorAdjustActive", &PostEffectHelper::SetColorAdjustActive)
        .Function("OverrideColorAdjust", &PostEffectHelper::OverrideColorAdjust)
        .Function("SetToneMappingActive", &PostEffectHelper::SetToneMappingActive)
        .Function("SetWhiteBalanceActive", &PostEffectHelper::SetWhiteBalanceActive);
}
EXPOSE(ClassTable, PostEffectHelper)

static void Bind(ClassTable<PostEffects>& type) {
    // EnableMotionBlur goes through its getter and setter, so code in the setter runs on each
    // assignment. The distance and strength are written straight into the members, and scripts
    // can't read them back.
    type.Function("DoMotionBlurStrength", &PostEffects::DoMotionBlurStrength)
        .Variable("EnableMotionBlur", &PostEffects::GetEnableMotionBlur, &PostEffects::SetEnableMotionBlur)
        .WriteOnly("MotionBlurDist", &PostEffects::motionBlurDist)
        .WriteOnly("MotionBlurStrength", &PostEffects::motionBlurStrength);
}
EXPOSE(ClassTable, PostEffects)

static void Bind(ClassTable<PostEffectBase>& type) { type.ReadOnly("_Material", &PostEffectBase::GetMaterial); }
EXPOSE(ClassTable, PostEffectBase)

static void Bind(ClassTable<HightFogEffect>& type) { type.Function("SetHightFog", &HightFogEffect::SetHightFog); }
EXPOSE(ClassTable, HightFogEffect)

static void Bind(ClassTable<GaussianBlur>& type) { type.ReadOnly("_Material", &GaussianBlur::GetMaterial); }
EXPOSE(ClassTable, GaussianBlur)

} // namespace Client
