#pragma once

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/scene/RenderSettings.h"

namespace Kestrom {

// Light from all sides, and whether there is fog. Places and cameras change these settings of a scene.
struct EnvLighting {
    Rendering::AmbientMode ambientMode = Rendering::AmbientMode::Trilight;
    float ambientIntensity = 0;
    Color ambientLight, ambientSkyColor, ambientEquatorColor, ambientGroundColor; // the first in place of the sky's in the flat mode
    Ref<Cubemap> customReflection;
    bool fog = false;

    void Apply(RenderSettings& settings) const;
    static EnvLighting Of(const RenderSettings& settings);

    // For classes that list these fields among their own.
    template <class Owner> static void AddFields(TypeBuilder<Owner>& type) {
        type.Field("ambientMode", &Owner::ambientMode)
            .Field("ambientIntensity", &Owner::ambientIntensity)
            .Field("ambientLight", &Owner::ambientLight)
            .Field("ambientSkyColor", &Owner::ambientSkyColor)
            .Field("ambientEquatorColor", &Owner::ambientEquatorColor)
            .Field("ambientGroundColor", &Owner::ambientGroundColor)
            .Field("customReflection", &Owner::customReflection)
            .Field("fog", &Owner::fog);
    }
};

} // namespace Kestrom
