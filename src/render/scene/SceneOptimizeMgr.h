#pragma once

#include "engine/object/Listeners.h"

#include <functional>

namespace Client {

// The main camera's switch: whether its height fog, mirroring waters and lit fog are on.
class SceneOptimizeMgr {
public:
    using MainCameraListener = std::function<void(bool isEnable)>;

    static void SetHeightFogEnable(bool isEnable); // tells all listeners, also if nothing changes
    static Listeners<MainCameraListener>::Handle AddMainCameraListener(MainCameraListener listener); // is told at once
    static void Forget() { isMainCameraEnabled = true; }

private:
    static inline bool isMainCameraEnabled = true;
    static inline Listeners<MainCameraListener> listeners;

    static void Tell(const MainCameraListener& listener);
};

} // namespace Client
