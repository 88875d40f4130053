#pragma once

#include "engine/graphics/Cubemap.h"
#include "engine/scene/Transform.h"

namespace Engine {

// What things inside a box mirror.
class ReflectionProbe : public Behaviour {
    ENGINE_TYPE(ReflectionProbe, Behaviour)

public:
    Vector3 size = {10, 10, 10}; // along the axes of the world
    Vector3 center;              // seen from the object
    float intensity = 1;
    Ref<Cubemap> texture;
    int importance = 1; // of several boxes the more important counts more, then the smaller one

    // Kept for callers: pictures come from content alone.
    float nearClipPlane = 0.3f;
    bool hdr = true;
    int resolution = 128;
    int cullingMask = -1;
    int clearFlags = 1;
    Color backgroundColor = {0.19215687f, 0.3019608f, 0.4745098f, 0};
    int mode = 0;

    Bounds GetBounds() const { return Bounds::FromSize(transform->GetPosition() + center, size); }
    void Reset(); // all to their defaults

    static std::span<ReflectionProbe* const> All(); // enabled ones on active objects

private:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
