/*
 * Turns the cluster data into things that a draw can bind: a texture array for each atlas, one for
 * the light maps, and a material for each batch. The constructor makes the arrays before the
 * materials, as a batch names its atlas by number. All of it belongs to the binder and goes with
 * it.
 */
#include "render/modules/clusters/ClusterMaterialBinder.h"

#include "engine/graphics/Graphics.h"
#include "engine/scene/SceneObject.h"

namespace SrpEngine::Cluster {

// Size, format and mip levels come from the first picture that is there, so the others have to
// agree with it. A missing picture still takes up its slice, or later ones would move: {null, A,
// B} gives three slices with A in slice 1.
static Ref<Texture2DArray> MakeArray(const std::vector<Ref<Texture2D>>& textures, TextureWrapMode wrapMode, FilterMode filterMode) {
    const auto first = std::ranges::find_if(textures, [](const Ref<Texture2D>& texture) { return static_cast<bool>(texture); });
    if (first == textures.end()) return nullptr;
    const Texture2D& model = **first;
    const Ref<Texture2DArray> array =
        New<Texture2DArray>(model.width, model.height, static_cast<int>(textures.size()), model.format, model.mipmapCount > 1);
    array->wrapMode = wrapMode;
    array->filterMode = filterMode;
    for (size_t slice = 0; slice < textures.size(); ++slice)
        for (int mip = 0; textures[slice] && mip < std::min(array->mipmapCount, textures[slice]->mipmapCount); ++mip)
            Graphics::CopyTexture(*textures[slice], 0, mip, *array, static_cast<int>(slice), mip);
    return array;
}

// The list gets its full size first, as each material is placed by `batchIndex` and not by its
// turn. So every `batchIndex` must be below the number of batches.
ClusterMaterialBinder::ClusterMaterialBinder(const ClusterData& data)
    : materials(data.clusterBatchList.size()), lightmaps(MakeArray(data.lightmapAtlas, TextureWrapMode::Clamp, FilterMode::Bilinear)) {
    for (const ClusterTextureAtlas& atlas : data.clusterTextureAtlas)
        atlases.push_back(MakeArray(atlas.subTextures, atlas.wrapMode, atlas.filterMode));
    for (const ClusterBatchItemData& batch : data.clusterBatchList) materials[static_cast<size_t>(batch.batchIndex)] = MakeMaterial(batch);
}

Ref<Material> ClusterMaterialBinder::MakeMaterial(const ClusterBatchItemData& batch) {
    static const PropertyName perMaterial("ClusterPerMaterial");
    const Ref<Material> material = batch.look ? New<Material>(*batch.look) : New<Material>(); // with tints, greys and bright edges
    material->SetShader(batch.shader.Get());
    material->enableInstancing = true;
    // The states are set after the look was copied, so they win over what the copy brought along.
    for (size_t i = 0; i < batch.materialStateNames.size(); ++i)
        material->SetFloat(batch.materialStateNames[i], batch.materialStateList[i]);
    material->SetShaderKeywords(batch.keywords);
    for (size_t i = 0; i < batch.textureNames.size(); ++i)
        material->SetTexture(batch.textureNames[i], atlases[static_cast<size_t>(batch.texturePositions[i].x)].Get());
    if (batch.materialProperties.empty()) return material;
    // In bytes: 12 floats make 48.
    const int size = static_cast<int>(batch.materialProperties.size() * sizeof(float));
    GraphicsBuffer& properties = *propertiesBuffers.emplace_back(New<GraphicsBuffer>(1, size, GraphicsBuffer::Kind::Constant));
    properties.SetData(std::as_bytes(std::span(batch.materialProperties)));
    material->SetConstantBuffer(perMaterial, &properties, 0, static_cast<uint32_t>(size));
    return material;
}

// Materials go first, as they refer to the buffers and arrays.
ClusterMaterialBinder::~ClusterMaterialBinder() {
    for (const Ref<Material>& material : materials) DestroyNow(material.Get());
    for (const Ref<GraphicsBuffer>& buffer : propertiesBuffers) buffer->Release();
    for (const Ref<Texture2DArray>& array : atlases) DestroyNow(array.Get());
    DestroyNow(lightmaps.Get());
}

} // namespace SrpEngine::Cluster
