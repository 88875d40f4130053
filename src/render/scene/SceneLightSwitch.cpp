/*
 * Switches between two lightings, each made of environment settings and a group of lamps. Choosing
 * one turns the other's lamps off, then applies its own settings to the active render settings and
 * turns its lamps on.
 */
#include "render/scene/SceneLightSwitch.h"

namespace Client {

void SceneLightSwitch::LightData::Describe(TypeBuilder<LightData>& type) {
    AddFields(type);
    type.Field("lightGroup", &LightData::lightGroup);
}

ENGINE_DESCRIBE(SceneLightSwitch) {
    type.Field("warm", &SceneLightSwitch::warm)
        .Field("cool", &SceneLightSwitch::cool)
        .Method("ActiveWarm", &SceneLightSwitch::ActiveWarm)
        .Method("ActiveCool", &SceneLightSwitch::ActiveCool);
}

void SceneLightSwitch::LightData::Active() const {
    using enum Rendering::AmbientMode;
    // A copy, so that the fallback to the sky below doesn't alter the stored settings.
    EnvLighting lighting = *this;
    const bool hasColor = (ambientSkyColor + ambientEquatorColor + ambientGroundColor).a > 0;
    if (ambientMode == Trilight && !hasColor) lighting.ambientMode = Skybox;
    lighting.Apply(RenderSettings::Active());
    if (lightGroup) lightGroup->SetActive(true);
}

void SceneLightSwitch::LightData::Deactive() const {
    if (lightGroup) lightGroup->SetActive(false);
}

void SceneLightSwitch::ActiveWarm() {
    // The old group goes off first: if both name the same group, it ends up on.
    cool.Deactive();
    warm.Active();
}

void SceneLightSwitch::ActiveCool() {
    warm.Deactive();
    cool.Active();
}

} // namespace Client
