/*
 * Binds names to the members of a tree of plain data, so that general code can reach them without
 * knowing the structs. Each nested struct has its own `Describe`, and the class itself lists the
 * four branches at the end. Structs for events pass their builder through `DescribeEvent` before
 * they add their own fields. A member that is added to a struct needs an entry here too, or code
 * that relies on the description won't see it.
 */
#include "world/actors/PrefabDataConfig.h"

namespace Client {

// The strings repeat the members' spelling, odd ones such as `ProjectilGoName` and
// `DeleProjectileDelay` included. The string is separate from the member pointer: renaming the
// member can leave it as it is, while tidying the string changes the name by which the field is
// found.
void PrefabDataConfig::ProjectileData::Describe(TypeBuilder<ProjectileData>& type) {
    type.Field("Action", &ProjectileData::Action)
        .Field("HurtPosition", &ProjectileData::HurtPosition)
        .Field("Projectile", &ProjectileData::Projectile)
        .Field("ProjectilGoName", &ProjectileData::ProjectilGoName)
        .Field("FromPosHierarchyPath", &ProjectileData::FromPosHierarchyPath)
        .Field("DelayProjectileEff", &ProjectileData::DelayProjectileEff)
        .Field("DeleProjectileDelay", &ProjectileData::DeleProjectileDelay)
        .Field("ProjectilNodeHierarchyPath", &ProjectileData::ProjectilNodeHierarchyPath)
        .Field("ProjectileBtnName", &ProjectileData::ProjectileBtnName);
}
// Many names come in pairs that differ in one word, such as `HurtFreeDelay` and `HitFreeDelay` or
// `DelayHurtEffect` and `DelayHitEffect`. Nothing ties a string to its pointer, so a swapped pair
// would compile and exchange the two values unnoticed.
void PrefabDataConfig::HurtData::Describe(TypeBuilder<HurtData>& type) {
    type.Field("Action", &HurtData::Action)
        .Field("HurtEffect", &HurtData::HurtEffect)
        .Field("HurtEffectGoName", &HurtData::HurtEffectGoName)
        .Field("HurtPosition", &HurtData::HurtPosition)
        .Field("HurtRotation", &HurtData::HurtRotation)
        .Field("HitCount", &HurtData::HitCount)
        .Field("HitInterval", &HurtData::HitInterval)
        .Field("HitProportion", &HurtData::HitProportion)
        .Field("HurtFreeDelay", &HurtData::HurtFreeDelay)
        .Field("HitFreeDelay", &HurtData::HitFreeDelay)
        .Field("DelayHurtEffect", &HurtData::DelayHurtEffect)
        .Field("DelayHitEffect", &HurtData::DelayHitEffect)
        .Field("HitEffect", &HurtData::HitEffect)
        .Field("HitEffectGoName", &HurtData::HitEffectGoName)
        .Field("HitPosition", &HurtData::HitPosition)
        .Field("HitRotation", &HurtData::HitRotation)
        .Field("HurtBtnName", &HurtData::HurtBtnName);
}
void PrefabDataConfig::QualityCtrlData::Describe(TypeBuilder<QualityCtrlData>& type) {
    type.Field("SceneObjectName", &QualityCtrlData::SceneObjectName).Field("QualityLevel", &QualityCtrlData::QualityLevel);
}
// Groups three kinds of entries: `projectiles` and `hurts`, the settings for being hurt, and
// `QualityCtrlList`. The double c in `beHurtEffecct` belongs to the name.
void PrefabDataConfig::ActorControllerData::Describe(TypeBuilder<ActorControllerData>& type) {
    type.Field("projectiles", &ActorControllerData::projectiles)
        .Field("hurts", &ActorControllerData::hurts)
        .Field("beHurtEffecct", &ActorControllerData::beHurtEffecct)
        .Field("hurtEffectName", &ActorControllerData::hurtEffectName)
        .Field("beHurtNodeName", &ActorControllerData::beHurtNodeName)
        .Field("beHurtAttach", &ActorControllerData::beHurtAttach)
        .Field("hurtEffectFreeDelay", &ActorControllerData::hurtEffectFreeDelay)
        .Field("QualityCtrlList", &ActorControllerData::QualityCtrlList);
}
// `DescribeEvent` comes first and returns what the chain goes on with. Starting from `type`
// instead would compile as well, but leave out whatever it describes. The offset is described as
// three values, one for each axis, so a change to one vector would change three names.
void PrefabDataConfig::TriggerEffect::Describe(TypeBuilder<TriggerEffect>& type) {
    DescribeEvent(type)
        .Field("triggerFreeDelay", &TriggerEffect::triggerFreeDelay)
        .Field("effectGoName", &TriggerEffect::effectGoName)
        .Field("effectAsset", &TriggerEffect::effectAsset)
        .Field("playerAtTarget", &TriggerEffect::playerAtTarget)
        .Field("referenceNodeHierarchyPath", &TriggerEffect::referenceNodeHierarchyPath)
        .Field("isAttach", &TriggerEffect::isAttach)
        .Field("isRotation", &TriggerEffect::isRotation)
        .Field("isUseCustomTransform", &TriggerEffect::isUseCustomTransform)
        .Field("offsetPosX", &TriggerEffect::offsetPosX)
        .Field("offsetPosY", &TriggerEffect::offsetPosY)
        .Field("offsetPosZ", &TriggerEffect::offsetPosZ)
        .Field("triggerStopEvent", &TriggerEffect::triggerStopEvent)
        .Field("playerAtPos", &TriggerEffect::playerAtPos)
        .Field("ignoreParentScale", &TriggerEffect::ignoreParentScale);
}
// `haltTime` and `keepTime` are separate entries; neither is derived from the other here.
void PrefabDataConfig::TriggerHalt::Describe(TypeBuilder<TriggerHalt>& type) {
    DescribeEvent(type)
        .Field("haltTime", &TriggerHalt::haltTime)
        .Field("haltSlowDown", &TriggerHalt::haltSlowDown)
        .Field("keepTime", &TriggerHalt::keepTime)
        .Field("priority", &TriggerHalt::priority);
}
// One field of its own; the rest comes from `DescribeEvent`.
void PrefabDataConfig::TriggerSound::Describe(TypeBuilder<TriggerSound>& type) {
    DescribeEvent(type).Field("soundAudioAsset", &TriggerSound::soundAudioAsset);
}
// Each axis has its own ratio, beside one `duration` and one `vibrato` for the whole shake.
void PrefabDataConfig::CameraShakeData::Describe(TypeBuilder<CameraShakeData>& type) {
    DescribeEvent(type)
        .Field("duration", &CameraShakeData::duration)
        .Field("vibrato", &CameraShakeData::vibrato)
        .Field("randomness", &CameraShakeData::randomness)
        .Field("xRatio", &CameraShakeData::xRatio)
        .Field("yRatio", &CameraShakeData::yRatio)
        .Field("zRatio", &CameraShakeData::zRatio)
        .Field("priority", &CameraShakeData::priority)
        .Field("fade", &CameraShakeData::fade);
}
// `priority` also appears in the halt, shake and blur data. Each of these structs describes it for
// itself, so a change to one doesn't reach the others.
void PrefabDataConfig::CameraFOV::Describe(TypeBuilder<CameraFOV>& type) {
    DescribeEvent(type)
        .Field("fovFiledOfView", &CameraFOV::fovFiledOfView)
        .Field("duration", &CameraFOV::duration)
        .Field("keepTime", &CameraFOV::keepTime)
        .Field("priority", &CameraFOV::priority);
}
// A value rather than an event, so it does without `DescribeEvent`. The four channels are separate
// fields.
void PrefabDataConfig::FadeColor::Describe(TypeBuilder<FadeColor>& type) {
    type.Field("colorR", &FadeColor::colorR)
        .Field("colorG", &FadeColor::colorG)
        .Field("colorB", &FadeColor::colorB)
        .Field("colorA", &FadeColor::colorA);
}
// The three phases are entries of their own, as in the blinker data below, but here they follow an
// event's fields and a colour.
void PrefabDataConfig::SceneFade::Describe(TypeBuilder<SceneFade>& type) {
    DescribeEvent(type)
        .Field("fadeColor", &SceneFade::fadeColor)
        .Field("fadeIn", &SceneFade::fadeIn)
        .Field("fadeHold", &SceneFade::fadeHold)
        .Field("fadeOut", &SceneFade::fadeOut);
}
// The print, the dust and the sound are described separately, so one step can carry each of them.
void PrefabDataConfig::FootStep::Describe(TypeBuilder<FootStep>& type) {
    DescribeEvent(type)
        .Field("footNodeHierarchyPath", &FootStep::footNodeHierarchyPath)
        .Field("footprint", &FootStep::footprint)
        .Field("footStepDust", &FootStep::footStepDust)
        .Field("footAsset", &FootStep::footAsset)
        .Field("footAudioAsset", &FootStep::footAudioAsset);
}
// Timing and priority are named as in the camera data; the last three entries belong to the blur
// alone.
void PrefabDataConfig::RadialBlur::Describe(TypeBuilder<RadialBlur>& type) {
    DescribeEvent(type)
        .Field("duration", &RadialBlur::duration)
        .Field("keepTime", &RadialBlur::keepTime)
        .Field("priority", &RadialBlur::priority)
        .Field("sampleDistance", &RadialBlur::sampleDistance)
        .Field("radius", &RadialBlur::radius)
        .Field("intensity", &RadialBlur::intensity);
}
// A container without event fields of its own: it has one entry for each kind of trigger, so a new
// kind needs an entry here besides its own `Describe`.
void PrefabDataConfig::ActorTriggersData::Describe(TypeBuilder<ActorTriggersData>& type) {
    type.Field("effects", &ActorTriggersData::effects)
        .Field("halts", &ActorTriggersData::halts)
        .Field("sounds", &ActorTriggersData::sounds)
        .Field("cameraShakes", &ActorTriggersData::cameraShakes)
        .Field("cameraFOVs", &ActorTriggersData::cameraFOVs)
        .Field("radialBlurs", &ActorTriggersData::radialBlurs)
        .Field("footsteps", &ActorTriggersData::footsteps);
}
void PrefabDataConfig::ActorBlinkerData::Describe(TypeBuilder<ActorBlinkerData>& type) {
    type.Field("blinkFadeIn", &ActorBlinkerData::blinkFadeIn)
        .Field("blinkFadeHold", &ActorBlinkerData::blinkFadeHold)
        .Field("blinkFadeOut", &ActorBlinkerData::blinkFadeOut);
}
// `NormalizedTime` stands beside the event and the button name as a plain value; nothing here
// checks its range.
void PrefabDataConfig::TimeLineData::Describe(TypeBuilder<TimeLineData>& type) {
    type.Field("TimeLineEvent", &TimeLineData::TimeLineEvent)
        .Field("NormalizedTime", &TimeLineData::NormalizedTime)
        .Field("TimeLineBtnName", &TimeLineData::TimeLineBtnName);
}

// The root from which the other descriptions are reached. The first three entries are single
// branches, the last one is a list by its name, and all keep the members' own spelling.
ENGINE_DESCRIBE(PrefabDataConfig) {
    type.Field("actorController", &PrefabDataConfig::actorController)
        .Field("actorTriggers", &PrefabDataConfig::actorTriggers)
        .Field("actorBlinker", &PrefabDataConfig::actorBlinker)
        .Field("TimeLineList", &PrefabDataConfig::TimeLineList);
}

} // namespace Client
