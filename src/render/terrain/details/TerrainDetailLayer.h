#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "render/terrain/TerrainLayer.h"

namespace SrpEngine::Terrain {

// Many things of one kind. The lists have an element a thing.
class TerrainDetailObj final : public Sys::Object {
    ENGINE_TYPE(TerrainDetailObj, Sys::Object)

public:
    Ref<SceneObject> prefab;        // its first mesh renderer is drawn
    Ref<Mesh> meshLod1, meshLod2;   // far away; or none
    std::vector<Vector3> positions; // from the layer's object on
    std::vector<float> rotaionsOffsetY, scales;
    std::vector<uint32_t> flags; // for the authors' tools
    bool needNormal = false;     // stands as the ground is tilted
    Color bakeShadowColor;       // for the authors' tools
};

// What grows on an object of the scene.
class TerrainDetailLayer final : public TerrainObjectLayer {
    ENGINE_TYPE(TerrainDetailLayer, TerrainObjectLayer)

public:
    std::vector<Ref<TerrainDetailObj>> detailObjs;
    TerrainDrawDrivenType layerDrivenType = TerrainDrawDrivenType::None; // how the ground below is drawn

    void SpawnTerrainLayerDetails(SRPTerrainData& terrainData);
    void DelTerrainLayerDetails();
    void SetDetailObjectDirty();
};

} // namespace SrpEngine::Terrain
