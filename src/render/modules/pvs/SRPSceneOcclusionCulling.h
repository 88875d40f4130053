#pragma once

#include "core/LateTurn.h"
#include "engine/scene/Component.h"
#include "render/modules/pvs/PVSData.h"

namespace SrpEngine::PVS {

// Knows what walls hide from the main camera. Where there are no data, or while a wall is missing, everything counts as visible.
class SRPSceneOcclusionCulling : public Behaviour {
    ENGINE_TYPE(SRPSceneOcclusionCulling, Behaviour)

public:
    static constexpr int lateTurn = Client::LateTurn::Attached; // when cameras stand in their places

    Ref<PVSData> data;

    // `sceneIndex` is the thing's number from the `SRPSceneData` of its scene. Walls hide nothing of other scenes.
    static bool IsOcclusionVisible(const SceneObject& thing, int sceneIndex);
    static bool IsPlanarHighQuality(); // false where ponds must save time
    static void SetEnable(bool enable) {
        if (instance) instance->enable = enable;
    }
    void Enable(bool on) { enable = on; }
    static void SetHasGap(bool isSo) { hasGap = isSo; } // one sees more than the data know

private:
    static inline WeakRef<SRPSceneOcclusionCulling> instance; // the newest
    static inline bool hasGap = false;

    int infoIndex = -1; // of the camera's cell
    bool enable = true, usePlanarHighQuality = false;

    static const PVSInfo* FindInfo(); // null: everything is visible
    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;
};

} // namespace SrpEngine::PVS
