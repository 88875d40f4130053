#pragma once

#include "engine/graphics/renderers/StripRenderer.h"

namespace Engine {

// The strip that a moving object leaves behind.
class TrailRenderer : public StripRenderer {
    ENGINE_TYPE(TrailRenderer, StripRenderer)

public:
    float time = 5; // seconds until a point is forgotten
    float minVertexDistance = 0.1f;

    int GetPositionCount() const { return static_cast<int>(trail.size()); }
    Vector3 GetPosition(int index) const; // the oldest first
    void SetPosition(int index, const Vector3& position);
    void Clear() { trail.clear(); }

    static void FollowAll(); // once a frame, after everything has moved

private:
    struct Point {
        Vector3 position;
        double time;
    };
    std::vector<Point> trail; // the last one moves with the object

    void Follow();
    void GetPoints(std::vector<Vector3>& points) const override;
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
