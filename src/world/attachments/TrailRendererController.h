#pragma once

#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Sees to it that the trails below it do not reach from where the thing lay last to where it is used again.
class TrailRendererController final : public ScriptBehaviour {
    ENGINE_TYPE(TrailRendererController, ScriptBehaviour)

public:
    void RefreshTrailRender(); // clears those that have jumped since the last call

private:
    struct TrailRendererItem {
        WeakRef<TrailRenderer> renderer;
        Vector3 lastPosition;
    };
    std::optional<std::vector<TrailRendererItem>> trailRendererList; // from the first enabling on

    void OnEnable() override;
};

} // namespace Client
