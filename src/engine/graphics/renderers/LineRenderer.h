#pragma once

#include "engine/graphics/renderers/StripRenderer.h"

namespace Engine {

class LineRenderer : public StripRenderer {
    ENGINE_TYPE(LineRenderer, StripRenderer)

public:
    bool loop = false;
    bool useWorldSpace = true; // else points move with the object

    int GetPositionCount() const { return static_cast<int>(positions.size()); }
    void SetPositionCount(int count);
    Vector3 GetPosition(int index) const;
    void SetPosition(int index, const Vector3& position); // raises if there is no such point

private:
    std::vector<Vector3> positions;

    void GetPoints(std::vector<Vector3>& points) const override;
};

} // namespace Engine
