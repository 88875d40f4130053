/*
 * Ties a scene's sun and fog objects to the features that draw them, and decides which sun counts
 * as the scene's. Prepare makes the features once, then AddFeatures and RemoveFeatures register
 * and withdraw them. The shared list of shown startups hands the sun back when a later one goes.
 * The Client type also waits for the main camera, whose state it hears through a listener.
 */
#include "render/atmosphere/fog/VolumeLightStartup.h"

#include "core/files/PathUtilities.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/features/QxFeaturesSettings.h"

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(SrpVolumeLightStartup) {
    type.Field("sunObject", &SrpVolumeLightStartup::sunObject).Field("volumLightObject", &SrpVolumeLightStartup::volumLightObject);
}

// Must run before AddFeatures and RemoveFeatures, which dereference both features. The caller
// makes the fog feature, so a derived class can pass in its own type.
void SrpVolumeLightStartup::Prepare(Ref<VolumLight> made) {
    SrpSunObject::ofScene = sunObject.Get();
    sun = New<Sun>();
    sun->sunObject = sunObject;
    volumLight = std::move(made);
    volumLight->volumLightObject = volumLightObject;
}

void SrpVolumeLightStartup::AddFeatures(std::string_view featureName) {
    const auto add = [&](IFeature& feature) {
        Features::Instance().AddFeature(feature, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing,
                                        {.featureName = featureName});
    };
    if (sunObject) add(*sun);
    if (volumLightObject) add(*volumLight);
    shown.push_back(this);
    SrpSunObject::ofScene = sunObject.Get();
}

void SrpVolumeLightStartup::RemoveFeatures() {
    Features::Instance().RemoveFeature(*sun);
    Features::Instance().RemoveFeature(*volumLight);
    // If A and then B are shown, removing B brings back A's sun, while removing A leaves B's. A
    // startup that wasn't in the list erases nothing and so doesn't touch the sun.
    if (std::erase(shown, this) && !shown.empty()) SrpSunObject::ofScene = shown.back()->sunObject.Get();
}

} // namespace SrpEngine::SrpFeatures

namespace Client {

ENGINE_DESCRIBE(VolumeLightStartup) {}

void VolumeLightStartup::OnCreate() {
    Prepare(New<Old::SRP::VolumLight>());
    const auto complain = [&](const char* what) {
        Debug::LogError(Format("[VolumeLightStartup] No {0} found at {1}", what, PathUtilities::GetHierarchyName(*transform)), this);
    };
    if (!sunObject) complain("sunObject");
    if (!volumLightObject) complain("volumLightObject");
}

void VolumeLightStartup::OnEnable() {
    // The flag starts as false and only the listener changes it, so nothing is added until the
    // camera has been reported as on.
    if (isMainCameraEnabled) AddFeatures(FeaturesName::VolumeLight);
}

void VolumeLightStartup::OnStart() {
    // The callback holds this object, so the handle is kept for OnDestroy to remove it.
    listener = SceneOptimizeMgr::AddMainCameraListener([this](bool isEnable) { OnMainCameraEnable(isEnable); });
}

void VolumeLightStartup::OnMainCameraEnable(bool isEnable) {
    // The new state is stored even when the method then leaves, so that OnEnable can act on it
    // later. A repeated state stops here and doesn't add the features twice.
    if (std::exchange(isMainCameraEnabled, isEnable) == isEnable || !IsAwake()) return;
    if (isEnable)
        AddFeatures(FeaturesName::VolumeLight);
    else
        RemoveFeatures();
}

} // namespace Client
