#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Client {

// Gives the renderers of a template their places in the light maps of the scene, which copies of it would lack.
class PrefabLightmap : public Behaviour {
    ENGINE_TYPE(PrefabLightmap, Behaviour)

public:
    struct PrefabLightmapData {
        Ref<Renderer> meshRenderer;
        int index = -1;
        Vector4 scaleOffset = {1, 1, 0, 0};

        static void Describe(TypeBuilder<PrefabLightmapData>& type);
    };
    std::vector<PrefabLightmapData> dataList;

private:
    void OnStart() override;
};

} // namespace Client
