#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2DArray.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "render/modules/clusters/ClusterData.h"

namespace SrpEngine::Cluster {

// A material for each batch, with its textures as pictures of arrays.
class ClusterMaterialBinder {
public:
    explicit ClusterMaterialBinder(const ClusterData& data);
    ~ClusterMaterialBinder();

    Material& GetMaterial(const ClusterBatchItemData& batch) const { return *materials[static_cast<size_t>(batch.batchIndex)]; }
    Texture* GetLightmapAtlas() const { return lightmaps.Get(); } // null without any

private:
    std::vector<Ref<Material>> materials;
    std::vector<Ref<GraphicsBuffer>> propertiesBuffers;
    std::vector<Ref<Texture2DArray>> atlases;
    Ref<Texture2DArray> lightmaps;

    Ref<Material> MakeMaterial(const ClusterBatchItemData& batch);
};

} // namespace SrpEngine::Cluster
