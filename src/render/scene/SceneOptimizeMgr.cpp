/*
 * Keeps the global switch that the main camera's effects listen to, and passes calls on to the
 * SceneOptimize found at or above "Main/Models". That one is looked up anew on each call, so
 * nothing here has to be reset when scenes change. The switch and the instancing flag are static
 * and outlive scenes until Forget puts them back.
 */
#include "render/scene/SceneOptimizeMgr.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"
#include "render/pipeline/SystemInfos.h"
#include "render/scene/SceneOptimize.h"

namespace Client {

ENGINE_DESCRIBE(SceneOptimizeMgr) {}

void SceneOptimizeMgr::SetHeightFogEnable(bool isEnable) {
    // Must be stored before the calls, as CallListener reads it from here.
    isMainCameraEnabled = isEnable;
    listeners.ForEach(&SceneOptimizeMgr::CallListener);
}

Listeners<SceneOptimizeMgr::MainCameraListener>::Handle SceneOptimizeMgr::AddMainCameraListener(MainCameraListener listener) {
    // Gives the newcomer the present state, since it would otherwise wait for the next switch.
    // This happens before it is added, so the listener runs before its owner has the handle.
    CallListener(listener);
    return listeners.Add(std::move(listener));
}

void SceneOptimizeMgr::CallListener(const MainCameraListener& listener) {
    Debug::Guard("SceneOptimizeMgr", "listener of the main camera", [&] { listener(isMainCameraEnabled); });
}

// Listeners aren't told; they hear of it at the next switch.
void SceneOptimizeMgr::Forget() { isMainCameraEnabled = isEnableGPuInstancing = true; }

SceneObject* SceneOptimizeMgr::FindInScene(std::string_view path) {
    // Several loaded scenes can have the same path, so the active one is asked first.
    SceneObject* found = SceneManager::GetActiveScene().Find(path);
    return found ? found : SceneObject::Find(path);
}

SceneOptimize* SceneOptimizeMgr::GetSceneOptimizer() {
    const SceneObject* models = FindInScene("Main/Models");
    return models ? models->GetComponentInParent<SceneOptimize>() : nullptr;
}

void SceneOptimizeMgr::TrySetVolumeProfile() {
    if (SceneOptimize* optimizer = GetSceneOptimizer()) optimizer->TrySetVolumeProfile();
}

void SceneOptimizeMgr::SetCullDistances(std::span<const float> layerDistances) {
    if (SceneOptimize* optimizer = GetSceneOptimizer()) optimizer->SetCullingDistances(layerDistances);
}

void SceneOptimizeMgr::SetCullEnable(bool enable, bool immediately) {
    if (SceneOptimize* optimizer = GetSceneOptimizer()) optimizer->SetCullEnable(enable, immediately);
}

// The flag can only turn instancing off; it can't force it on where the system lacks it.
bool SceneOptimizeMgr::GetIsEnableGPUInstancing() { return SrpEngine::SystemInfos::IsSupportsInstancing() && isEnableGPuInstancing; }

void SceneOptimizeMgr::SyncLODLightMap() {
    const Scene scene = SceneManager::GetActiveScene();
    const std::string name = scene.IsValid() ? scene.GetName() : "";
    // A wrong ending is only reported, and the light maps are still synchronised.
    if (!name.ends_with("_Main")) Debug::LogError(Format("场景名字请以_Main结尾, {0}", name));
    if (SceneOptimize* optimizer = GetSceneOptimizer())
        optimizer->SyncLODLightMap();
    else
        Debug::LogError(Format("没有找到SceneOptimize，将引发严重性能问题, {0}", name));
}

} // namespace Client
