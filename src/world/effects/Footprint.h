#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/ScriptableObject.h"

namespace Kestrom {

// The look of the prints that feet leave on the ground.
class Footprint final : public ScriptableObject {
    ENGINE_TYPE(Footprint, ScriptableObject)

public:
    Ref<Material> material; // gets the moment at which a print is gone, as in `Time::GetTimeSinceLevelLoad`, and how long it fades
    Vector2 uv1 = {0, 0}, uv2 = {1, 0}, uv3 = {0, 1}, uv4 = {1, 1}; // front left, front right, back left, back right
    Vector2 size = {0.15f, 0.5f};                                   // to the right, forward
    float duration = 5, fadeout = 1;
    float groundOffset = 0.02f;
};

// The latest prints of one material: one draw.
class FootprintMesh final : public Component {
    ENGINE_TYPE(FootprintMesh, Component)

public:
    int maxFootprints = 64; // the next one takes the place of the oldest

    void AddFootprint(const Vector3& position, const Vector3& forward, const Vector3& right, const Footprint& footprint);

private:
    int footprintIndex = 0;
    std::vector<Vector3> vertices, normals; // four a print
    std::vector<Vector2> uvs, times;
    std::vector<int> triangles;
};

struct FootprintManager {
    static void AddFootprint(const Vector3& position, const Vector3& forward, const Vector3& right, const Footprint& footprint);
};

} // namespace Kestrom
