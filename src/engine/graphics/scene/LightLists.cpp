/*
 * Chooses the main light among the visible ones and hands the others to shaders as global arrays.
 * `SetLamps` also rewrites the light index map, so `GetLightsAt` then gives out places in those
 * arrays.
 */
#include "engine/graphics/scene/CullingData.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/graphics/shader/ShaderProperties.h"

namespace Engine {

Vector4 VisibleLight::GetPlace() const {
    const bool isFar = lightType == LightType::Directional;
    const auto [x, y, z] = isFar ? -light->transform->GetForward() : position;
    return {x, y, z, isFar ? 0.0f : 1.0f};
}

int CullingResults::GetMainLightIndex() const {
    const Light* sun = RenderSettings::Active().sun.Get();
    if (sun && !(sun->cullingMask & data->parameters.GetLitLayers())) sun = nullptr; // it only stands in
    int strongest = -1;
    for (size_t i = 0; i < data->lights.size(); ++i) {
        const VisibleLight& light = data->lights[i];
        if (light.lightType != LightType::Directional) continue;
        // The scene's sun wins wherever it stands in the list, even with an intensity of 0; the
        // others need more than that.
        if (light.light == sun) return static_cast<int>(i);
        if (strongest < 0 && light.light->intensity > 0) strongest = static_cast<int>(i); // they come sorted
    }
    return strongest;
}

int CullingResults::SetLamps(int mainLight, int most) {
    static const PropertyName positions("_AdditionalLightsPosition"), colors("_AdditionalLightsColor"),
        attenuations("_AdditionalLightsAttenuation");
    // Kept between calls and handed over whole. Places from the count on may hold older lamps, but
    // no index points to them.
    static struct { std::array<Vector4, mostLamps> positions, colors, attenuations; } lamps;
    int count = 0;
    for (size_t i = 0; i < data->lights.size(); ++i) {
        const VisibleLight& light = data->lights[i];
        const bool isOther = static_cast<int>(i) != mainLight;
        // Suns come first in the list, so each raises the limit before any lamp is counted: with
        // `most` = 4 and one other sun, 5 places leave 4 for lamps. `mostLamps` still caps the
        // sum.
        if (isOther && light.lightType == LightType::Directional) ++most; // things have that sun in place of the main light
        const bool isListed = isOther && count < std::min(most, mostLamps);
        // The main light gets -1 too, which keeps it out of `GetLightsAt`.
        data->lightIndices[i] = isListed ? count : -1;
        if (!isListed) continue;
        const auto place = static_cast<size_t>(count++);
        const auto& [r, g, b, a] = light.finalColor;
        lamps.positions[place] = light.GetPlace();
        lamps.colors[place] = {r, g, b, a};
        lamps.attenuations[place] = {light.range, 0, 0, 0};
    }
    // The arrays keep their former contents here; the map is all -1 by now.
    if (!count) return 0;
    GlobalProperties& globals = GlobalProperties::Get();
    globals.SetVectorArray(positions, lamps.positions);
    globals.SetVectorArray(colors, lamps.colors);
    globals.SetVectorArray(attenuations, lamps.attenuations);
    return count;
}

} // namespace Engine
