#include "render/scene/SceneOptimizeMgr.h"

#include "engine/platform/Debug.h"

namespace Client {

void SceneOptimizeMgr::SetHeightFogEnable(bool isEnable) {
    isMainCameraEnabled = isEnable;
    listeners.ForEach(&SceneOptimizeMgr::Tell);
}

Listeners<SceneOptimizeMgr::MainCameraListener>::Handle SceneOptimizeMgr::AddMainCameraListener(MainCameraListener listener) {
    Tell(listener);
    return listeners.Add(std::move(listener));
}

void SceneOptimizeMgr::Tell(const MainCameraListener& listener) {
    try {
        listener(isMainCameraEnabled);
    } catch (const std::exception& error) {
        Debug::LogException(error);
    }
}

} // namespace Client
