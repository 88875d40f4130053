/*
 * Packs the pictures of the ground materials into texture arrays and their numbers into a vector
 * array, and hands both to the shaders. ApplyForRendering does this anew after a change and
 * otherwise reuses what it has. Gather and GetSplatInfos walk the same list separately, so they
 * have to count slices in the same way, or materials would show each other's normals and masks.
 */
#include "render/terrain/TerrainSplats.h"

#include "engine/graphics/Graphics.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneObject.h"

namespace SrpEngine::Terrain {

void TerrainSplatItem::Describe(TypeBuilder<TerrainSplatItem>& type) {
    type.Field("splatTexture", &TerrainSplatItem::splatTexture)
        .Field("normalMap", &TerrainSplatItem::normalMap)
        .Field("maskMap", &TerrainSplatItem::maskMap)
        .Field("normalScale", &TerrainSplatItem::normalScale)
        .Field("height", &TerrainSplatItem::height)
        .Field("metallic", &TerrainSplatItem::metallic)
        .Field("roughness", &TerrainSplatItem::roughness)
        .Field("splatUV", &TerrainSplatItem::splatUV);
}

void TerrainSplats::Describe(TypeBuilder<TerrainSplats>& type) { type.Field("splatItemList", &TerrainSplats::splatItemList); }

void TerrainSplats::ApplyForRendering(Engine::ShaderProperties& properties) {
    if (isDirty) {
        OnDestory();
        // Has to follow OnDestory, which sets the mark again; the other way round, the arrays
        // would be rebuilt for every picture.
        isDirty = false;
        // Only the colour pictures keep gaps, so a material's number is its slice and
        // GetSplatInfos sends no slice for them.
        splatTexture2DArray = Gather(&TerrainSplatItem::splatTexture, "SplatTexture2DArray", true);
        normalMap2DArray = Gather(&TerrainSplatItem::normalMap, "NormalMap2DArray", false);
        maskMap2DArray = Gather(&TerrainSplatItem::maskMap, "MaskMap2DArray", false);
    }
    properties.SetTexture(TerrainShaderID::SplatTexture2DArray, splatTexture2DArray.Get());
    properties.SetTexture(TerrainShaderID::NormalMap2DArray, normalMap2DArray.Get());
    properties.SetTexture(TerrainShaderID::MaskMap2DArray, maskMap2DArray.Get());
    properties.SetVectorArray(TerrainShaderID::TerrainSplatInfoArray, GetSplatInfos());
}

// With gaps, the slice has the material's number. Else only materials with such a picture have slices, one after the other.
Ref<Texture2DArray> TerrainSplats::Gather(Ref<Texture2D> TerrainSplatItem::*picture, const char* name, bool hasGaps) const {
    const auto has = [&](const TerrainSplatItem& item) { return static_cast<bool>(item.*picture); };
    const auto found = std::ranges::find_if(splatItemList, has);
    if (found == splatItemList.end()) return nullptr;
    // The first picture found sets size, format and whether there are mipmaps for the whole array.
    const Texture2D& first = *(*found.*picture);
    // If the second of three materials has no normal map, the colour array gets three slices and
    // the normal array two.
    const auto slices = hasGaps ? static_cast<ptrdiff_t>(splatItemList.size()) : std::ranges::count_if(splatItemList, has);
    const Ref<Texture2DArray> array =
        New<Texture2DArray>(first.width, first.height, static_cast<int>(slices), first.format, first.mipmapCount > 1);
    array->name = name;
    int slice = 0;
    for (const TerrainSplatItem& item : splatItemList) {
        if (!has(item)) {
            // Adds 1 with gaps and 0 without, so a missing picture either leaves its slice
            // unfilled or takes none.
            slice += hasGaps;
            continue;
        }
        Texture2D& texture = *(item.*picture);
        if (texture.width == first.width && texture.height == first.height && texture.format == first.format)
            for (int mip = 0; mip < std::min(texture.mipmapCount, array->mipmapCount); ++mip)
                Graphics::CopyTexture(texture, 0, mip, *array, slice, mip);
        else
            Debug::LogError("[TerrainSplats]" + texture.name + " differs in size or format from " + first.name + " and is left out");
        // A picture that didn't fit uses up its slice too, because GetSplatInfos counts each map
        // that is set, copied or not.
        ++slice;
    }
    return array;
}

const std::vector<Vector4>& TerrainSplats::GetSplatInfos() {
    if (!splatInfoArray.empty()) return splatInfoArray;
    // The length is the same however many materials there are; entries without a material keep
    // their default.
    splatInfoArray.resize(3 * TerrainCore::MaxSplatCount);
    float normalMaps = 0, maskMaps = 0;
    auto info = splatInfoArray.begin();
    for (const TerrainSplatItem& item : splatItemList) {
        // Materials beyond MaxSplatCount get no entry. One check per material is enough, since the
        // length is a multiple of three.
        if (info == splatInfoArray.end()) break;
        // With normal maps on the first and third material only, the slices sent are 0, 0 and 1.
        // The second one's 0 means nothing, which the shader can tell from its hasNormal of 0.
        const float hasNormal = item.normalMap ? 1 : 0, hasMask = item.maskMap ? 1 : 0;
        *info++ = {hasNormal * normalMaps, hasMask * maskMaps, hasNormal, hasMask};
        *info++ = {item.normalScale, item.height, item.metallic, item.roughness};
        *info++ = item.splatUV;
        normalMaps += hasNormal, maskMaps += hasMask;
    }
    return splatInfoArray;
}

// Emptying the vector makes GetSplatInfos fill it again, and the mark does the same for the
// arrays, so the object can still be used after this.
void TerrainSplats::OnDestory() {
    isDirty = true;
    splatInfoArray.clear();
    for (Ref<Texture2DArray>* array : {&splatTexture2DArray, &normalMap2DArray, &maskMap2DArray}) {
        DestroyNow(array->Get());
        *array = nullptr;
    }
}

} // namespace SrpEngine::Terrain
