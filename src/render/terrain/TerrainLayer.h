#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/scene/SceneObject.h"
#include "render/terrain/TerrainCore.h"

namespace SrpEngine::Terrain {

class SRPTerrainData;
class TerrainLayerRenderer;

// On each object that shows a layer of a terrain: by which path that knows it.
class TerrainLayerObjectProxy final : public Component {
    ENGINE_TYPE(TerrainLayerObjectProxy, Component)

public:
    std::string orignalLayerPath;

    static SceneObject* SearchLayerObject(std::string_view layerPath); // in the active scene
};

// What of a terrain belongs to an object of the scene, which it finds by its path.
class TerrainObjectLayer : public Sys::Object {
    ENGINE_TYPE(TerrainObjectLayer, Sys::Object)

public:
    std::string layerPath;

    SceneObject* GetLayerObject(); // none while there is no such active object
    void SetLayerObject(SceneObject* object);

protected:
    TerrainObjectLayer() = default;

private:
    WeakRef<SceneObject> layerObject;
};

// A surface of a terrain.
class TerrainLayer final : public TerrainObjectLayer {
    ENGINE_TYPE(TerrainLayer, TerrainObjectLayer)

public:
    Ref<Texture2D> splatIdTexture, splatControlTexture, maskTexture; // which materials, how much of each; where it is wet or missing
    float terrainTransition = 0.5f;                                  // how wide materials mix
    TerrainDrawDrivenType drawDrivenType = TerrainDrawDrivenType::None;

    TerrainLayer();
    ~TerrainLayer() override;
    TerrainLayerRenderer* GetRenderer() const { return terrainRenderer.get(); }
    void TryCreateTerrainRenderer(SRPTerrainData& terrainData);
    void DeleteTerrainRenderer();

private:
    std::unique_ptr<TerrainLayerRenderer> terrainRenderer;
};

} // namespace SrpEngine::Terrain
