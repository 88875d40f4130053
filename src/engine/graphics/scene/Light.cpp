/*
 * Names the fields of lights for the type system and keeps the list of enabled lights that culling
 * walks.
 */
#include "engine/graphics/scene/Light.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/scene/Defaults.h"

namespace Engine {

void LightBaking::Describe(TypeBuilder<LightBaking>& type) {
    type.Field("isMixed", &LightBaking::isMixed).Field("isSubtractive", &LightBaking::isSubtractive);
}

// `Reset` goes through the described fields, so one that is missing here would keep its value.
ENGINE_DESCRIBE(Light) {
    type.Field("type", &Light::type)
        .Field("shape", &Light::shape)
        .Field("cookie", &Light::cookie)
        .Field("color", &Light::color)
        .Field("intensity", &Light::intensity)
        .Field("range", &Light::range)
        .Field("spotAngle", &Light::spotAngle)
        .Field("shadows", &Light::shadows)
        .Field("shadowStrength", &Light::shadowStrength)
        .Field("shadowNearPlane", &Light::shadowNearPlane)
        .Field("cullingMask", &Light::cullingMask)
        .Field("renderingLayerMask", &Light::renderingLayerMask)
        .Field("bakingOutput", &Light::bakingOutput);
}

// Plain pointers that own nothing: `OnDisable` must run before a light is destroyed.
static std::vector<Light*> enabledLights;

// Enabling or disabling a light changes the list beneath the span, so do neither while walking it.
std::span<Light* const> Light::All() { return enabledLights; }
void Light::OnEnable() { enabledLights.push_back(this); }
void Light::OnDisable() { std::erase(enabledLights, this); }
void Light::Reset() { RestoreDefaults(*this); }

} // namespace Engine
