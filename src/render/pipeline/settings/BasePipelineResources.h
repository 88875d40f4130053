#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptableObject.h"

namespace SrpEngine {

// Defaults for things that name no material or shader. All are null here. Projects derive their own, which come before the pipeline's.
class BasePipelineResources : public ScriptableObject {
    ENGINE_TYPE(BasePipelineResources, ScriptableObject)

public:
    using LayerMaskNames = std::array<std::string, 32>;

    virtual Material* GetDefaultMaterial() const { return nullptr; }
    virtual Material* GetDefaultParticleMaterial() const { return nullptr; }
    virtual Material* GetDefaultTerrainMaterial() const { return nullptr; }
    virtual Material* GetDefaultUIMaterial() const { return nullptr; }
    virtual Shader* GetDefaultShader() const { return nullptr; }
    virtual Shader* GetTerrainDetailGrassShader() const { return nullptr; }
    virtual void GetRenderingLayerMaskNames(LayerMaskNames&) const {} // fills some in
};

} // namespace SrpEngine
