#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "render/atmosphere/DownSample.h"

namespace SRPWeatherSystem {

// How the sun stands behind the clouds and shines through the air. Weather and radial light share it.
struct SunRays {
    DownSample sunLightDownSample = DownSample::Down_2;
    float sunDirDistance = 10000; // of the sun from the world's origin,
    float sunRange = 5000;        // and how far it shines from there
    float sunScattered = 3.49f;
    float sunShaftBlurRadius = 20;
    Vector4 fogFlowSpeed = {0, -0.2f, 1, 0}; // of the mist in the light: flow, strength
    float cloudHeight = 1000;
    Vector4 cloudSphereCenter = {0, -7000, 0, 10000}; // with its radius

    Vector3 FindSun(const Light& sun) const { return sun.transform->GetForward() * -sunDirDistance; }
    void SetValues(Material& material, const Camera& camera, const Light& sun, float intensity) const;
    static void SetView(Material& material, const Camera& camera);

    template <class T> static void Describe(TypeBuilder<T>& type) {
        type.Field("sunLightDownSample", &SunRays::sunLightDownSample)
            .Field("sunDirDistance", &SunRays::sunDirDistance)
            .Field("sunRange", &SunRays::sunRange)
            .Field("sunScattered", &SunRays::sunScattered)
            .Field("sunShaftBlurRadius", &SunRays::sunShaftBlurRadius)
            .Field("fogFlowSpeed", &SunRays::fogFlowSpeed)
            .Field("cloudHeight", &SunRays::cloudHeight)
            .Field("cloudSphereCenter", &SunRays::cloudSphereCenter);
    }
};

} // namespace SRPWeatherSystem
