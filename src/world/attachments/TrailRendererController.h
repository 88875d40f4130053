#pragma once

#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Clears the trails below it when their object is used again, as they would reach from its last place to the new one.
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
