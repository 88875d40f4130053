#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Light.h"
#include "render/pipeline/Lack.h"

namespace Engine {
class Camera;
}

namespace SrpEngine::SrpFeatures {

// Passes the places of the scene's directional lights to the fog's shaders, as arrays with one element for each light.
class LightManager {
public:
    static constexpr size_t maximumLightCount = 16; // all others don't shine into the fog

    void UpdateAllLights();                                                       // takes those that shine now
    void UpdateShaderVariables(const Camera& camera, ShaderProperties& material); // or the globals
    static void SetGlobalShaders();                                               // the time; the function above does it, too

private:
    using Slots = std::array<Vector4, maximumLightCount>;

    std::vector<WeakRef<Light>> lights;
    Slots positions{}, colors{}, viewportPositions{}, powers{}, vars{};
    Lack anyLight;

    void Fill(size_t slot, const Light& light, const Camera& camera);
    Vector4 GetViewportPosition(const Light& light, const Camera& camera) const;
};

} // namespace SrpEngine::SrpFeatures
