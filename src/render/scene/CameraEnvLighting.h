#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/scene/EnvLighting.h"

namespace Kestrom {

// The camera beside it sees the scene in a light of its own. Only without a pipeline.
class CameraEnvLighting : public CameraBehaviour, public EnvLighting {
    ENGINE_TYPE(CameraEnvLighting, CameraBehaviour)

public:
    Rendering::DefaultReflectionMode reflectionMode = Rendering::DefaultReflectionMode::Custom;
    float reflectionIntensity = 1;

private:
    // Of the scene, while the camera draws.
    struct Origin {
        WeakRef<RenderSettings> settings;
        EnvLighting lighting;
        Rendering::DefaultReflectionMode reflectionMode;
        float reflectionIntensity;
    };
    std::optional<Origin> origin;

    void OnBeforeRender() override;
    void OnAfterRender() override;
    void OnDisable() override { OnAfterRender(); } // if it happens amid its picture
};

} // namespace Kestrom
