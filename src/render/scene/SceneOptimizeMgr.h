#pragma once

#include "engine/object/Listeners.h"
#include "engine/scene/Transform.h"

#include <functional>

namespace Client {

using namespace Engine;

class SceneOptimize;

// Holds the main camera's switch for height fog, mirroring waters and lit fog, and finds the scene's own settings for its cameras. Without
// a `SceneOptimize` in the scene the functions do nothing.
class SceneOptimizeMgr : public Sys::Object {
    ENGINE_TYPE(SceneOptimizeMgr, Sys::Object)

public:
    using MainCameraListener = std::function<void(bool isEnable)>;

    static void SetHeightFogEnable(bool isEnable); // calls all listeners, also if nothing changes
    static Listeners<MainCameraListener>::Handle AddMainCameraListener(MainCameraListener listener); // calls it at once
    static void Forget();                                                                            // all is on

    static SceneObject* FindInScene(std::string_view path); // in the active scene, as others may be unloading; else in any
    static SceneOptimize* GetSceneOptimizer();              // of "Main/Models" or above; null without one
    static void TrySetVolumeProfile();
    static void SetCullDistances(std::span<const float> layerDistances);
    static void SetCullEnable(bool enable, bool immediately = false);
    static void SyncLODLightMap();

    static bool GetIsEnableGPUInstancing();
    static void SetIsEnableGPUInstancing(bool value) { isEnableGPuInstancing = value; }

    // Nothing depends on these any more, but scripts still call them.
    static void SetMaterialQuality(int /*materialQuality*/) {}
    static void UpdatePlanarReflectionShow(int /*materialQuality*/) {}
    static void SetCenterPoint(Transform* /*centerPoint*/) {}

private:
    static inline bool isMainCameraEnabled = true, isEnableGPuInstancing = true;
    static inline Listeners<MainCameraListener> listeners;

    static void CallListener(const MainCameraListener& listener);
};

} // namespace Client
