#pragma once

#include "engine/scene/Component.h"
#include "render/scene/EnvLighting.h"

namespace Client {

// Two lightings of a scene. Events of its content choose one.
class SceneLightSwitch : public Behaviour {
    ENGINE_TYPE(SceneLightSwitch, Behaviour)

public:
    struct LightData : Kestrom::EnvLighting {
        Ref<SceneObject> lightGroup; // the lamps that belong to it

        LightData() {
            ambientIntensity = 1;
            ambientSkyColor = ambientEquatorColor = ambientGroundColor = Color::clear; // until it names one, the sky lights the scene
        }
        void Active() const;
        void Deactive() const;
        static void Describe(TypeBuilder<LightData>& type);
    };
    LightData warm, cool;

    void ActiveWarm();
    void ActiveCool();
};

} // namespace Client
