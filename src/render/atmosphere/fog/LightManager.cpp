/*
 * Collects directional lights and writes their direction, colour, strength and place in the view
 * into fixed arrays for shaders. UpdateAllLights has to run first, because UpdateShaderVariables
 * works from the list it leaves and doesn't look for new lights. An update clears the arrays, has
 * Fill write one slot for each light in use, and sends them whole. On the way it also stores the
 * sun's place in the view on the scene's sun object.
 */
#include "render/atmosphere/fog/LightManager.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/day/SunObject.h"

#include <algorithm>
#include <cmath>

namespace SrpEngine::SrpFeatures {

void LightManager::UpdateAllLights() {
    lights.clear();
    for (Light* light : Light::All())
        if (light->type == LightType::Directional) lights.emplace_back(light);
}

void LightManager::UpdateShaderVariables(const Camera& camera, ShaderProperties& material) {
    static const PropertyName color("_VendrelDirLightColor"), viewport("_VendrelDirLightViewportPosition"), var("_VendrelDirLightVar1"),
        position("_VendrelDirLightPosition"), power("_VendrelDirLightPower"), cloudShadow("_VendrelCloudGlobalShadow"),
        cloudShadow2("_VendrelCloudGlobalShadow2");
    // Lights destroyed since the list was made leave empty weak references, which must go before
    // the loop below dereferences them.
    std::erase_if(lights, [](const WeakRef<Light>& light) { return !light; });
    anyLight.Check(lights.empty(), "没有灯光，请检查");
    // Slots of lights that are now off must not keep old values. Fill counts on this too, since it
    // leaves vars alone for a light without SrpCelestialObject.
    for (Slots* slots : {&positions, &colors, &viewportPositions, &powers, &vars}) slots->fill({});
    size_t count = 0;
    // Type and enabled state are tested here because they can change after the list was made. The
    // count grows only for a light that passes, so used slots have no gaps, and a seventeenth
    // light is dropped.
    for (const auto& light : lights)
        if (light->type == LightType::Directional && light->GetEnabled() && count < maximumLightCount) Fill(count++, *light, camera);
    material.SetFloat(cloudShadow, 1);
    material.SetFloat(cloudShadow2, 1);
    material.SetVectorArray(color, colors);
    material.SetVectorArray(viewport, viewportPositions);
    material.SetVectorArray(var, vars);
    material.SetVectorArray(position, positions);
    material.SetVectorArray(power, powers);
    SetGlobalShaders();
}

void LightManager::Fill(size_t slot, const Light& light, const Camera& camera) {
    const Vector3 towards = -light.transform->GetForward();
    const float intensity = light.intensity;
    positions[slot] = {towards.x, towards.y, towards.z, -1};
    colors[slot] = {light.color.r, light.color.g, light.color.b, intensity};
    viewportPositions[slot] = GetViewportPosition(light, camera);
    powers[slot] = {1, 1, light.shadowStrength, 1};
    const auto* celestial = light.GetComponent<SrpCelestialObject>();
    if (!celestial) return;
    const Vector3& horizon = celestial->horizonMultiplier;
    // Strengthens a light near the horizon. With intensity 1 and a horizon of (2, 0.5, 1), a light
    // at height 0 gets 2, which is capped below at 1.5; one straight overhead gets 0, which is
    // lifted back to 1.
    const float raised = horizon.x * intensity * std::pow(1 - std::abs(towards.y), horizon.z);
    powers[slot].x = celestial->lightPower, powers[slot].y = celestial->lightMultiplier;
    vars[slot] = {0, 0, celestial->shaftMultiplier, std::min(std::max(raised, intensity), intensity + horizon.y)};
}

// `w` is the light's strength, which fades with the distance from the middle of the view.
Vector4 LightManager::GetViewportPosition(const Light& light, const Camera& camera) const {
    const Vector3 place = camera.WorldToViewportPoint(light.transform->GetPosition());
    const Vector2 middle{camera.rect.x + camera.rect.width / 2, camera.rect.y + camera.rect.height / 2};
    const float away = std::min(Maths::Distance(Vector2{place.x, place.y}, middle) * 0.5f, 1.0f);
    // A smoothstep of half the distance: distance 1 gives a fade of 0.5, and from distance 2 on
    // nothing of the light is left.
    const float fade = away * away * (3 - 2 * away);
    // Only the light that the scene's sun shows may write this, or another light would overwrite
    // the sun's place.
    if (SrpSunObject* sun = SrpSunObject::ofScene.Get(); sun && sun->shownLight == &light) sun->viewportPosition = place;
    return {place.x, place.y, place.z, (1 - fade) * light.intensity};
}

void LightManager::SetGlobalShaders() {
    static const PropertyName time("_VendrelTime");
    const float now = Time::GetTimeSinceLevelLoad(), slow = now * 0.05f;
    // At 50 seconds this sends about 2.5, 50, 2 and 50.
    Shader::Globals().SetVector(time, {slow, now, std::trunc(slow), std::trunc(now)});
}

} // namespace SrpEngine::SrpFeatures
