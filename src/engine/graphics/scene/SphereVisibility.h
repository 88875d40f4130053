#pragma once

#include "engine/object/maths/Vectors.h"

#include <functional>
#include <span>
#include <vector>

namespace Engine {

class Camera;
struct CullingParameters;

// Tells which of many spheres a camera sees, for whoever switches things that are no renderers.
class SphereVisibility {
public:
    struct Sphere {
        Vector3 position;
        float radius;
    };

    Camera* targetCamera = nullptr;
    std::function<void(int index, bool isVisible)> onStateChanged; // after all have been looked at

    SphereVisibility();
    ~SphereVisibility();
    SphereVisibility(const SphereVisibility&) = delete;

    void SetSpheres(std::vector<Sphere> spheres); // all begin unseen
    bool IsVisible(int index) const { return isVisible[static_cast<size_t>(index)]; }
    int QueryIndices(bool visible, std::vector<int>& out) const; // gives their number

    static void Update(const CullingParameters& view); // with each cull of a camera's own view

private:
    std::vector<Sphere> spheres;
    std::vector<uint8_t> isVisible;

    void Look(const CullingParameters& view);
};

} // namespace Engine
