#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

struct LODLevel {
    float height = 0; // share of the picture's height down to which it is shown
    std::vector<Ref<Renderer>> renderers;

    static void Describe(TypeBuilder<LODLevel>& type);
};

// Shows only the renderers of the level that fits its size in the picture. While disabled it shows those of all levels.
class LODGroup : public Behaviour {
    ENGINE_TYPE(LODGroup, Behaviour)

public:
    float size = 1;
    std::vector<LODLevel> levels; // the finest first

    // Called before each cull. `viewHeight` is the height of the view at distance 1; an orthographic view has the same everywhere.
    static void SelectAll(const Vector3& eye, float viewHeight, bool isOrthographic);

private:
    static constexpr int All = -2, None = -1;
    int selected = All;

    void Select(int level);
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
