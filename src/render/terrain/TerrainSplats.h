#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/Texture2DArray.h"
#include "render/terrain/TerrainCore.h"

namespace SrpEngine::Terrain {

// A material of the ground. All pictures of one kind have the same size and format.
struct TerrainSplatItem {
    Ref<Texture2D> splatTexture;
    Ref<Texture2D> normalMap, maskMap; // may be null
    float normalScale = 1;
    float height = 0; // higher ones cover others where they meet
    float metallic = 0, roughness = 1;
    Vector4 splatUV = {1, 1, 0, 0}; // repeats over the terrain, offset

    static void Describe(TypeBuilder<TerrainSplatItem>& type);
};

// The materials of a terrain, up to 16.
class TerrainSplats {
public:
    std::vector<TerrainSplatItem> splatItemList;

    void SetDirty() { isDirty = true; }
    void ApplyForRendering(ShaderProperties& properties);
    const std::vector<Vector4>& GetSplatInfos(); // three a material, for shaders
    void OnDestory();                            // destroys what was made of them

    static void Describe(TypeBuilder<TerrainSplats>& type);

private:
    bool isDirty = true;
    std::vector<Vector4> splatInfoArray;
    Ref<Texture2DArray> splatTexture2DArray, normalMap2DArray, maskMap2DArray;

    Ref<Texture2DArray> Gather(Ref<Texture2D> TerrainSplatItem::*picture, const char* name, bool hasGaps) const;
};

} // namespace SrpEngine::Terrain
