#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/scene/EnvLighting.h"

namespace Kestrom {

// Shows the scene in a light of its own to the camera beside it. It only works without a pipeline asset.
class CameraEnvLighting : public CameraBehaviour, public EnvLighting {
    ENGINE_TYPE(CameraEnvLighting, CameraBehaviour)

public:
    Rendering::DefaultReflectionMode reflectionMode = Rendering::DefaultReflectionMode::Custom;
    float reflectionIntensity = 1;

private:
    // The scene's own light, while the camera draws.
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
