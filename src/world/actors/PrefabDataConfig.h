/*
 * Holds plain data without behaviour: nested records with a static `Describe`, which lists their
 * fields to the engine. The root object gathers them in three blocks and a list of timeline
 * entries. What happens on an animator event derives from `TriggerBase` and so shares an event
 * name and a delay. Every number, flag and enum has an initial value, so a fresh record is defined
 * before anything is read into it.
 */
#pragma once

#include "assets/AssetID.h"
#include "world/effects/EffectControl.h"
#include "world/effects/Footprint.h"

namespace Client {

using Kestrom::AssetID;

// A figure's template as tools store it: its effects, with names of objects and paths instead of references, and the buttons that preview
// them. Members are named as in the stored form.
class PrefabDataConfig final : public Sys::Object {
    ENGINE_TYPE(PrefabDataConfig, Sys::Object)

public:
    // The numbers are written out, so a new name or another order can't shift the existing values.
    enum class HurtPositionEnum { Root = 0, HurtPoint = 1 };
    enum class HurtRotationEnum { Target = 0, HitDirection = 1 };

    struct ProjectileData {
        std::string Action;
        HurtPositionEnum HurtPosition = HurtPositionEnum::Root;
        AssetID Projectile;
        std::string ProjectilGoName, FromPosHierarchyPath;
        float DelayProjectileEff = 0, DeleProjectileDelay = 0;
        std::string ProjectilNodeHierarchyPath, ProjectileBtnName;

        static void Describe(TypeBuilder<ProjectileData>& type);
    };
    // Describes two effects side by side, `HurtEffect` and `HitEffect`, each with its own
    // position, rotation and delay. The pairs share their enum types, so the compiler won't notice
    // a mix-up.
    struct HurtData {
        std::string Action;
        AssetID HurtEffect;
        std::string HurtEffectGoName;
        HurtPositionEnum HurtPosition = HurtPositionEnum::Root;
        HurtRotationEnum HurtRotation = HurtRotationEnum::Target;
        int HitCount = 0;
        // Text, unlike `HitCount`, so the type does not ensure that these hold numbers.
        std::string HitInterval, HitProportion;
        float HurtFreeDelay = 0, HitFreeDelay = 0, DelayHurtEffect = 0, DelayHitEffect = 0;
        AssetID HitEffect;
        std::string HitEffectGoName;
        HurtPositionEnum HitPosition = HurtPositionEnum::Root;
        HurtRotationEnum HitRotation = HurtRotationEnum::Target;
        std::string HurtBtnName;

        static void Describe(TypeBuilder<HurtData>& type);
    };
    struct QualityCtrlData {
        std::string SceneObjectName;
        int QualityLevel = 0;

        static void Describe(TypeBuilder<QualityCtrlData>& type);
    };
    struct ActorControllerData {
        std::vector<ProjectileData> projectiles;
        std::vector<HurtData> hurts;
        AssetID beHurtEffecct;
        std::string hurtEffectName, beHurtNodeName;
        bool beHurtAttach = false;
        float hurtEffectFreeDelay = 0;
        std::vector<QualityCtrlData> QualityCtrlList;

        static void Describe(TypeBuilder<ActorControllerData>& type);
    };
    // Happens `delay` seconds after an event of the animator.
    struct TriggerBase {
        std::string eventName;
        float delay = 0;

        // Registers the two shared fields on the builder of the derived type `T` and returns it,
        // so that `T` can chain its own fields. A trigger that skips this call has to describe its
        // event and delay itself.
        template <class T> static TypeBuilder<T>& DescribeEvent(TypeBuilder<T>& type) {
            return type.Field("eventName", &T::eventName).Field("delay", &T::delay);
        }
    };
    struct TriggerEffect : TriggerBase {
        float triggerFreeDelay = 0;
        std::string effectGoName;
        AssetID effectAsset;
        bool playerAtTarget = false;
        std::string referenceNodeHierarchyPath;
        bool isAttach = false, isRotation = false, isUseCustomTransform = false;
        float offsetPosX = 0, offsetPosY = 0, offsetPosZ = 0;
        // A second event name beside the inherited `eventName`; no other trigger has one.
        std::string triggerStopEvent;
        bool playerAtPos = false, ignoreParentScale = false;

