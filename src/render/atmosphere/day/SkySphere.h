#pragma once

#include "engine/graphics/geometry/Mesh.h"

namespace SrpEngine::SrpFeatures {

// How a picture lies on a sphere.
enum class UVMode {
    Sphere = 0,
    Panorama = 1, // the upper half alone
    PanoramaMirrorDown = 2,
    Dome = 3,
    DomeMirrorDown = 4,
    DomeDouble = 5, // a dome for each half, side by side
    FishEyeMirrored = 6,
    FishEye360 = 7,
};
ENGINE_ENUM(UVMode, Sphere, Panorama, PanoramaMirrorDown, Dome, DomeMirrorDown, DomeDouble, FishEyeMirrored, FishEye360)

struct SkySphere {
    // Makes a sphere of radius 1 from an octahedron whose faces are halved 0 to 6 times. The mesh's name ends with that of the mode.
    static Ref<Mesh> Create(const std::string& name, int subdivisions, UVMode uvMode);

    // Finds how far a ray runs within a sphere, and where it enters. `sphere.w` is the squared radius. Both results end at `length`.
    static bool RaySphereIntersect(const Vector3& origin, const Vector3& direction, float length, const Vector4& sphere,
                                   float& intersectAmount, float& distanceToSphere);
};

} // namespace SrpEngine::SrpFeatures
