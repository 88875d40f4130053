#pragma once

#include "render/features/mirrors/MirrorSurface.h"

namespace Client {

// Water with a picture of its own in its material: in the world, where at most five can have one, or in a scene that screens show.
class WaterReflection : public MirrorSurface {
    ENGINE_TYPE(WaterReflection, MirrorSurface)

public:
    float clipOffset = 0;
    bool isUiScene = false;
    float removeDistance = 60; // from the shore, where it ends; 0: never

    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }

private:
    static constexpr int maxCount = 5;
    static inline int count = 0; // of those in the world

    bool isCounted = false;

    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;
    bool IsNear(const Camera& camera) const;
};

} // namespace Client