        static void Describe(TypeBuilder<TriggerEffect>& type);
    };
    struct TriggerHalt : TriggerBase {
        float haltTime = 1, haltSlowDown = 0, keepTime = 0;
        int priority = 1;

        static void Describe(TypeBuilder<TriggerHalt>& type);
    };
    struct TriggerSound : TriggerBase {
        AssetID soundAudioAsset;

        static void Describe(TypeBuilder<TriggerSound>& type);
    };
    struct CameraShakeData : TriggerBase {
        float duration = 1;
        int vibrato = 10;
        float randomness = 90, xRatio = 1, yRatio = 1, zRatio = 1;
        int priority = 0, fade = 1;

        static void Describe(TypeBuilder<CameraShakeData>& type);
    };
    struct CameraFOV : TriggerBase {
        // `priority` is a float here but an int in the other triggers that have one, so comparing
        // them involves a conversion.
        float fovFiledOfView = 0, duration = 0, keepTime = 0, priority = 0;

        static void Describe(TypeBuilder<CameraFOV>& type);
    };
    struct FadeColor {
        float colorR = 0, colorG = 0, colorB = 0, colorA = 0;

        static void Describe(TypeBuilder<FadeColor>& type);
    };
    struct SceneFade : TriggerBase {
        FadeColor fadeColor;
        float fadeIn = 0, fadeHold = 0, fadeOut = 0;

        static void Describe(TypeBuilder<SceneFade>& type);
    };
    struct FootStep : TriggerBase {
        std::string footNodeHierarchyPath;
        // These two are real references, while the foot is given by its path and the assets by ID.
        Ref<Kestrom::Footprint> footprint;
        Ref<Kestrom::EffectControl> footStepDust;
        AssetID footAsset, footAudioAsset;

        static void Describe(TypeBuilder<FootStep>& type);
    };
    struct RadialBlur : TriggerBase {
        float duration = 0, keepTime = 0;
        int priority = 0;
        float sampleDistance = 0.1f, radius = 0, intensity = 1;

        static void Describe(TypeBuilder<RadialBlur>& type);
    };
    // There is one vector for each type, since the triggers are held by value and a vector of
    // `TriggerBase` would cut off their own members. The triggers of one event may therefore be
    // spread over several lists: to find all of them, search each list for the name.
    struct ActorTriggersData {
        std::vector<TriggerEffect> effects;
        std::vector<TriggerHalt> halts;
        std::vector<TriggerSound> sounds;
        std::vector<CameraShakeData> cameraShakes;
        std::vector<CameraFOV> cameraFOVs;
        std::vector<RadialBlur> radialBlurs;
        std::vector<FootStep> footsteps;

        static void Describe(TypeBuilder<ActorTriggersData>& type);
    };
    struct ActorBlinkerData {
        float blinkFadeIn = 0, blinkFadeHold = 0, blinkFadeOut = 0;

        static void Describe(TypeBuilder<ActorBlinkerData>& type);
    };
    struct TimeLineData {
        std::string TimeLineEvent;
        // Takes the place of the delay in seconds, as this is no `TriggerBase`.
        float NormalizedTime = 0;
        std::string TimeLineBtnName;

        static void Describe(TypeBuilder<TimeLineData>& type);
    };

    ActorControllerData actorController;
    ActorTriggersData actorTriggers;
    ActorBlinkerData actorBlinker;
    std::vector<TimeLineData> TimeLineList;
};
// Lists the enumerators by name, so a new one must be added here as well.
ENGINE_ENUM(PrefabDataConfig::HurtPositionEnum, Root, HurtPoint)
ENGINE_ENUM(PrefabDataConfig::HurtRotationEnum, Target, HitDirection)

} // namespace Client
