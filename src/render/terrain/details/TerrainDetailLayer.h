#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "render/terrain/TerrainLayer.h"

namespace Engine {
class MeshRenderer;
}

namespace SrpEngine::Terrain {

class TerrainDetailRenderer;

// Many things of one kind. Each list has one element for each thing.
class TerrainDetailObj final : public Sys::Object {
    ENGINE_TYPE(TerrainDetailObj, Sys::Object)

public:
    Ref<SceneObject> prefab;        // its first mesh renderer is drawn
    Ref<Mesh> meshLod1, meshLod2;   // for far things; may be null
    std::vector<Vector3> positions; // from the layer's object on
    std::vector<float> rotaionsOffsetY, scales;
    std::vector<uint32_t> flags; // for the authors' tools
    bool needNormal = false;     // stands as the ground is tilted
    Color bakeShadowColor;       // for the authors' tools

    TerrainDetailObj();
    ~TerrainDetailObj() override;

    void Spawn(SceneObject* layerObject, bool isInGPUTerrain, SRPTerrainData& terrainData); // does nothing if it is there
    void DelSpawn();
    void SetDirty();

    // The places of all things, tile after tile. Tiles are squares of the ground.
    struct Places {
        std::vector<Matrix4x4> matrices;
        std::vector<Vector4> tiles; // middle, number of things
    };
    Places FindPlaces(int tileSize);
    Vector3 GetOrigin();                      // in the world
    const MeshRenderer* FindRenderer() const; // the template's first one; null if it has nothing to draw

private:
    std::unique_ptr<TerrainDetailRenderer> renderer;
    WeakRef<SceneObject> ground;
    Vector3 lastOrigin;                   // stays when the ground has gone
    const SRPTerrainData* land = nullptr; // while it is spawned on patches

    void LeaveOutDamaged();
};

// Things that grow on an object of the scene.
class TerrainDetailLayer final : public TerrainObjectLayer {
    ENGINE_TYPE(TerrainDetailLayer, TerrainObjectLayer)

public:
    std::vector<Ref<TerrainDetailObj>> detailObjs;
    TerrainDrawDrivenType layerDrivenType = TerrainDrawDrivenType::None; // how the ground below is drawn

    void SpawnTerrainLayerDetails(SRPTerrainData& terrainData);
    void DelTerrainLayerDetails();
    void SetDetailObjectDirty();

    // For the authors' tools. There is one kind for each template.
    void AddDetailObject(SceneObject* prefab, SRPTerrainData& terrainData);
    void DeleteDetailObject(const SceneObject* prefab);

private:
    bool isSpawning = false;

    SceneObject* FindGround();
};

} // namespace SrpEngine::Terrain
