#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Makes textures sharper, or softer, while it is on.
class MipmapControl final : public ScriptBehaviour {
    ENGINE_TYPE(MipmapControl, ScriptBehaviour)

    float mipMapBias = -1; // of mip levels
    std::vector<Ref<Texture>> textures;

    void Set(float bias) const;
    void OnEnable() override { Set(mipMapBias); }
    void OnDisable() override { Set(0); }
};

// Lists the things of a scene that may hide the player, with the materials that they then get from scripts.
class OcclusionObject final : public ScriptBehaviour {
    ENGINE_TYPE(OcclusionObject, ScriptBehaviour)

public:
    struct OcclusionItme {
        Ref<SceneObject> renderer;
        Ref<Material> occlusionMaterial;

        static void Describe(TypeBuilder<OcclusionItme>& type);
    };

    const std::vector<OcclusionItme>& GetItems() const { return items; }

private:
    std::vector<OcclusionItme> items;
};

} // namespace Client
